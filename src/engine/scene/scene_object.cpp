/*
 * Builds, searches, rearranges and copies the tree that objects form. Ownership runs downwards
 * through `below` and `parts`, while `above` is a plain pointer back up, so both sides have to
 * change together. What concerns running components, such as activation, destruction or a move to
 * another scene, is passed on to the scene. Copying takes two passes that share one map: the first
 * makes the copies, the second turns handles towards them.
 */
#include "engine/scene/scene_object.h"

#include <algorithm>
#include <unordered_map>

#include "engine/scene/scene.h"

SceneObject::SceneObject(std::string n) : name(std::move(n)) {}
SceneObject::~SceneObject() = default;

Component& SceneObject::add(const ComponentType& type) {
    Home::Stay here(home());
    Component& part = *parts.emplace_back(type.make());
    part.owner = this;
    // An object outside of a scene starts with `isActive` false, so its new component just waits.
    // Templates and copies are filled that way without running hooks.
    if (isActive && alive()) ownScene->activate({part});
    return part;
}

/// Pointers to the things that a vector of owning pointers holds.
static auto pointers(const auto& owned) {
    std::vector<decltype(owned[0].get())> result;
    result.reserve(owned.size());
    for (auto& thing : owned) result.push_back(thing.get());
    return result;
}

std::vector<Component*> SceneObject::components() const { return pointers(parts); }
std::vector<SceneObject*> SceneObject::children() const { return pointers(below); }

std::vector<SceneObject*> SceneObject::children(const std::string& name) const {
    std::vector<SceneObject*> found = children();
    std::erase_if(found, [&](SceneObject* child) { return child->name != name; });
    return found;
}

void SceneObject::missing(const std::type_info& type) const {
    throw std::runtime_error(title() + " has no " + ComponentType::nameOf(type));
}

// `parent()` is null once the node above has nothing above itself, so the climb ends one step
// below the uppermost node.
SceneObject& SceneObject::root() {
    SceneObject* object = this;
    while (object->parent()) object = object->above;
    return *object;
}

SceneObject* SceneObject::at(const std::string& path) {
    if (path.empty()) return this;
    size_t slash = path.find('/');
    std::string first = path.substr(0, slash), rest = slash == std::string::npos ? "" : path.substr(slash + 1);
    if (first == "..") return above ? above->at(rest) : nullptr;
    // The first child of that name decides: when the rest of the path fails below it, a later
    // child of the same name is not tried.
    for (auto& child : below)
        if (child->name == first) return child->at(rest);
    return nullptr;
}

std::string SceneObject::pathTo(const SceneObject& target) const {
    std::vector<const SceneObject*> own, others;
    for (const SceneObject* o = this; o; o = o->above) own.push_back(o);
    for (const SceneObject* o = &target; o; o = o->above) others.push_back(o);
    // Both lists run upwards, so shared ancestors are at the back. From a/b to a/c/d they are b, a
    // and d, c, a; without the shared a, one "../" is left for b, then c and d follow, which gives
    // "../c/d".
    while (!own.empty() && !others.empty() && own.back() == others.back()) {
        own.pop_back();
        others.pop_back();
    }
    std::string path;
    for (size_t i = 0; i < own.size(); ++i) path += "../";
    for (; !others.empty(); others.pop_back()) path += others.back()->name + "/";
    if (!path.empty()) path.pop_back();
    return path;
}

void SceneObject::addChild(std::unique_ptr<SceneObject> child) {
    child->above = this;
    child->transform.parent = ownScene && !above ? nullptr : &transform;  // the top of a scene has no place of its own
    below.push_back(std::move(child));
}

void SceneObject::setParent(SceneObject* parent, Space kept) {
    if (!alive()) return;
    SceneObject& target = parent ? *parent : ownScene->top();
    if (&target == above) return;
    if (!target.ownScene || !target.alive()) throw GoneError();
    for (SceneObject* o = &target; o; o = o->above)
        if (o == this) throw std::logic_error(title() + " cannot be put below itself");
    // Read before the move, because `addChild` changes the parent that the world pose is worked
    // out from.
    Pose pose = kept == Space::World ? transform.pose() : transform.localPose();
    auto self = std::ranges::find(above->below, this, &std::unique_ptr<SceneObject>::get);
    // Taken out of its slot first, since erasing a filled one would destroy this object.
    auto moved = std::move(*self);
    above->below.erase(self);
    target.addChild(std::move(moved));
    // A jump, so that drawing does not glide between poses that belong to different parents.
    transform.jumpTo(pose, kept);
    if (target.ownScene != ownScene) target.ownScene->takeOver(*this);
    target.ownScene->updateActive(*this);
    for (Component* part : allInChildren<Component>(Which::All))
        if (part->isCreated)
            guarded([&] { return part->title() + ", onParentChange"; }, [&] { part->onParentChange(); });
}

int SceneObject::siblingIndex() const {
    if (!above || !alive()) return 0;
    return int(std::ranges::find(above->below, this, &std::unique_ptr<SceneObject>::get) - above->below.begin());
}

void SceneObject::setSiblingIndex(int index) {
    if (!above || !alive()) return;
    auto& siblings = above->below;
    auto from = siblings.begin() + siblingIndex();
    // An index out of range means the last place. With a, b, c, d, moving b to 3 gives a, c, d, b,
    // and moving d to 1 gives a, d, b, c.
    auto to = index < 0 || index >= int(siblings.size()) ? siblings.end() - 1 : siblings.begin() + index;
    if (from < to) std::rotate(from, from + 1, to + 1);
    else std::rotate(to, from, from + 1);
}

void SceneObject::setActive(bool active) {
    ownActive = active;
    if (ownScene && alive()) ownScene->updateActive(*this);
}

void SceneObject::destroy() {
    if (ownScene && alive()) ownScene->destroy(*this);
}

void SceneObject::destroyAfter(double seconds) {
    if (!std::exchange(isExpiring, true)) after(*this, seconds, [this] { destroy(); });
}

/// Which copy belongs to which original.
struct SceneObject::Copies {
    std::unordered_map<Number, Owner*> of;
    bool haveHandles = false;
};

std::unique_ptr<SceneObject> SceneObject::copyTo(Copies& copies) const {
    auto copy = std::make_unique<SceneObject>(name);
    copies.of[number()] = copy.get();
    copy->tag = tag;
    copy->layer = layer;
    copy->transform.jumpTo(transform.localPose(), Space::Local);
    copy->ownActive = ownActive;
    for (auto& part : parts) {
        const Fields& fields = part->type().fields();
        Component& partCopy = copy->add(part->type());
        copies.of[part->number()] = &partCopy;
        copyFields(fields, &partCopy, part.get());
        copies.haveHandles = copies.haveHandles || !fields.withHandles().empty();
    }
    for (auto& child : below) copy->addChild(child->copyTo(copies));
    return copy;
}

// Runs after the whole tree is copied, because a handle may point to something that is copied
// later than itself. A handle whose target is not in the map, such as one outside of the original,
// stays as it is.
void SceneObject::pointInto(const Copies& copies) {
    for (auto& part : parts)
        eachHandle(part->type().fields(), part.get(), [&](const ValueType& type, void* handle) {
            auto found = copies.of.find(type.target(handle));
            if (found != copies.of.end()) type.aim(handle, found->second);
        });
    for (auto& child : below) child->pointInto(copies);
}

std::unique_ptr<SceneObject> SceneObject::copy() const {
    Copies copies;
    auto result = copyTo(copies);
    if (copies.haveHandles) result->pointInto(copies);
    return result;
}
