#pragma once

#include "engine/drawing/drawable.h"

struct Model;

/// Shows a model and knows its places: where its guns stand, where a shot leaves. It can turn its parts. Rules use it
/// for these places, so all of it works without a screen.
class ModelRenderer : public Drawable {
public:
    std::string model;
    /// Another model whose materials it wears, as guns do on their ship. Empty: its own.
    std::string materials;
    /// The colour of the parts that a paint shop changes. Transparent: as the model has them.
    Colour accent{0, 0, 0, 0};
    /// The colour of the signs, which glow. Transparent: as the model has them.
    Colour glow{0, 0, 0, 0};
    /// A line around it, for what is chosen or pointed at.
    Colour outline{0, 0, 0, 0};
    /// Makes it stand out from high above, as strongly as it is opaque: dark paint is lit up, and edges shine in this
    /// colour.
    Colour highlight{0, 0, 0, 0};
    /// How brightly engines, windows and lamps shine; 1 is normal, 0 is off. The lamps are white, and mean that people
    /// are aboard.
    float engines = 1, windows = 1, lamps = 1;
    /// Names of nodes that are not shown, nor what hangs on them.
    std::vector<std::string> hidden;

    void fields(Fields& f) override;

    /// Throws when there is no model of that name.
    const Model& shape() const;
    /// Turns a part, "yaw" or "lid", from its rest.
    void turn(const std::string& part, Quaternion rotation);
    Quaternion turned(const std::string& part) const;
    /// From now on the part goes with this object: where that stands in its parent is how far the part is from its
    /// rest. Null, or the object's end, lets it go.
    void follow(const std::string& part, const SceneObject* object);
    bool has(const std::string& node) const;
    /// Where a node is in the world. Its z shows where a shot leaves, or an engine blows. Throws when there is no such
    /// node.
    Pose placeOf(const std::string& node) const;
    /// Where a node is in the space of the object that shows the model.
    Pose placeInObject(const std::string& node) const;
    /// `turn` and `placeOf` with the number of a node, `shape().find("yaw")`, for those who call them in every frame.
    void turn(int part, Quaternion rotation);
    Pose placeOf(int node) const;

    Bounds bounds() const override;
    void draw(gfx::Frame& frame) const override;

private:
    struct Part {
        int node;
        Transform transform;  // its rotation from its rest
        Handle<SceneObject> leader;
        Pose fromRest(bool drawn) const;
    };
    const Part* part(int node) const;
    Part& partToMove(int node);
    Pose inModel(const Model& shape, int node, bool drawn) const;
    bool shows(const Model& shape, int node) const;

    mutable const Model* found = nullptr;
    mutable std::vector<Part> parts;  // of the model that was found
};
