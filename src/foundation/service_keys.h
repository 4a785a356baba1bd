#pragma once

#include <filesystem>
#include <string>

/// The keys of web services that take reports and tell of new versions. They belong to whoever publishes the game, and
/// lie in service_keys.json beside the resources, {"trello_api_key": "..."}, which no repository holds. What has no key
/// is off.
class ServiceKeys {
public:
    /// The key of this name; empty when there is none.
    static std::string get(const std::string& name);
    /// Takes the keys from this file from now on.
    static void readFrom(const std::filesystem::path& file);
};
