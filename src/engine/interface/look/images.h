#pragma once

#include <compare>
#include <map>
#include <string>
#include <unordered_map>

#include "engine/interface/look/atlas.h"

namespace ui {

/// A rectangle with cut corners, in pixels: the base of every panel.
struct Shape {
    /// Top left, top right, bottom right, bottom left.
    std::array<float, 4> cut{};
    /// Above 0 only an edge this wide; below 0 a soft glow that reaches this far.
    float line = 0;

    auto operator<=>(const Shape&) const = default;
    /// How far its corners reach: what must not be stretched.
    int border() const;
};

/// Where the interface gets its pictures from: resources/Images, painters of the game, and its own panel shapes. They
/// are painted exactly as large as the screen shows them, so they are always sharp.
class Images {
public:
    explicit Images(Atlas& atlas) : atlas(atlas) {}

    /// "hull" is Interface/ic_hull; "Turrets/ic_rail" is a path.
    Atlas::Id icon(const std::string& name, int size);
    bool hasIcon(const std::string& name) const;
    /// A portrait or photo, cut to the size; or a painter's, if the name begins with its word: "model/player_orca".
    Atlas::Id picture(const std::string& name, glm::ivec2 size);
    bool hasPicture(const std::string& name) const;
    /// The largest size in which all of a picture is seen; a painter's fills the whole room.
    static Vector2 fitInto(Vector2 room, const std::string& picture);
    /// A picture with words in it can have a twin for another language: "title" and "title_zh_cn".
    static std::string pictureFor(const std::string& language, const std::string& name);
    Atlas::Id shape(const Shape& shape);

    /// Gives what paints it, perhaps in a thread of its own.
    using Painter = std::function<Atlas::Paint(const std::string& name, glm::ivec2 size)>;
    void paintWith(const std::string& word, Painter painter) { painters[word] = std::move(painter); }

private:
    Atlas& atlas;
    std::map<std::string, Painter> painters;
    std::unordered_map<std::string, Atlas::Id> known;
    std::map<Shape, Atlas::Id> shapes;
};

}  // namespace ui
