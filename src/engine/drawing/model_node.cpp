/*
 * Ties its object to a named node of the ModelRenderer on the parent object, in one of two
 * directions. With `moves`, the model follows this object from enabling to disabling. Without it,
 * the object takes the node's place at creation and again in each late frame.
 */
#include "engine/drawing/model_node.h"

#include "engine/drawing/model_renderer.h"

static const RegisterComponent<ModelNode> registered;

void ModelNode::fields(Fields& f) {
    f("node", node);
    f("moves", moves);
}

ModelRenderer& ModelNode::model() const {
    if (!object().parent()) throw std::runtime_error("there is no model above it");
    return object().parent()->require<ModelRenderer>();
}

void ModelNode::onCreate() {
    if (!moves) transform().jumpTo(model().placeInObject(node), Space::Local);
}

void ModelNode::onEnable() {
    if (moves) model().follow(node, &object());
}

void ModelNode::onDisable() {
    if (moves) model().follow(node, nullptr);
}

void ModelNode::onLateFrame(float) {
    if (moves) return;
    const Pose place = model().placeInObject(node);
    // Only position and rotation are copied here, so this step leaves the object's scale alone.
    transform().setLocalPosition(place.position);
    transform().setLocalRotation(place.rotation);
}
