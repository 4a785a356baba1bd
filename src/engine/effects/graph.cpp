/*
 * Reads the numbers and colours of effects from JSON text and finds their values at a time. Graphs
 * and colours become keys with times, and one lookup serves both by mixing the two neighbours.
 * Nothing is sorted on reading, so lists must already run in order of time.
 */
#include "engine/effects/graph.h"

#include <algorithm>
#include <sstream>

#include "engine/data/json_values.h"

namespace fx {

/// Between the two neighbours in a list that is sorted by time.
template <class Key, class Value> static Value between(const std::vector<Key>& keys, Value Key::* value, float time) {
    // The next key is strictly later and the one before it is not, so the division below never
    // meets zero, even where two keys share a time. For (0, 1) and (0.2, 3), time 0.1 gives 2. The
    // list must not be empty.
    auto next = std::ranges::find_if(keys, [&](const Key& key) { return time < key.time; });
    if (next == keys.begin()) return keys.front().*value;
    auto before = next - 1;
    return next == keys.end()
               ? (*before).*value
               : glm::mix((*before).*value, (*next).*value, (time - before->time) / (next->time - before->time));
}

/// The time of one of several that are evenly spread.
static float evenly(size_t index, size_t count) { return count > 1 ? float(index) / float(count - 1) : 0; }

float Graph::at(float time, float otherwise) const {
    return points.empty() ? otherwise : between(points, &Point::value, time);
}

void Graph::scale(float values, float times) {
    for (Point& point : points) point = {point.time * times, point.value * values};
}

void Graph::read(const std::string& text) {
    Json json = Json::parse(text);
    points.clear();
    // A lone number holds at all times, while [1, 0.5, 0] gets the times 0, 0.5 and 1.
    if (json.is_number()) points = {{0, json.get<float>()}};
    else
        for (size_t i = 0; i < json.size(); ++i)
            if (json[i].is_array()) points.push_back({json[i].at(0).get<float>(), json[i].at(1).get<float>()});
            else points.push_back({evenly(i, json.size()), json[i].get<float>()});
}

std::string Graph::written() const {
    // Pairs are written whatever form was read, so 2 comes back as a list of one pair.
    Json json = Json::array();
    for (const Point& point : points) json.push_back({point.time, point.value});
    return json.dump();
}

void Range::read(const std::string& text) {
    Json json = Json::parse(text);
    if (json.is_array()) {
        from = json.at(0).get<float>();
        to = json.at(1).get<float>();
    } else from = to = json.get<float>();
}

std::string Range::written() const { return Json({from, to}).dump(); }

Vector4 Colours::at(float time) const { return keys.empty() ? Vector4(1, 1, 1, 0) : between(keys, &Key::colour, time); }

/// A colour as screens have it, turned into light that can be added up.
static Vector3 light(const std::string& hex) {
    size_t read = 0;
    unsigned long value = std::stoul(hex, &read, 16);
    // The count shows where parsing stopped: FFB0G0 ends after 4 digits and is refused.
    if (hex.size() != 6 || read != 6) throw std::runtime_error("'" + hex + "' is no colour");
    return glm::pow(Vector3(float(value >> 16), float(value >> 8 & 255), float(value & 255)) / 255.f, Vector3(2.2f));
}

void Colours::read(const std::string& json) {
    text = json;
    Json list = Json::parse(json);
    if (!list.is_array()) list = Json::array({list});
    keys.clear();
    for (size_t i = 0; i < list.size(); ++i) {
        std::istringstream words(list[i].get<std::string>());
        std::string word;
        words >> word;
        Vector3 colour = light(word);
        float time = evenly(i, list.size()), numbers[] = {1, 0};  // brightness and cover
        // The time may stand anywhere after the colour, as it doesn't count as one of the two
        // numbers.
        for (int count = 0; words >> word;)
            if (word[0] == '@') time = std::stof(word.substr(1));
            else if (count < 2) numbers[count++] = std::stof(word);
            else throw std::runtime_error("a colour is \"RRGGBB brightness cover @time\"");
        keys.push_back({time, Vector4(colour * numbers[0], numbers[1])});
    }
}

}  // namespace fx
