#include "engine/scene/scene_object.h"

#include <algorithm>
#include <unordered_map>

#include "engine/scene/scene.h"

SceneObject::SceneObject(std::string n) : name(std::move(n)) {}
SceneObject::~SceneObject() = default;

Component& SceneObject::add(const ComponentType& type) {
    Component& part = *parts.emplace_back(type.make());
    part.owner = this;
    if (isActive && alive()) home->activate({part});
    return part;
}

void SceneObject::missing(const std::type_info& type) const {
    throw std::runtime_error(title() + " has no " + ComponentType::nameOf(type));
}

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
    for (auto& child : below)
        if (child->name == first) return child->at(rest);
    return nullptr;
}

std::string SceneObject::pathTo(const SceneObject& target) const {
    std::vector<const SceneObject*> own, others;
    for (const SceneObject* o = this; o; o = o->above) own.push_back(o);
    for (const SceneObject* o = &target; o; o = o->above) others.push_back(o);
    while (!own.empty() && !others.empty() && own.back() == others.back()) own.pop_back(), others.pop_back();
    std::string path;
    for (size_t i = 0; i < own.size(); ++i) path += "../";
    for (; !others.empty(); others.pop_back()) path += others.back()->name + "/";
    if (!path.empty()) path.pop_back();
    return path;
}

void SceneObject::addChild(std::unique_ptr<SceneObject> child) {
    child->above = this;
    child->transform.parent = home && !above ? nullptr : &transform;  // the top of a scene has no place of its own
    below.push_back(std::move(child));
}

void SceneObject::setParent(SceneObject* parent) {
    if (!alive()) return;
    SceneObject& target = parent ? *parent : home->top();
    if (target.home != home) throw std::logic_error(title() + " cannot leave its scene");
    for (SceneObject* o = &target; o; o = o->above)
        if (o == this) throw std::logic_error(title() + " cannot be put below itself");
    Vector3 position = transform.position();
    Quaternion rotation = transform.rotation();
    auto self = std::ranges::find(above->below, this, &std::unique_ptr<SceneObject>::get);
    auto moved = std::move(*self);
    above->below.erase(self);
    target.addChild(std::move(moved));
    transform.jumpTo(position, rotation);
    home->updateActive(*this);
}

void SceneObject::setActive(bool active) {
    ownActive = active;
    if (home && alive()) home->updateActive(*this);
}

void SceneObject::destroy() {
    if (home && alive()) home->destroy(*this);
}

using Copies = std::unordered_map<Number, Owner*>;

static std::unique_ptr<SceneObject> copyTree(const SceneObject& original, Copies& copies, bool& hasHandles) {
    auto copy = std::make_unique<SceneObject>(original.name);
    copies[original.number()] = copy.get();
    copy->tag = original.tag;
    copy->layer = original.layer;
    copy->transform.setLocalPosition(original.transform.localPose().position);
    copy->transform.setLocalRotation(original.transform.localPose().rotation);
    copy->transform.setLocalScale(original.transform.localPose().scale);
    copy->setActive(original.activeSelf());
    for (auto& part : original.components()) {
        const Fields& fields = part->type().fields();
        Component& partCopy = copy->add(part->type());
        copies[part->number()] = &partCopy;
        copyFields(fields, &partCopy, part.get());
        hasHandles = hasHandles || !fields.withHandles().empty();
    }
    for (auto& child : original.children()) copy->addChild(copyTree(*child, copies, hasHandles));
    return copy;
}

static void pointIntoCopy(SceneObject& copy, const Copies& copies) {
    for (auto& part : copy.components())
        eachHandle(part->type().fields(), part.get(), [&](const ValueType& type, void* handle) {
            auto found = copies.find(type.target(handle));
            if (found != copies.end()) type.aim(handle, found->second);
        });
    for (auto& child : copy.children()) pointIntoCopy(*child, copies);
}

std::unique_ptr<SceneObject> SceneObject::copy() const {
    Copies copies;
    bool hasHandles = false;
    auto result = copyTree(*this, copies, hasHandles);
    if (hasHandles) pointIntoCopy(*result, copies);
    return result;
}
