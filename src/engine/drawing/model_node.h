#pragma once

#include "engine/scene/component.h"

class ModelRenderer;

/// Ties its object to a node of the model that the object above it shows. Either the object stands where the node is,
/// as a lamp at "light_1", a camera or the end of a rope do, and goes with it. Or it moves the node: its place in its
/// parent is how far that part of the model is from its rest, so that a timeline which moves the object slides a door:
///
///     "components": { "ModelRenderer": { "model": "launch_room" } },
///     "children": { "door": { "components": { "ModelNode": { "node": "door_L", "moves": true } } },
///                   "lamp": { "components": { "ModelNode": { "node": "door_L" }, "LightSource": {} } } }
class ModelNode : public Component {
public:
    std::string node;
    bool moves = false;

    void fields(Fields& f) override;
    void onCreate() override;
    void onEnable() override;
    void onLateFrame(float seconds) override;
    void onDisable() override;

private:
    ModelRenderer& model() const;
};
