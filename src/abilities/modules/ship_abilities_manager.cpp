/*
 * Keeps the module objects below a unit in step with its record and the veterancy of its crew.
 * wanted() makes the list, and fitOut() compares it by name with what hangs in `container`: it
 * keeps what matches, spawns what is missing and destroys the rest. It runs at the start, at each
 * setup and whenever the veterancy changes; calls before onStart() are passed over, and onStart()
 * makes up for them.
 */
#include "abilities/modules/ship_abilities_manager.h"

#include <algorithm>

#include "abilities/modules/ability_controller.h"
#include "engine/engine.h"
#include "foundation/templates/runtime_prefab_service.h"
#include "ships/conditions/ship_veterancy_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ShipAbilitiesManager> registered;

/// Marks the modules that a crew of veterans has brought.
static const std::string ofVeterans = "[V]";

void ShipAbilitiesManager::onCreate() {
    auto& unit = require<ShipController>();
    unit.onSetup.subscribe(*this, &ShipAbilitiesManager::fitOut);
    if (auto* crew = unit.veterancyController())
        crew->onVeterancyChanged.subscribe(*this, [this](Veterancy) { fitOut(); });
}

void ShipAbilitiesManager::onStart() {
    hasStarted = true;
    fitOut();
}

std::vector<AbilityController*> ShipAbilitiesManager::modules() const {
    return container ? container->allInChildren<AbilityController>(Which::All) : std::vector<AbilityController*>();
}

std::vector<Ability> ShipAbilitiesManager::wanted() const {
    const auto& unit = require<ShipController>();
    std::vector<Ability> list;
    auto add = [&](const std::string& name) {
        // A name without a record is left out, so the list can be shorter than the loadout.
        if (const Ability* kind = RuntimePrefabService::abilityFor(name)) list.push_back(*kind);
    };
    for (const AbilityInventoryItem& slot : unit.ship.abilityLoadout) add(slot.prefabName);
    if (unit.isPlayerPrimaryUnit || !unit.veterancyController()) return list;

    // Everything from here on comes from the crew, and only that is marked and made free below.
    // The steps add up: an Ace brings both modules.
    const size_t ownCount = list.size();
    if (unit.ship.display.veterancy >= Veterancy::Seasoned) add("ability_armor");
    if (unit.ship.display.veterancy >= Veterancy::Ace) add("ability_turret_burst");
    for (size_t i = ownCount; i < list.size(); ++i) {
        list[i].itemId = ofVeterans;
        list[i].apCost = 0;
        list[i].minShipLevel = 0;
    }
    return list;
}

AbilityController* ShipAbilitiesManager::spawnAbility(const Ability& ability, SceneObject& container, bool isAutoUse) {
    const SceneObject* original = container.scene().engine.templates.find(ability.prefabName);
    if (!original) return nullptr;
    // Made inactive, so that its record and `isAutoUse` are set before it begins to work.
    SceneObject& made = container.scene().instantiate(*original, {.parent = &container, .active = false});
    auto& module = made.require<AbilityController>();
    module.ability = ability;
    module.isAutoUse = isAutoUse;
    return &module;
}

/// A ship on show gets no modules: it has nothing that they could work on.
void ShipAbilitiesManager::fitOut() {
    const auto& unit = require<ShipController>();
    if (!hasStarted || !unit.buffController()) return;
    if (!container) container = scene().create("modules", {.parent = &object()});
    std::vector<SceneObject*> before = container->children();
    for (const Ability& ability : wanted()) {
        // The mark keeps the crew's "[V]ability_armor" apart from an "ability_armor" in the ship's
        // own slots.
        const std::string name = (ability.itemId == ofVeterans ? ofVeterans : "") + ability.prefabName;
        auto known = std::ranges::find(before, name, &SceneObject::name);
        SceneObject* module = nullptr;
        if (known != before.end()) {
            module = *known;
            // Moves it to the end. As new ones are added there too, the children finish in the
            // order of the list.
            module->setSiblingIndex(-1);
            // Taken off, so that a second slot with the same module finds another object or gets a
            // new one. What is left at the end is no longer wanted.
            before.erase(known);
        } else if (auto* made = spawnAbility(ability, *container, !unit.isPlayerPrimaryUnit)) {
            module = &made->object();
            module->name = name;
        }
        // Asked again for those already aboard too, as the ship may have changed since.
        if (module) module->setActive(ability.isAvailable(unit.ship));
    }
    for (SceneObject* gone : before) gone->destroy();
}
