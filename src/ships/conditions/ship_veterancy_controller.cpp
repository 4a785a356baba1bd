/*
 * Counts the damage that a ship deals and turns it into levels, which are kept in the ship's
 * record. Both setup and setVeterancy end in apply, which brings the buffs and stripes in line
 * with a level; setup does so without a celebration or an event.
 */
#include "ships/conditions/ship_veterancy_controller.h"

#include "combat/battle_news.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/engine.h"
#include "ships/conditions/status_effect_mark_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_extensions.h"

static const RegisterComponent<ShipVeterancyController> registered;

static constexpr float statBuff = 0.075f;           // for each level
static constexpr float promoteDmgThreshold = 0.5f;  // of its own hit points
static constexpr float stripeSpacing = 0.7f, signSeconds = 1.5f;
static const Vector3 gold{1.6f, 1, 0.2f};

void ShipVeterancyController::setup() {
    dealt = 0;
    // Destroying the old buffs takes back what they lent, before apply makes new ones.
    buffs.clear();
    apply(ship().ship.display.veterancy);
}

void ShipVeterancyController::trackDmgDealt(Number unit, float damage) {
    // A number can belong to an owner that is no scene object, hence the cast.
    auto* object = dynamic_cast<SceneObject*>(Owner::find(unit));
    auto* self = object ? object->getInChildren<ShipVeterancyController>() : nullptr;
    if (!self || self->ship().isDeadOrDestroyed()) return;
    self->dealt += damage;
    Veterancy level = self->ship().ship.display.veterancy;
    // A ship of 1000 hit points rises at 500 damage. What goes beyond that is dropped, so one blow
    // brings one level at most.
    if (level == Veterancy::Ace || self->dealt < self->ship().ship.getMaxHp() * promoteDmgThreshold) return;
    self->dealt = 0;
    self->setVeterancy(Veterancy(int(level) + 1));
}

void ShipVeterancyController::setVeterancy(Veterancy level) {
    if (ship().isPlayerPrimaryUnit || level == ship().ship.display.veterancy) return;
    // The record changes first, because celebrate draws the symbol from it.
    bool rises = std::exchange(ship().ship.display.veterancy, level) < level;
    apply(level);
    if (rises && running()) celebrate();
    onVeterancyChanged.raise(level);
}

void ShipVeterancyController::apply(Veterancy level) {
    using enum BuffType;
    if (ship().isPlayerPrimaryUnit) return;
    if (buffs.empty())
        for (BuffType type : {ForwardSpeed, TurretAccuracy, TurretDamage, ApMax, ApRegen, WeaponDamage, Evasion})
            buffs.emplace_back(ship().buffController(), type);
    // set replaces the earlier amount, so levels don't pile up: level 2 gives 0.15, not 0.075 more
    // than before.
    for (StatBuff& buff : buffs) buff.set(statBuff * float(level));

    SceneObject& unit = ship().object();
    // The old stripes go before the new ones are hung, or this search would find those as well.
    for (auto* mark : StatusEffectMarkController::getExistingMarks(unit, MarkKind::Veteran)) mark->object().destroy();
    for (int i = 1; i <= int(level); ++i)
        StatusEffectMarkController::spawn("veteran_mark", unit, unit).require<RingRenderer>().radius =
            ship().radius() + stripeSpacing * float(i);
}

void ShipVeterancyController::celebrate() {
    engine().effects.play("module_start", {.on = ship().object(), .extent = ship().extent(), .tint = gold});
    BattleNews::current().onSign.raise(ship().transform().position(), ShipExtensions::getVeterancySymbol(ship().ship),
                                       signSeconds);
}
