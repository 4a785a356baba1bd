/*
 * Turns a unit's veterancy into stat buffs and raises it in battle. Damage dealt adds up until it
 * reaches half of the unit's own maximum hit points; then the level in the record rises by one,
 * the buffs are set anew and listeners are told. The player's primary unit gets neither buffs nor
 * new levels from here.
 */
#include "ships/ship_veterancy_controller.h"

#include "ships/ship_controller.h"

static const RegisterComponent<ShipVeterancyController> registered;

static constexpr float statBuff = 0.075f;           // for each level
static constexpr float promoteDmgThreshold = 0.5f;  // of its own hit points

ShipController& ShipVeterancyController::ship() const { return *object().getInParents<ShipController>(Which::All); }

void ShipVeterancyController::setup() {
    dealt = 0;
    buffs.clear();
    apply(ship().ship.display.veterancy);
}

void ShipVeterancyController::trackDmgDealt(Number unit, float damage) {
    auto* object = dynamic_cast<SceneObject*>(Owner::find(unit));
    auto* self = object ? object->getInChildren<ShipVeterancyController>() : nullptr;
    if (!self) return;
    self->dealt += damage;
    Veterancy level = self->ship().ship.display.veterancy;
    if (level == Veterancy::Ace || self->dealt < self->ship().ship.getMaxHp() * promoteDmgThreshold) return;
    // What goes beyond the threshold is lost: with 100 hit points, a single hit of 120 brings one
    // level, not two.
    self->dealt = 0;
    self->setVeterancy(Veterancy(int(level) + 1));
}

void ShipVeterancyController::setVeterancy(Veterancy level) {
    if (ship().isPlayerPrimaryUnit || level == ship().ship.display.veterancy) return;
    ship().ship.display.veterancy = level;
    apply(level);
    onVeterancyChanged.raise(level);
}

void ShipVeterancyController::apply(Veterancy level) {
    using enum BuffType;
    if (ship().isPlayerPrimaryUnit) return;
    if (buffs.empty())
        for (BuffType type : {ForwardSpeed, TurretAccuracy, TurretDamage, ApMax, ApRegen, WeaponDamage, Evasion})
            buffs.emplace_back(ship().buffController(), type);
    // The buffs are made once and then overwritten, so levels replace each other instead of adding
    // up: a level of value 2 sets 0.15.
    for (StatBuff& buff : buffs) buff.set(statBuff * float(level));
}
