/*
 * Finds the files behind a sound name, picks one of several versions and decodes it on a thread of
 * its own. Names and versions are kept after the first look-up; decoding starts on request and
 * leaves its result in the clip. The queue and the sign to end are shared with the thread, under
 * `mutex`. Unused clips are emptied again and may be asked for afresh.
 */
#include "engine/sound/clips.h"

#include <SDL_mixer.h>

#include <algorithm>
#include <cstring>
#include <fstream>

#include "engine/base/log.h"
#include "engine/files/resources.h"

/// The first page of an Ogg Vorbis file has the samples a second, the last one their number. A page is smaller than
/// 64 KiB, and a piece of music a hundred times as large.
static double lengthOf(const std::string& file) {
    constexpr std::streamoff headSize = 4096, pageSize = 65536;
    std::ifstream in(resources::find(file), std::ios::binary | std::ios::ate);
    const std::streamoff size = in.tellg();
    auto read = [&](std::streamoff from, std::streamoff count) {
        std::string part(size_t(std::min(count, size - from)), 0);
        in.seekg(from).read(part.data(), std::streamsize(part.size()));
        return part;
    };
    const std::string first = read(0, headSize), last = read(std::max<std::streamoff>(0, size - pageSize), pageSize);
    constexpr size_t rateAt = 12, countAt = 6;
    const size_t head = first.find("\1vorbis"), lastPage = last.rfind("OggS");
    // The count takes 8 bytes from `countAt` on, so a page cut short is refused before the copy.
    if (!in || head == first.npos || lastPage == last.npos || lastPage + countAt + 8 > last.size())
        throw std::runtime_error(file + " is no Ogg Vorbis file");
    uint32_t rate = 0;
    int64_t count = 0;
    std::memcpy(&rate, first.data() + head + rateAt, sizeof rate);
    std::memcpy(&count, last.data() + lastPage + countAt, sizeof count);
    // 441000 samples at 44100 a second are 10 seconds. A rate of 0 counts as 1, so nothing is
    // divided by zero.
    return double(count) / std::max(rate, 1u);
}

Clips::~Clips() {
    {
        std::lock_guard lock(mutex);
        // Set under the lock, so that it cannot fall between the thread's test and its sleep,
        // where the wake-up would be lost.
        ending = true;
    }
    wakeUp.notify_one();
    if (decoder.joinable()) decoder.join();
}

Clips::Known& Clips::known(const std::string& name) {
    auto [found, isNew] = byName.try_emplace(name);
    if (!isNew) return found->second;
    auto add = [&](const std::string& file) {
        if (resources::find(file).empty()) return false;
        auto clip = std::make_shared<Clip>();
        clip->name = name;
        clip->file = file;
        clip->isOneOfSeveral = file != name + ".ogg";
        clip->seconds = lengthOf(file);
        found->second.versions.push_back(clip);
        return true;
    };
    // Without a plain file, numbers are tried from 1 up to the first gap; each may be written like
    // "_1" or "_01".
    if (!add(name + ".ogg"))
        for (int number = 1;
             add(name + "_" + std::to_string(number) + ".ogg") || add(name + "_0" + std::to_string(number) + ".ogg");)
            ++number;
    if (found->second.versions.empty()) logWarning("there is no sound " + name);
    else found->second.last = random() % found->second.versions.size();
    return found->second;
}

std::shared_ptr<Clip> Clips::choose(const std::string& name) {
    auto& [clips, last] = known(name);
    if (clips.empty()) return nullptr;
    // Never the last one again: of 4 clips with `last` at 2, the step is 1 to 3 and leads to 3, 0
    // or 1.
    if (clips.size() > 1) last = (last + 1 + random() % (clips.size() - 1)) % clips.size();
    return clips[last];
}

float Clips::varyPitch(float most) { return std::uniform_real_distribution(1 - most, 1 + most)(random); }

void Clips::decode(const std::shared_ptr<Clip>& clip) {
    if (clip->asked) return;
    clip->asked = true;
    {
        std::lock_guard lock(mutex);
        waiting.emplace(clip->seconds, clip);
    }
    wakeUp.notify_one();
    if (!decoder.joinable()) decoder = std::thread(&Clips::decodeAll, this);
}

void Clips::decodeAll() {
    std::unique_lock lock(mutex);
    while (true) {
        wakeUp.wait(lock, [this] { return ending || !waiting.empty(); });
        if (ending) return;
        std::shared_ptr<Clip> clip = waiting.extract(waiting.begin()).mapped();
        // Decoding takes long, and `decode` must be able to add to the queue meanwhile.
        lock.unlock();
        if (Mix_Chunk* chunk =
                Mix_LoadWAV(resources::find(clip->file).c_str())) {  // also Ogg, and as the device wants it
            clip->frames.resize(chunk->alen / sizeof(Clip::Frame));
            std::memcpy(clip->frames.data(), chunk->abuf, clip->frames.size() * sizeof(Clip::Frame));
            Mix_FreeChunk(chunk);
        } else logWarning(clip->file + " cannot be decoded: " + Mix_GetError());
        // Set for a failed clip too, which then counts as done and has no frames.
        clip->decoded = true;
        lock.lock();
    }
}

void Clips::forgetUnused() {
    for (auto& [name, known] : byName)
        for (auto& clip : known.versions) {
            // A count of 1 means that just `byName` holds it. What is queued or being decoded is
            // not `decoded` yet and stays untouched.
            if (!clip->decoded || clip.use_count() > 1) continue;
            clip->frames = {};
            clip->asked = clip->decoded = false;
        }
}
