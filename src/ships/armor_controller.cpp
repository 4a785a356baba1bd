/*
 * Keeps the armour of a ship's four sides, wears a side down when it is hit and shows this on a
 * ring around the ship. ArmorSide numbers the sides, and sectors, rings and the tables of
 * headings, directions and hit points follow its order, so they can only change together.
 * applyDamage can light a side's ring; onFrame then fades it and colours it by the hit points
 * left.
 */
#include "ships/armor_controller.h"

#include <algorithm>

#include "battle/battle_chatter_service.h"
#include "engine/drawing/model_renderer.h"
#include "engine/drawing/ring_renderer.h"
#include "engine/engine.h"
#include "engine/models/model.h"
#include "ships/ship_controller.h"

static const RegisterComponent<ArmorController> registered;

/// What a ship of the player's gains in speed and turning for each broken side.
static constexpr float buffPerBrokenArmor = 0.075f;
static const Vector4 brokenColour{1, 0.35f, 0.38f, 1}, wholeColour{0.45f, 0.82f, 0.96f, 1};
static constexpr float litOpacity = 0.5f, fadePerSecond = 0.6f;

ShipController& ArmorController::ship() const { return *object().getInParents<ShipController>(Which::All); }

float ArmorController::resistance() const {
    // The buff multiplies: 0.4 with a buff of 1.5 gives 0.6, while 0.8 would give 1.2 and is held
    // at 1.
    return std::clamp(ship().ship.getArmorDmgResist() * ship().buff(BuffType::ArmorDmgResist), 0.f, 1.f);
}

void ArmorController::onStart() {
    makeRings();
    refill();
    ShipBuffController* store = ship().buffController();
    lighter = {StatBuff(store, BuffType::ForwardSpeed), StatBuff(store, BuffType::RotateSpeed)};
    if (store)
        store->changed.subscribe(*this, [this](BuffType type) {
            if (type == BuffType::ArmorHpMax || type == BuffType::ArmorDmgResist) refill();
        });
}

/// Four arcs around the ship, thicker where it has more armour.
void ArmorController::makeRings() {
    static constexpr std::array headings{0.f, 180.f, -90.f, 90.f};
    auto* model = ship().get<ModelRenderer>();
    // Half the diagonal of the ship's footprint and a tenth more: 6 by 8 has a diagonal of 10, so
    // the radius is 5.5. All four rings share it, and one width.
    float radius = model ? length(Vector2(model->shape().bounds.size().x, model->shape().bounds.size().z)) / 2 * 1.1f : 5;
    for (size_t i = 0; i < sectors.size(); ++i) {
        auto& ring = scene().create("armour", {.rotation = fromAngles({0, headings[i], 0}), .parent = &object()}).add<RingRenderer>();
        ring.radius = radius, ring.width = radius * 0.06f, ring.arc = 80;
        rings[i] = ring;
    }
}

void ArmorController::refill() {
    const Ship& record = ship().ship;
    float share = ship().buff(BuffType::ArmorHpMax);
    const std::array most{record.getArmorMaxHpForward(), record.getArmorMaxHpBack(), record.getArmorMaxHpLeft(),
                          record.getArmorMaxHpRight()};
    for (size_t i = 0; i < sectors.size(); ++i) {
        // indicatorOpacity is not given and so falls back to 0, which puts out a ring that was
        // lit.
        sectors[i] = {ArmorSide(i), most[i] * share, most[i] * share};
        onArmorHpUpdated.raise(sectors[i]);
    }
}

Vector3 ArmorController::placeOf(const ArmorSector& sector) const {
    static constexpr std::array sides{forward, -forward, -rightward, rightward};
    auto* model = ship().get<ModelRenderer>();
    // The product is taken component by component, so only the axis of that side is left: on a
    // model 6 wide the right side lies 3 from the ship's origin.
    return ship().transform().toWorld(sides[size_t(sector.side)] * (model ? model->shape().bounds.size() / 2.f : Vector3(1)));
}

/// Of equally near ones the first; broken ones count, too.
ArmorSector* ArmorController::getClosestArmorSector(Vector3 point) {
    // This is never null, as there are four sectors whatever their hit points.
    return &*std::ranges::min_element(sectors, {}, [&](const ArmorSector& sector) { return distance(placeOf(sector), point); });
}

bool ArmorController::applyDamage(ArmorSector& sector, float damage, bool showIndicator, bool spawnBreakEffect) {
    // A side that is already broken gives false, so true comes only with the hit that breaks it.
    if (sector.isBroken()) return false;
    sector.currentHitPoints = std::max(0.f, sector.currentHitPoints - damage);
    if (showIndicator) sector.indicatorOpacity = litOpacity;
    if (sector.isBroken()) {
        if (spawnBreakEffect)
            engine().effects.play(breakEffect,
                                  {.position = placeOf(sector), .rotation = looking(placeOf(sector) - ship().transform().position())});
        flicker(sector.side);
        int broken = int(std::ranges::count_if(sectors, &ArmorSector::isBroken));
        // brokenPaid keeps the highest count so far, even when refill restores the armour. Two
        // broken sides give 0.15; if one breaks again after a refill, the gain stays at 0.15 until
        // three are broken at once.
        if (ship().isPlayerOwned() && broken > brokenPaid) {
            brokenPaid = broken;
            for (StatBuff& buff : lighter) buff.set(buffPerBrokenArmor * float(brokenPaid));
        }
        if (ship().isPlayerPrimaryUnit)
            BattleChatterService::play({ChatterInfo::Speaker::PlayerShip, ChatterInfo::Situation::OwnArmorDestroyed}, 1, 5);
    }
    onArmorHpUpdated.raise(sector);
    return sector.isBroken();
}

Routine ArmorController::flicker(ArmorSide side) {
    ArmorSector& sector = sectors[size_t(side)];
    for (int i = 0; i < 20; ++i) {
        // Twenty steps of 0.025 seconds make half a second, dark and lit in turn.
        sector.indicatorOpacity = i % 2 ? litOpacity : 0;
        co_await seconds(0.025);
    }
    sector.indicatorOpacity = 0;
}

void ArmorController::onFrame(float seconds) {
    for (size_t i = 0; i < sectors.size(); ++i) {
        ArmorSector& sector = sectors[i];
        // From 0.5 the glow is gone after about 0.83 seconds.
        sector.indicatorOpacity = std::max(0.f, sector.indicatorOpacity - fadePerSecond * seconds);
        if (!rings[i]) continue;
        float whole = sector.maxHitPoints > 0 ? sector.currentHitPoints / sector.maxHitPoints : 0;
        rings[i]->setEnabled(sector.indicatorOpacity > 0);
        rings[i]->colour = glm::mix(brokenColour, wholeColour, whole);
        // Both colours have an opacity of 1, and so has their mixture; the real one has to be set
        // after it.
        rings[i]->colour.a = sector.indicatorOpacity;
    }
}
