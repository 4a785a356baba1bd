#include "engine/interface/texts.h"

#include "engine/files/resources.h"
#include "engine/interface/values.h"

namespace ui {
void Texts::add(const std::string& language, const std::string& path) {
    Json json = parseJson(resources::require(path));
    const Json& values = json.contains("values") ? json["values"] : json;
    for (auto& [key, text] : values.get_ref<const Json::object_t&>())
        if (text.is_string()) languages[language][key] = text.get<std::string>();
}

void Texts::choose(const std::string& language) {
    chosen = language;
    changed();
}

const std::string* Texts::find(const std::string& key) const {
    for (const std::string& language : {chosen, std::string("en")})
        if (const auto texts = languages.find(language); texts != languages.end())
            if (const auto text = texts->second.find(key); text != texts->second.end()) return &text->second;
    return nullptr;
}

std::string Texts::of(const std::string& keyOrText, const std::vector<std::string>& values) const {
    const std::string* found = find(keyOrText);
    const std::string& raw = found ? *found : keyOrText;
    std::string out;
    for (size_t i = 0; i < raw.size();) {
        const size_t open = raw.find('{', i), close = open == std::string::npos ? open : raw.find('}', open);
        out.append(raw, i, close == std::string::npos ? close : open - i);
        if (close == std::string::npos) break;
        const std::string name = raw.substr(open + 1, close - open - 1);
        const auto token = name.starts_with('$') ? tokens.find(name.substr(1)) : tokens.end();
        const size_t number = !name.empty() && std::isdigit(name[0]) ? size_t(std::stoi(name)) : values.size();
        if (token != tokens.end()) out += of(token->second);
        else if (number < values.size()) out += of(values[number]);
        else out += raw.substr(open, close - open + 1);
        i = close + 1;
    }
    return out;
}
}  // namespace ui
