/*
 * Sends web requests through libcurl without holding up the frames. askWeb is a coroutine that
 * owns a Transfer and looks once per frame whether it is done; the Transfer runs the request on
 * its own thread, where curl's callbacks fill the WebAnswer and judge adds the status and the
 * error. The two threads share that answer without a lock: the worker writes it before it sets
 * `isDone`, and askWeb reads it only afterwards. Destroying the Transfer cancels the request and
 * waits for the thread.
 */
#include "engine/network/web.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <cctype>
#include <cstring>
#include <memory>
#include <thread>

// Makes a curl clean-up function the deleter of a unique_ptr, which does not call it for null.
template <auto free> struct Freeing {
    void operator()(auto* thing) const { free(thing); }
};
using Easy = std::unique_ptr<CURL, Freeing<curl_easy_cleanup>>;
using Multi = std::unique_ptr<CURLM, Freeing<curl_multi_cleanup>>;
using List = std::unique_ptr<curl_slist, Freeing<curl_slist_free_all>>;
using Form = std::unique_ptr<curl_mime, Freeing<curl_mime_free>>;

/// Seconds, to the end of the last year that dates know.
static constexpr std::time_t endOfTime = 253'402'300'799;

// Empty when the header is missing, when curl cannot read it (-1 in both cases), or when the time
// lies before 1970 or after `endOfTime`.
std::optional<DateTime::Time> WebAnswer::date() const {
    auto header = headers.find("date");
    std::time_t seconds = header == headers.end() ? -1 : curl_getdate(header->second.c_str(), nullptr);
    if (seconds < 0 || seconds > endOfTime) return {};
    return DateTime::Time(std::chrono::seconds(seconds));
}

/// Bytes. The game asks for times, versions and lists, and has no room for more.
static constexpr size_t longestBody = 4 << 20;

static constexpr long mostRedirections = 5;

/// Taking less than there is ends the transfer.
static size_t takeBody(char* bytes, size_t, size_t count, void* answer) {
    // curl reports a short count as CURLE_WRITE_ERROR, which `judge` turns into words. A body of
    // exactly 4 << 20 = 4194304 bytes still passes.
    std::string& body = static_cast<WebAnswer*>(answer)->body;
    if (body.size() + count > longestBody) return 0;
    body.append(bytes, count);
    return count;
}

// Gets one whole line at a time, with its line end. Names are stored in small letters because
// servers differ in how they write them; a name that comes twice keeps its last value.
static size_t takeHeader(char* bytes, size_t, size_t count, void* answer) {
    auto& headers = static_cast<WebAnswer*>(answer)->headers;
    std::string line(bytes, count), name = line.substr(0, line.find(':'));
    if (line.starts_with("HTTP/")) headers.clear();  // those before it belonged to a redirection
    // No colon: the status line, or the empty line that ends the headers.
    if (name.size() == line.size()) return count;
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    // "Date: x" gives from = 6 and to = 6. For an empty value, `to` falls back onto the colon and
    // lies before `from`, so the value becomes "".
    size_t from = line.find_first_not_of(" \t", name.size() + 1), to = line.find_last_not_of(" \t\r\n");
    headers[name] = from <= to ? line.substr(from, to + 1 - from) : "";
    return count;
}

bool mayAsk(const std::string& scheme, const std::string& address) {
    return curl_strequal(scheme.c_str(), "https") || address == "127.0.0.1" || address == "::1";
}

/// Called before each question goes out, also before one that a server has redirected.
static int beforeQuestion(void* easy, char* address, char*, int, int) {
    const char* scheme = nullptr;
    curl_easy_getinfo(static_cast<CURL*>(easy), CURLINFO_SCHEME, &scheme);
    // Judges by the address that curl is connected to, not by the name in the URL. An unknown
    // scheme counts as not being HTTPS.
    return mayAsk(scheme ? scheme : "", address) ? CURL_PREREQFUNC_OK : CURL_PREREQFUNC_ABORT;
}

/// One request on a thread of its own. The request is taken back when this goes.
class Transfer {
public:
    explicit Transfer(WebRequest asked) : request(std::move(asked)), thread([this] { run(); }) {}
    ~Transfer() {
        // The flag comes first, so that the woken thread sees it. The wake-up ends a poll that is
        // waiting, or else the next one, so the join need not sit out the whole second.
        cancelled = true;
        curl_multi_wakeup(multi.get());
        thread.join();
    }
    bool done() const { return isDone; }
    WebAnswer answer;

private:
    void run() {
        Easy easy(curl_easy_init());
        List headers;
        for (auto& [name, value] : request.headers)
            headers.reset(curl_slist_append(headers.release(), (name + ": " + value).c_str()));
        // Held here until `run` ends, because curl reads the form during the transfer.
        const Form form = fillForm(easy.get());
        curl_easy_setopt(easy.get(), CURLOPT_URL, request.url.c_str());
        curl_easy_setopt(easy.get(), CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(easy.get(), CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(easy.get(), CURLOPT_MAXREDIRS, mostRedirections);
        curl_easy_setopt(easy.get(), CURLOPT_PREREQFUNCTION, beforeQuestion);
        curl_easy_setopt(easy.get(), CURLOPT_PREREQDATA, easy.get());
        curl_easy_setopt(easy.get(), CURLOPT_HTTPHEADER, headers.get());
        // In thousandths of a second, 2.5 becomes 2500; 0 means no limit to curl too.
        curl_easy_setopt(easy.get(), CURLOPT_TIMEOUT_MS, long(request.limit * 1000));
        // Signals concern the whole process and do not go with transfers on several threads.
        curl_easy_setopt(easy.get(), CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(easy.get(), CURLOPT_QUICK_EXIT, 1L);  // does not wait for the look-up of a name
        curl_easy_setopt(easy.get(), CURLOPT_WRITEFUNCTION, takeBody);
        curl_easy_setopt(easy.get(), CURLOPT_WRITEDATA, &answer);
        curl_easy_setopt(easy.get(), CURLOPT_HEADERFUNCTION, takeHeader);
        curl_easy_setopt(easy.get(), CURLOPT_HEADERDATA, &answer);

        curl_multi_add_handle(multi.get(), easy.get());
        // `running` starts at 1 so that the transfer is set going at least once. The poll returns
        // when there is traffic, on a wake-up, or after a second.
        for (int running = 1; running && !cancelled;) {
            curl_multi_perform(multi.get(), &running);
            if (running) curl_multi_poll(multi.get(), nullptr, 0, 1000, nullptr);
        }
        int left;
        // There is a message only when the transfer has ended; one that was cancelled midway is
        // not judged.
        if (CURLMsg* message = curl_multi_info_read(multi.get(), &left)) judge(easy.get(), message->data.result);
        curl_multi_remove_handle(multi.get(), easy.get());
        // Has to stay last: from here on the other thread may read the answer.
        isDone = true;
    }

    /// The form has to live as long as the transfer. An empty form is sent without one.
    Form fillForm(CURL* easy) const {
        if (!request.form) return {};
        if (request.form->empty()) {
            // Empty fields still make curl send a POST, with a body of no bytes.
            curl_easy_setopt(easy, CURLOPT_POSTFIELDS, "");
            return {};
        }
        Form form(curl_mime_init(easy));
        for (auto& part : *request.form) {
            curl_mimepart* added = curl_mime_addpart(form.get());
            curl_mime_name(added, part.name.c_str());
            curl_mime_data(added, part.content.data(), part.content.size());
            if (!part.fileName.empty()) curl_mime_filename(added, part.fileName.c_str());
        }
        curl_easy_setopt(easy, CURLOPT_MIMEPOST, form.get());
        return form;
    }

    // The status is kept even when the transfer failed later. A status of 400 or more counts as an
    // error, but its body stays in the answer.
    void judge(CURL* easy, CURLcode result) {
        long status = 0;
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        answer.status = int(status);
        if (result == CURLE_WRITE_ERROR) answer.error = "the answer is too long";
        else if (result != CURLE_OK) answer.error = curl_easy_strerror(result);
        else if (status >= 400) answer.error = "the server answered " + std::to_string(status);
    }

    WebRequest request;
    Multi multi{curl_multi_init()};
    std::atomic<bool> cancelled = false, isDone = false;
    // Declared last, because members are made in this order and `run` uses the others at once.
    std::thread thread;
};

// Works byte by byte: a space becomes "%20", and a letter of two bytes in UTF-8 becomes two such
// groups.
std::string urlEscaped(const std::string& text) {
    std::string escaped;
    for (unsigned char byte : text) {
        constexpr const char* figures = "0123456789ABCDEF";
        // strchr also finds the zero that ends its text, so a zero byte is ruled out first and
        // becomes "%00".
        if (std::isalnum(byte) || (byte && std::strchr("-._~", byte))) escaped += char(byte);
        else escaped += {'%', figures[byte >> 4], figures[byte & 15]};
    }
    return escaped;
}

Routine askWeb(Owner&, WebRequest request, std::function<void(const WebAnswer&)> onAnswer) {
    // Runs once, at the first request, and so before any transfer has a thread.
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (ready != CURLE_OK) throw std::runtime_error("there is no network");
    // Lives in the frame of the coroutine, so destroying the routine while it waits also ends the
    // transfer.
    Transfer transfer(std::move(request));
    co_await nextFrame();  // however fast the server is, the answer never comes inside this call
    while (!transfer.done()) co_await nextFrame();
    onAnswer(transfer.answer);
}
