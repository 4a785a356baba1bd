/*
 * Speeds up the player's units that have been on a long way for some time, and slows them down
 * again when the calm or the way ends. Each frame first checks the units in cruising and then
 * looks for new ones among those of PlayerCommand. A unit stays in that list exactly as long as it
 * holds the bonus from here.
 */
#include "battle/cruise_service.h"

#include "battle/battle_intensity_service.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_chatter_service.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "combat/player_unit.h"
#include "foundation/cameras/virtual_camera_extensions.h"

static const RegisterComponent<CruiseService> registered;

void CruiseService::fields(Fields& f) {
    f("ignoreIntensity", ignoreIntensity);
    f("autoCruiseTimeMin", autoCruiseTimeMin);
    f("cruiseSpeedBonus", cruiseSpeedBonus);
}

bool CruiseService::canCruise() const {
    const auto* fight = BattleIntensityService::instance();
    // Without an intensity service the battle counts as calm.
    const bool isCalm = ignoreIntensity || !fight || fight->intensity() == BattleIntensity::Low;
    return enabled() && isCalm && !Cutscene::isActive();
}

bool CruiseService::isCruising(const PlayerUnit& unit) const {
    return std::ranges::count(cruising, Handle<PlayerUnit>(unit)) > 0;
}

float CruiseService::progress(const PlayerUnit& unit) const {
    if (isCruising(unit)) return 1;
    // With the default 3.5 seconds, 1.75 on the way give 0.5.
    return canCruise() ? std::clamp(unit.timeOnLongWay() / autoCruiseTimeMin, 0.f, 1.f) : 0;
}

void CruiseService::onFrame(float) {
    const auto goesOn = [this](const PlayerUnit& unit) {
        return canCruise() && unit.timeOnLongWay() > autoCruiseTimeMin;
    };
    std::erase_if(cruising, [&](const Handle<PlayerUnit>& unit) {
        // Units that are gone leave the list first, because goesOn needs a living one.
        if (!unit) return true;
        const bool ends = !goesOn(*unit);
        // Sent again every frame, so a changed cruiseSpeedBonus also reaches units that already
        // cruise.
        unit->cruise(ends ? 0 : cruiseSpeedBonus);
        return ends;
    });
    for (PlayerUnit* unit : PlayerCommand::current().units())
        if (goesOn(*unit) && !isCruising(*unit)) begin(*unit);
}

void CruiseService::begin(PlayerUnit& unit) {
    cruising.push_back(unit);
    unit.cruise(cruiseSpeedBonus);
    // Every unit gets the speed, but only a flagship that is selected brings the voice and the
    // shaking camera.
    if (!unit.isFlagship() || PlayerCommand::current().selectedUnit() != &unit) return;
    BattleChatterService::playShip(ChatterInfo::Situation::CruiseModeReady);
    auto* cameras = BattleCameraService::instance();
    if (cameras && cameras->gameplayVCam) VirtualCameraExtensions::shakeTo(*cameras->gameplayVCam, 0.025f, 50, 1, true);
}

void CruiseService::onDisable() {
    for (const Handle<PlayerUnit>& unit : std::exchange(cruising, {}))
        if (unit) unit->cruise(0);
}
