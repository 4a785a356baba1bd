/*
 * Leads a component to its scene, clock and transform through its owner, and keeps the register of
 * component classes. For each class, of<T>() has describe() fill in one ComponentType, add() files
 * it by name, and named() finds it again for make(). fields() builds its table at the first
 * request, from an example component.
 */
#include "engine/scene/component.h"

#include <cxxabi.h>

#include <cstdlib>
#include <map>

#include "engine/scene/scene.h"

Scene& Component::scene() const { return owner->scene(); }
Engine& Component::engine() const { return scene().engine; }
const Clock& Component::clock() const { return scene().clock; }
Transform& Component::transform() const { return owner->transform; }
bool Component::mayWork() const { return owner && owner->active(); }
bool Component::isInScene() const { return owner && owner->ownScene; }
std::string Component::title() const { return componentType->name + (owner ? " of " + owner->title() : ""); }

void Component::setEnabled(bool enabled) {
    // Kept also while the object is inactive; updateRunning() reads it once the object is
    // activated.
    isEnabled = enabled;
    if (owner && owner->active()) scene().updateRunning(*this);
}

void Component::destroy() {
    if (alive()) scene().destroy(*this);
}

static std::map<std::string, const ComponentType*>& registry() {
    // Built at first use, because static RegisterComponent objects in other files call add()
    // before main(), in no set order between files.
    static std::map<std::string, const ComponentType*> types;
    return types;
}

std::unique_ptr<Component> ComponentType::make() const {
    auto component = construct();
    // Set after construction, so a component's constructor cannot yet use type() or title().
    component->componentType = this;
    return component;
}

const Fields& ComponentType::fields() const {
    if (!table) {
        example = make();
        table = std::make_unique<Fields>(example.get());
        (*table)("enabled", example->isEnabled);
        example->fields(*table);
    }
    return *table;
}

const ComponentType& ComponentType::named(const std::string& name) {
    auto found = registry().find(name);
    if (found == registry().end()) throw std::runtime_error("no component class '" + name + "'");
    return *found->second;
}

std::vector<const ComponentType*> ComponentType::all() {
    std::vector<const ComponentType*> types;
    for (auto& [name, type] : registry()) types.push_back(type);
    return types;
}

void ComponentType::add(const ComponentType& type) {
    if (!registry().emplace(type.name, &type).second)
        throw std::logic_error("two component classes '" + type.name + "'");
}

std::string ComponentType::nameOf(const std::type_info& type) {
    // The demangled name comes from malloc, hence std::free; on failure it is null and the raw
    // name serves.
    std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    return name ? name.get() : type.name();
}

ComponentType ComponentType::describe(const std::type_info& type, std::unique_ptr<Component> (*construct)(),
                                      Hooks has) {
    static size_t count = 0;
    ComponentType result;
    result.name = nameOf(type);
    result.construct = construct;
    result.has = has;
    // castTo() uses this as a table position, so no two types may share one.
    result.index = count++;
    return result;
}
