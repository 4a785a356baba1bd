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
static constexpr float litOpacity = 0.5f, fadePerSecond = 0.6f;

ShipController& ArmorController::ship() const { return *object().getInParents<ShipController>(Which::All); }

float ArmorController::resistance() const {
    return std::clamp(ship().ship.getArmorDmgResist() * ship().buff(BuffType::ArmorDmgResist), 0.f, 1.f);
}

void ArmorController::onStart() {
    refill();
    ShipBuffController* store = ship().buffController();
    lighter = {StatBuff(store, BuffType::ForwardSpeed), StatBuff(store, BuffType::RotateSpeed)};
    if (store)
        store->changed.subscribe(*this, [this](BuffType type) {
            if (type == BuffType::ArmorHpMax || type == BuffType::ArmorDmgResist) refill();
        });
}

void ArmorController::refill() {
    const Ship& record = ship().ship;
    float share = ship().buff(BuffType::ArmorHpMax);
    const std::array most{record.getArmorMaxHpForward(), record.getArmorMaxHpBack(), record.getArmorMaxHpLeft(),
                          record.getArmorMaxHpRight()};
    for (size_t i = 0; i < sectors.size(); ++i) {
        sectors[i] = {ArmorSide(i), most[i] * share, most[i] * share};
        onArmorHpUpdated.raise(sectors[i]);
    }
}

Vector3 ArmorController::placeOf(const ArmorSector& sector) const {
    static constexpr std::array sides{forward, -forward, -rightward, rightward};
    auto* model = ship().get<ModelRenderer>();
    return ship().transform().toWorld(sides[size_t(sector.side)] * (model ? model->shape().bounds.size() / 2.f : Vector3(1)));
}

/// Of equally near ones the first; broken ones count, too.
ArmorSector* ArmorController::getClosestArmorSector(Vector3 point) {
    return &*std::ranges::min_element(sectors, {}, [&](const ArmorSector& sector) { return distance(placeOf(sector), point); });
}

bool ArmorController::applyDamage(ArmorSector& sector, float damage, bool showIndicator, bool spawnBreakEffect) {
    if (sector.isBroken()) return false;
    sector.currentHitPoints = std::max(0.f, sector.currentHitPoints - damage);
    if (showIndicator) sector.indicatorOpacity = litOpacity;
    if (sector.isBroken()) {
        if (spawnBreakEffect)
            engine().effects.play(breakEffect,
                                  {.position = placeOf(sector), .rotation = looking(placeOf(sector) - ship().transform().position())});
        flicker(sector.side);
        int broken = int(std::ranges::count_if(sectors, &ArmorSector::isBroken));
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
        sector.indicatorOpacity = i % 2 ? litOpacity : 0;
        co_await seconds(0.025);
    }
    sector.indicatorOpacity = 0;
}

void ArmorController::onFrame(float seconds) {
    auto rings = object().allInChildren<RingRenderer>();
    for (size_t i = 0; i < sectors.size(); ++i) {
        sectors[i].indicatorOpacity = std::max(0.f, sectors[i].indicatorOpacity - fadePerSecond * seconds);
        if (i < rings.size()) rings[i]->colour.a = sectors[i].indicatorOpacity;
    }
}
