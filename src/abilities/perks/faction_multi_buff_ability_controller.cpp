#include "abilities/modules/ability_controller.h"
#include "abilities/perks/counted_buffs.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/time/clock.h"
#include "ships/marks.h"
#include "ships/ship_controller.h"
#include "ships/side_colours.h"
#include "weapons/in_area.h"

NAMED_ENUM(AuraMode, Both, BuffOnly, DebuffOnly);

/// Ships near this one fight better on its own side, and worse on every other, where their rooms suffer as well. Both
/// grow with each mark that it hangs on them.
class FactionMultiBuffAbilityController : public AbilityController {
public:
    AuraMode mode = AuraMode::Both;
    /// In units, and in seconds.
    float radius = 0, updateInterval = 2.5f, markDuration = 0;
    int maxMarks = 3;
    /// The part of its hit points that a room loses each second; it grows with the square of the marks.
    float subsystemDmgPerMark = 0;
    /// What each mark does to ships of the own side, and to others.
    OrderedMap<BuffType, float> buffValues, debuffValues;
    /// Shows how far it reaches, in the colour of its side, while it works.
    Handle<RingRenderer> edge;

    void fields(Fields& f) override {
        AbilityController::fields(f);
        f("mode", mode);
        f("radius", radius);
        f("updateInterval", updateInterval);
        f("markDuration", markDuration);
        f("maxMarks", maxMarks);
        f("subsystemDmgPerMark", subsystemDmgPerMark);
        f("buffValues", buffValues);
        f("debuffValues", debuffValues);
        f("edge", edge);
    }
    void onStart() override {
        AbilityController::onStart();
        ship().onFactionChanged.subscribe(*this, [this](Faction) { showEdge(); });
        showEdge();
    }
    void onFrame(float) override {
        const bool isResting = ship().abilitiesOff.held();
        if (edge) edge->setEnabled(!isResting);
        if (isResting || !nextUpdate.every(updateInterval, clock())) return;
        for (ShipController* unit : InArea(ship().transform().position(), radius).units) {
            const bool isOwnSide = unit->faction() == ship().faction();
            if (unit->unitType == UnitType::Ship && mode != (isOwnSide ? AuraMode::DebuffOnly : AuraMode::BuffOnly))
                mark(*unit, isOwnSide);
        }
    }
    void onDisable() override {
        AbilityController::onDisable();
        buffs.clear();
        debuffs.clear();
    }

private:
    void showEdge() {
        if (!edge) return;
        edge->radius = radius;
        edge->colour = Vector4(Vector3(SideColours::sign(ship())), edge->colour.a);
    }

    Marks marks(bool isOwnSide) const {
        return {.markTemplate = isOwnSide ? "faction_buff_mark" : "faction_debuff_mark",
                .kind = isOwnSide ? MarkKind::FactionBuff : MarkKind::FactionDebuff,
                .duration = markDuration,
                .most = maxMarks,
                .renewsAll = true};
    }

    void mark(ShipController& unit, bool isOwnSide) {
        auto* mark = marks(isOwnSide).placeOn(unit, ship().object());
        if (!mark) return;
        mark->applyOnce = false;
        mark->onApplyEffect.subscribe(*this, [this, isOwnSide](ShipController& marked) { work(marked, isOwnSide); });
        mark->onRemoveEffect.subscribe(*this, [this, isOwnSide](ShipController& marked) { count(marked, isOwnSide); });
    }

    void work(ShipController& unit, bool isOwnSide) {
        count(unit, isOwnSide);
        if (isOwnSide) return;
        OrderedMap<SubsystemType, float> damage;
        for (auto [room, hitPoints] : unit.ship.subsystemsMaxHp())
            damage[room] = subsystemDmgPerMark * float(marks(isOwnSide).countOn(unit) * hitPoints);
        unit.onSubsystemDamageReceived(damage, ship().isPlayerOwned());
    }

    void count(ShipController& unit, bool isOwnSide) {
        (isOwnSide ? buffs : debuffs)
            .set(unit, isOwnSide ? buffValues : debuffValues, float(marks(isOwnSide).countOn(unit)));
    }

    CountedBuffs buffs, debuffs;
    GameTimer nextUpdate;
};
static const RegisterComponent<FactionMultiBuffAbilityController> registered;
