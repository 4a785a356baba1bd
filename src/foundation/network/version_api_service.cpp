/*
 * Finds the highest version number among the tags of a repository. getLatestVersion requests the
 * tags and reads the JSON, newestOf compares the names, and Version::read decides which names
 * count as versions.
 */
#include "foundation/network/version_api_service.h"

#include <algorithm>
#include <charconv>

#include "engine/data/json.h"
#include "foundation/service_keys.h"

struct TagDto {
    std::string name;
    void fields(Fields& f) { f("name", name); }
};

std::optional<Version> Version::read(const std::string& text) {
    Version version;
    const char *at = text.data(), *end = at + text.size();
    while (true) {
        int part = 0;
        auto [behind, problem] = std::from_chars(at, end, part);
        // The sign is checked as well, because "-0" would pass as 0. With nothing left to read, as
        // after the dot in "1.", from_chars reports a problem, so the test ends before *at is
        // looked at. Numbers too large for an int are refused the same way.
        if (problem != std::errc() || part < 0 || *at == '-') return {};
        version.parts.push_back(part);
        if (behind == end) break;
        if (*behind != '.') return {};
        at = behind + 1;
    }
    const size_t count = version.parts.size();
    return count >= 2 && count <= 4 ? std::optional(version) : std::nullopt;
}

bool VersionApiService::isOn() {
    return !ServiceKeys::get("github_url").empty() && !ServiceKeys::get("github_repository").empty();
}

static std::optional<Version> newestOf(const std::vector<TagDto>& tags) {
    std::optional<Version> newest;
    // An empty optional is lower than any version, so names that are no versions drop out. Parts
    // compare as numbers: of "v1.2", "1.9" and "1.10" the last wins.
    for (const TagDto& tag : tags) newest = std::max(newest, Version::read(tag.name));
    return newest;
}

Routine VersionApiService::getLatestVersion(Owner& owner, OnComplete onComplete) {
    NetworkingService::Headers headers{{"Accept", "application/vnd.github+json"},
                                       {"X-GitHub-Api-Version", "2022-11-28"}};
    const std::string token = ServiceKeys::get("github_api_token");
    // Without a token the question is asked without this header.
    if (!token.empty()) headers["Authorization"] = "Bearer " + token;
    auto read = [onComplete](const WebAnswer& answer) {
        if (!answer.error.empty()) return onComplete({}, answer.error);
        std::vector<TagDto> tags;
        try {
            tags = fromJson<std::vector<TagDto>>(answer.body, "the list of versions", JsonSource::Game);
        } catch (const std::exception&) {
            return onComplete({}, "the list of versions makes no sense");
        }
        // An empty list, or one without versions, gives none and no error, unlike an unreadable
        // one.
        onComplete(newestOf(tags), "");
    };
    const std::string path = "repos/" + ServiceKeys::get("github_repository") + "/tags";
    return NetworkingService::Get(owner, ServiceKeys::get("github_url") + path, read, headers);
}
