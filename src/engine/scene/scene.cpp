/*
 * Owns a tree of objects and takes their components through the hooks of their lives. New objects
 * pass through place() and updateActive(), which runs creation hooks and then enabling ones;
 * list() enters what is enabled for the start and frame hooks. Destroyed things leave the tree at
 * once, but wait in dying for destructionHooks() and then in dead for freeMemory(), so that
 * references to them and the raw pointers in the frame lists stay good until then.
 */
#include "engine/scene/scene.h"

#include <algorithm>

#include "engine/engine.h"

Scene::Scene(Engine& e, std::string n) : name(std::move(n)), engine(e), scenes(e.scenes), clock(e.clock) {
    moveTo(Home::found());
    Home::Stay here(home());
    root = std::make_unique<SceneObject>();
    root->ownScene = this;
    // Nothing stands above the root for updateActive() to work this out from; were it false,
    // nothing below could be active.
    root->isActive = true;
}

Scene::~Scene() {
    Owner::vanish();
    Owner::stopRoutines();
    unload();
    home().setAsleep(false);
}

void Scene::followClock() {
    clock = engine.clock;
    clock.gameSeconds -= slept.gameSeconds;
    clock.realSeconds -= slept.realSeconds;
    clock.gameFrame -= slept.gameFrame;
    // Takes off the same amount as from gameFrame, so the distance between the two stays.
    clock.gameFrameBefore -= slept.gameFrame;
}

void Scene::settleSleep() {
    if (sleep.held() == asleep()) return;
    home().setAsleep(!asleep());
    engine.physics.settle(*this);
    if (asleep()) return;
    // Replaces the old amount, because the standing clock already lacks it. If the scene fell
    // asleep at 90 with the engine at 100, and wakes with the engine at 130, slept becomes 40 and
    // followClock() goes on from 130 - 40 = 90.
    slept.gameSeconds = engine.clock.gameSeconds - clock.gameSeconds;
    slept.realSeconds = engine.clock.realSeconds - clock.realSeconds;
    slept.gameFrame = engine.clock.gameFrame - clock.gameFrame;
}

void Scene::unload() {
    constexpr int mostRounds = 10;  // last hooks may make new objects, but not for ever
    for (int round = 0; round < mostRounds && !(root->below.empty() && dying.empty()); ++round) {
        isUnloading = true;
        while (!root->below.empty()) root->below.back()->destroy();
        destructionHooks();
    }
    freeMemory();
}

SceneObject& Scene::create(const std::string& name, const Placement& placement) {
    Home::Stay here(home());
    return place(std::make_unique<SceneObject>(name), placement);
}

SceneObject& Scene::instantiate(const std::string& templateName, const Placement& placement) {
    return instantiate(engine.templates.get(templateName), placement);
}

SceneObject& Scene::instantiate(const SceneObject& original, const Placement& placement) {
    Home::Stay here(home());
    return place(original.copy(), placement);
}

SceneObject& Scene::place(std::unique_ptr<SceneObject> object, const Placement& placement) {
    if (placement.parent && !placement.parent->alive()) throw GoneError();
    SceneObject& placed = *object;
    placed.ownActive = placed.ownActive && placement.active;
    (placement.parent ? *placement.parent : *root).addChild(std::move(object));
    Transform& transform = placed.transform;
    if (placement.position)
        placement.space == Space::World ? transform.setPosition(*placement.position)
                                        : transform.setLocalPosition(*placement.position);
    if (placement.rotation)
        placement.space == Space::World ? transform.setRotation(*placement.rotation)
                                        : transform.setLocalRotation(*placement.rotation);
    // Comes last, so that creation hooks already find parent, position and rotation in place.
    updateActive(placed);
    return placed;
}

void Scene::updateActive(SceneObject& object) {
    Parts changed;
    bool active = object.above->isActive && object.ownActive;
    markActive(object, active, changed);
    if (active) return activate(changed);
    for (Component& part : changed) {
        turnOff(part);
        part.stopActiveRoutines();
    }
}

void Scene::markActive(SceneObject& object, bool active, Parts& changed) {
    object.ownScene = this;
    if (object.isActive != active)
        for (auto& part : object.parts) changed.push_back(*part);
    object.isActive = active;
    // Goes on below even where nothing changed, since a tree that was moved needs its new scene in
    // every object.
    for (auto& child : object.below) markActive(*child, active && child->ownActive, changed);
}

void Scene::activate(const Parts& parts) {
    // Each part is tested just before its turn, because an earlier hook may have destroyed it or
    // made its object inactive. One skipped as inactive is collected again at the next activation.
    for (Component& part : parts)
        if (!part.isCreated && part.alive() && part.mayWork()) {
            part.isCreated = true;
            part.ownOrdinal = ++created[part.componentType];
            call(part, "onCreate", [&] { part.onCreate(); });
        }
    for (Component& part : parts) updateRunning(part);
}

void Scene::updateRunning(Component& part) {
    if (!part.alive()) return;  // its last hooks run at the end of the frame
    bool on = part.isEnabled && part.isCreated && part.mayWork();
    if (!on) return turnOff(part);
    if (part.isOn) return;
    part.isOn = true;
    part.scene().list(part);  // an earlier hook may have moved it to another scene
    call(part, "onEnable", [&] { part.onEnable(); });
}

void Scene::list(Component& part) {
    // A part switched off and on before its start is entered twice; startHooks() sorts that out by
    // isStarted.
    if (!part.isStarted) toStart.push_back(part);
    // A disabled part keeps its entry, so it is not entered again and keeps its turn.
    if (std::exchange(part.isListed, true)) return;
    if (part.type().has.frame) withFrame.push_back(&part);
    if (part.type().has.lateFrame) withLateFrame.push_back(&part);
    if (part.type().has.physicsStep) withPhysicsStep.push_back(&part);
}

void Scene::takeOver(SceneObject& object) {
    object.moveTo(home());
    for (auto& part : object.parts) {
        part->moveTo(home());
        // ownScene must still be the old scene here, so this has to run before markActive().
        // Entries become null instead of being erased, as callFrameHooks() may be walking the list
        // by index.
        for (auto* list :
             {&object.ownScene->withFrame, &object.ownScene->withLateFrame, &object.ownScene->withPhysicsStep})
            std::ranges::replace(*list, part.get(), nullptr);
        part->isListed = false;
        if (part->isOn) list(*part);
    }
    for (auto& child : object.below) takeOver(*child);
}

void Scene::turnOff(Component& part) {
    if (!part.isOn) return;
    // Cleared first, so that a hook which disables or destroys its own part does not bring a
    // second onDisable.
    part.isOn = false;
    call(part, "onDisable", [&] { part.onDisable(); });
}

void Scene::call(Component& part, const char* hook, const auto& function) {
    Home::Stay here(part.home());
    guarded([&] { return part.title() + ", " + hook; }, function);
}

void Scene::callFrameHooks(const std::vector<Component*>& list, const char* hook, void (Component::*function)(float),
                           float seconds) {
    // The count is fixed beforehand and entries are reached by index, since a hook may append to
    // the list and so move its memory. What it adds waits for the next call.
    for (size_t i = 0, count = list.size(); i < count; ++i) {
        Component* part = list[i];
        if (part && part->running() && part->isStarted)
            guarded([&] { return part->title() + ", " + hook; }, [&] { (part->*function)(seconds); });
    }
}

void Scene::startHooks() {
    // The size is read anew each time, so what an onStart enables starts in the same pass. A part
    // that is not running is dropped; list() enters it again when it is enabled.
    for (size_t i = 0; i < toStart.size(); ++i) {
        Component* part = toStart[i].get();
        if (!part || !part->running() || part->isStarted) continue;
        part->isStarted = true;
        call(*part, "onStart", [&] { part->onStart(); });
    }
    toStart.clear();
}

void Scene::physicsStepHooks() {
    callFrameHooks(withPhysicsStep, "onPhysicsStep", &Component::onPhysicsStep, Clock::frameSeconds);
}
void Scene::frameHooks() { callFrameHooks(withFrame, "onFrame", &Component::onFrame, clock.frameTime); }
void Scene::lateFrameHooks() { callFrameHooks(withLateFrame, "onLateFrame", &Component::onLateFrame, clock.frameTime); }

void Scene::vanish(SceneObject& object, Parts& parts) {
    object.Owner::vanish();
    for (auto& part : object.parts) {
        part->vanish();
        parts.push_back(*part);
    }
    for (auto& child : object.below) vanish(*child, parts);
}

void Scene::destroy(SceneObject& object) {
    auto& siblings = object.above->below;  // searched from the end, where the short-lived ones are
    auto self = std::find_if(siblings.rbegin(), siblings.rend(), [&](auto& o) { return o.get() == &object; });
    Parts parts;
    vanish(object, parts);
    dying.push_back({std::move(*self), nullptr, parts, isUnloading});
    // The base() of a reverse iterator lies one further on: for element 2 it is 3, and next()
    // brings it back to 2. The pointer there has been moved out, so erasing it destroys nothing.
    siblings.erase(std::next(self).base());
    stopRoutines(object);
}

/// Comes last, because what the locals of a routine do when they go may destroy more.
void Scene::stopRoutines(SceneObject& object) {
    object.stopRoutines();
    for (auto& part : object.parts) part->stopRoutines();
    for (auto& child : object.below) stopRoutines(*child);
}

void Scene::destroy(Component& component) {
    auto& parts = component.owner->parts;
    auto self = std::ranges::find(parts, &component, &std::unique_ptr<Component>::get);
    component.vanish();
    dying.push_back({nullptr, std::move(*self), {component}, isUnloading});
    parts.erase(self);
    component.stopRoutines();
}

void Scene::appear(SceneObject& object, bool visible) {
    object.Owner::appear(visible);
    for (auto& part : object.parts) part->appear(visible);
    for (auto& child : object.below) appear(*child, visible);
}

void Scene::destructionHooks() {
    while (!dying.empty()) {  // a hook may destroy more
        // Takes the whole batch out, so that what a hook destroys goes into a fresh list and has
        // its turn in the next round.
        std::vector<Dying> now = std::exchange(dying, {});
        for (Dying& d : now) {
            auto show = [&](bool visible) { d.object ? appear(*d.object, visible) : d.component->appear(visible); };
            isUnloading = d.unloading;
            show(true);
            for (Component& part : d.parts) turnOff(part);
            // A part that was never created, because its object was never active, gets no
            // onDestroy either.
            for (Component& part : d.parts)
                if (part.isCreated) call(part, "onDestroy", [&] { part.onDestroy(); });
            show(false);
        }
        isUnloading = false;
        std::ranges::move(now, std::back_inserter(dead));
    }
}

void Scene::freeMemory() {
    if (dead.empty()) return;
    // Must come before the clear, since alive() is asked of components that dead still owns.
    for (auto* list : {&withFrame, &withLateFrame, &withPhysicsStep})
        std::erase_if(*list, [](Component* part) { return !part || !part->alive(); });
    dead.clear();
}
