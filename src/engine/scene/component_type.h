#pragma once

#include <memory>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <vector>

class Component;
class Fields;

/// What the engine knows about a component class: its name in templates, its fields, which hooks it has.
class ComponentType {
public:
    std::string name;
    std::unique_ptr<Component> (*construct)();
    struct Hooks {
        bool frame, lateFrame, physicsStep, contact;
    } has;
    /// Counts the types up from 0.
    size_t index;

    std::unique_ptr<Component> make() const;
    const Fields& fields() const;

    template <class T> static const ComponentType& of();
    /// Throws when no such class is registered.
    static const ComponentType& named(const std::string& name);
    /// In alphabetical order.
    static std::vector<const ComponentType*> all();
    static void add(const ComponentType& type);
    static std::string nameOf(const std::type_info& type);

private:
    static ComponentType describe(const std::type_info& type, std::unique_ptr<Component> (*construct)(), Hooks has);

    mutable std::unique_ptr<Component> example;
    mutable std::unique_ptr<Fields> table;
};

/// Makes a component class known to templates, under its own name.
template <class T> struct RegisterComponent {
    RegisterComponent() { ComponentType::add(ComponentType::of<T>()); }
};

/// Whether a class has a hook of its own, read off the type of `&T::onFrame`.
template <class Class, class Argument> constexpr bool overrides(void (Class::*)(Argument)) {
    return !std::is_same_v<Class, Component>;
}

template <class T> const ComponentType& ComponentType::of() {
    static const ComponentType type = describe(
        typeid(T), []() -> std::unique_ptr<Component> { return std::unique_ptr<Component>(new T); },
        {.frame = overrides(&T::onFrame),
         .lateFrame = overrides(&T::onLateFrame),
         .physicsStep = overrides(&T::onPhysicsStep),
         .contact = overrides(&T::onContactEnter) || overrides(&T::onContactStay) || overrides(&T::onContactExit)});
    return type;
}

/// For each type T that is looked for, whether a component class is one: asked once, then remembered.
struct Kinship {
    enum : char { Unknown, Yes, No };
    std::vector<char> known;
};
template <class T> inline Kinship kinship;

/// As dynamic_cast, but a look into a table. Also finds interfaces that are no components themselves.
template <class T, class Part> T* castTo(Part& part) {
    if constexpr (std::is_same_v<T, Part>) {
        return &part;
    } else if constexpr (!std::is_base_of_v<Part, T>) {
        return dynamic_cast<T*>(&part);
    } else {
        std::vector<char>& known = kinship<T>.known;
        size_t index = part.type().index;
        if (index >= known.size()) known.resize(index + 1);
        if (known[index] == Kinship::Unknown) known[index] = dynamic_cast<T*>(&part) ? Kinship::Yes : Kinship::No;
        return known[index] == Kinship::Yes ? static_cast<T*>(&part) : nullptr;
    }
}
