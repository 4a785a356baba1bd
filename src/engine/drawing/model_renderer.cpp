/*
 * Finds a model by name, works out where its nodes stand and adds those that show to the frame.
 * Parts that were moved are kept in a short list, and while it is empty the poses stored in the
 * model are used as they are. Names become node numbers through shape(), which also notices when
 * `model` has changed. Places that callers ask for come from the plain poses, those in the picture
 * from the drawn ones.
 */
#include "engine/drawing/model_renderer.h"

#include <algorithm>

#include "engine/drawing/frame.h"
#include "engine/engine.h"

static const RegisterComponent<ModelRenderer> registered;

void ModelRenderer::fields(Fields& f) {
    Drawable::fields(f);
    f("model", model);
    f("materials", materials);
    f("accent", accent);
    f("glow", glow);
    f("outline", outline);
    f("highlight", highlight);
    f("engines", engines);
    f("windows", windows);
    f("lamps", lamps);
    f("hidden", hidden);
}

const Model& ModelRenderer::shape() const {
    // Looks the model up again only when the name differs. Moved parts go with the old model,
    // since their node numbers mean nothing in another.
    if (!found || found->name != model) {
        found = &engine().models.get(model);
        parts.clear();
    }
    return *found;
}

static int nodeNamed(const Model& shape, const std::string& name) {
    int node = shape.find(name);
    if (node < 0) throw std::runtime_error("model '" + shape.name + "' has no '" + name + "'");
    return node;
}

const ModelRenderer::Part* ModelRenderer::part(int node) const {
    auto found = std::ranges::find(parts, node, &Part::node);
    return found == parts.end() ? nullptr : &*found;
}

void ModelRenderer::turn(const std::string& name, Quaternion rotation) { turn(nodeNamed(shape(), name), rotation); }

void ModelRenderer::turn(int node, Quaternion rotation) { partToMove(node).transform.setLocalRotation(rotation); }

void ModelRenderer::follow(const std::string& name, const SceneObject* object) {
    partToMove(nodeNamed(shape(), name)).leader = object;
}

ModelRenderer::Part& ModelRenderer::partToMove(int node) {
    // Adds an unmoved part on first use. The reference holds only until the next part is added, as
    // the vector may then move its contents.
    if (!part(node)) parts.push_back({node, {}, {}});
    return const_cast<Part&>(*part(node));
}

Pose ModelRenderer::Part::fromRest(bool drawn) const {
    // A leader goes before the part's own rotation, which is kept and counts again once the leader
    // is gone.
    const Transform& mover = leader ? leader->transform : transform;
    return drawn ? mover.drawnInParent() : mover.localPose();
}

Quaternion ModelRenderer::turned(const std::string& name) const {
    const Part* turned = part(nodeNamed(shape(), name));
    return turned ? turned->transform.localPose().rotation : Quaternion();
}

bool ModelRenderer::has(const std::string& node) const { return shape().find(node) >= 0; }

Pose ModelRenderer::placeOf(const std::string& node) const { return placeOf(nodeNamed(shape(), node)); }
Pose ModelRenderer::placeInObject(const std::string& node) const {
    // Leaves out the object's own transform, so the result can serve as the local pose of a child
    // object.
    return inModel(shape(), nodeNamed(shape(), node), false);
}
Pose ModelRenderer::placeOf(int node) const { return transform().pose() * inModel(shape(), node, false); }

// Climbs to the root by recursion and multiplies parent by child, so a turned part carries along
// all that hangs on it.
Pose ModelRenderer::inModel(const Model& shape, int node, bool drawn) const {
    const Model::Node& it = shape.nodes[size_t(node)];
    if (parts.empty()) return it.inModel;
    Pose own = it.pose;
    // The movement is applied after the rest pose, and thus in the node's own axes: a yaw turns
    // about the node, not about the model's origin.
    if (const Part* moved = part(node)) own = own * moved->fromRest(drawn);
    return it.parent < 0 ? own : inModel(shape, it.parent, drawn) * own;
}

bool ModelRenderer::shows(const Model& shape, int node) const {
    // Climbs from the node to the root, so that a hidden ancestor hides it too. Names that the
    // model lacks have no effect.
    for (; node >= 0; node = shape.nodes[size_t(node)].parent)
        if (std::ranges::count(hidden, shape.nodes[size_t(node)].name)) return false;
    return true;
}

Bounds ModelRenderer::bounds() const {
    Bounds box;
    box.include(shape().bounds, transform().pose());
    return box;
}

void ModelRenderer::draw(gfx::Frame& frame) const {
    constexpr float smallest = 1.5f, farHeight = 48;  // pixels
    const Model* shape = &this->shape();
    Pose place = transform().drawn();
    // The sphere around the model must hold it at uneven scale, too: a scale of (1, -3, 2) gives
    // 3, and a radius of 5 becomes 15. Without abs, mirrored models would count as too small.
    float largest = std::max({std::abs(place.scale.x), std::abs(place.scale.y), std::abs(place.scale.z)});
    float height = frame.heightOf(place.toWorld(shape->bounds.centre()), shape->bounds.radius() * largest);
    if (height < smallest) return;
    // The simpler shape is taken only while no part is moved, because the parts hold node numbers
    // of the full one.
    if (height < farHeight && shape->far && parts.empty()) shape = shape->far;

    // Packs a strength in a byte, with 64 for 1: 0.5 becomes 32, and from about 4 upwards it stays
    // at 255.
    auto strength = [](float value) { return uint8_t(std::clamp(value * 64, 0.f, 255.f)); };
    gfx::Finish finish{.colour = gfx::packed(colour),
                       .accent = gfx::packed(accent),
                       .glow = gfx::packed(glow),
                       .highlight = gfx::packed(highlight),
                       .engines = strength(engines),
                       .windows = strength(windows),
                       .lamps = strength(lamps),
                       .outline = frame.outlineOf(outline)};
    finish.materials = float(frame.materials.row(*shape, materials.empty() ? *shape : engine().models.get(materials)));
    // Nodes without anything to draw are skipped, but their poses still count through inModel.
    for (int node = 0; node < int(shape->nodes.size()); ++node)
        if (shape->nodes[size_t(node)].count && (hidden.empty() || shows(*shape, node)))
            frame.add(*shape, node, (place * inModel(*shape, node, true)).matrix(), finish);
}
