#pragma once

#include <map>

#include "engine/data/json_values.h"

namespace ui {

/// The files of the screens as they stand there, and how a template takes over another one.
class WrittenScreens {
public:
    explicit WrittenScreens(bool touch);
    void add(const std::string& name, const std::string& json);
    /// A template with all that it uses, its parameters filled in. `place`, where it stands, goes on with the file and
    /// name of each template that it uses.
    Json resolved(const Json& written, std::string& place) const;

private:
    Json inherited(const Json& written, std::string& place) const;

    struct Source {
        std::string file;
        Json json;
    };
    std::map<std::string, Source, std::less<>> all;
    bool touch;
};

}  // namespace ui
