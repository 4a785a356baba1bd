/*
 * Gives the player a scan on the mission button that shows where the wrecks lie and which kind
 * each one is. The mission script fills in the wrecks and sets isOffered; onFrame then rebuilds
 * the button from the cooldown, and a press leads through start to the scan routine. What the scan
 * switches on is tied to a scope object inside that routine, so ending the routine early cleans up
 * just as its normal end does.
 */
#include "missions/generated/fetch_scan.h"

#include "battle_ui/controls/ability_ui_controller.h"
#include "battle_ui/marks/objective_pointer_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_stage.h"
#include "combat/cutscene.h"
#include "engine/engine.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<FetchScan> registered;

/// Units within which a wreck lights up.
static constexpr float markedWithin = 150;
/// How large the arrows are that lead to the wrecks: to the one that is wanted, and to traps.
static constexpr float wantedArrow = 5, trapArrow = 3;
/// Seconds: from the press to the first flicker of the arrows, and from the last one to the end.
static constexpr double firstFlicker = 0.1, lastFlicker = 0.5;
/// How far the wave that spreads around the ship reaches by itself, and how far it should, in units.
static constexpr float pingReach = 2, pingRadius = 90;

void FetchScan::fields(Fields& f) {
    f("scanAbilityCooldown", scanAbilityCooldown);
    f("scanActiveDuration", scanActiveDuration);
    f("worldMarker", worldMarker);
}

void FetchScan::onStart() {
    if (auto* modules = AbilityUIController::instance())
        modules->onMissionBtnPressed.subscribe(*this, &FetchScan::start);
}

// Stopping the routine takes down its markers and arrows. The button has to be cleared here, since
// onFrame is what would otherwise do it.
void FetchScan::onDisable() {
    scanning.stop();
    if (auto* modules = AbilityUIController::instance()) modules->missionButton.reset();
}

void FetchScan::onFrame(float) {
    auto* modules = AbilityUIController::instance();
    if (!modules) return;
    // Cleared first, so that the button vanishes in the same frame in which the offer ends.
    modules->missionButton.reset();
    if (!isOffered || BattleStage::isOver()) return;
    const float left = float(nextScan.left(clock()));
    const bool isReady = left == 0;
    // The cooldown is given as a share: 5 seconds left of 20 make 0.25. It counts from the press,
    // so the button reads as scanning first and as recharging for the rest.
    modules->missionButton = {.isEmpty = false,
                              .id = isReady        ? "btn_scan"
                                    : isScanning() ? "btn_scanning"
                                                   : "btn_recharging",
                              .icon = "subsystem_sensors",
                              .colour = "Active",
                              .cooldown = left / scanAbilityCooldown,
                              .seconds = left,
                              .canPress = isReady,
                              .isReady = isReady,
                              .isActive = isScanning()};
}

void FetchScan::start() {
    // The cooldown is asked last, because asking it also starts it. A press during a cutscene, or
    // without an offer, therefore costs nothing.
    if (!isOffered || Cutscene::isActive() || !nextScan.every(scanAbilityCooldown, clock())) return;
    // The hint to scan has done its work, and would lie on an arrow.
    if (auto* alerts = AlertUIController::instance()) alerts->dismissQuickAlert();
    scanning = scan();
}

std::vector<ShipController*> FetchScan::wholeWrecks() const {
    std::vector<ShipController*> whole;
    for (const Handle<ShipController>& wreck : wrecks)
        if (wreck && !wreck->isDeadOrDestroyed()) whole.push_back(wreck.get());
    return whole;
}

// Called from the destructor of Lights, which has no scan at hand, so it must do without members
// of an instance.
void FetchScan::pointAway() {
    auto* arrows = ObjectivePointerController::instance();
    if (!arrows) return;
    arrows->alwaysShowWorldIndicators = false;
    arrows->objectiveLocations.reset();
}

// The places are taken once, at the press. A wreck that is opened during the scan keeps its arrow
// until the end, and is left out of the next scan.
void FetchScan::pointAtWrecks() {
    auto* arrows = ObjectivePointerController::instance();
    if (!arrows) return;
    arrows->alwaysShowWorldIndicators = true;
    // Sets an empty list, which is not the same as none: reset in pointAway hands the arrows back.
    arrows->objectiveLocations.emplace();
    for (ShipController* wreck : wholeWrecks()) {
        const Vector3 place = wreck->transform().position();
        if (wanted == wreck) arrows->objectiveLocations->push_back({place, wantedArrow});
        else if (trap == wreck) arrows->objectiveLocations->push_back({place, trapArrow, PointerKind::Enemy});
        else arrows->objectiveLocations->push_back({place, 1, PointerKind::Secondary});
    }
}

Routine FetchScan::scan() {
    /// What lights up goes out with the scan, however that ends.
    struct Lights : Scope {
        std::vector<Handle<SceneObject>> markers;
        ~Lights() override {
            for (Handle<SceneObject> marker : markers)
                if (marker) marker->destroy();
            pointAway();
        }
    } lights;
    // Without a flagship nothing lights up, though the press has already started the cooldown.
    const ShipController* flagship = ShipInstanceManager::flagship();
    if (!flagship) co_return;
    // Wide view and loop both belong to lights, so they need no call of their own to end.
    if (auto* camera = BattleCameraService::instance()) camera->wideView.hold(lights);
    engine().sound.play("Sound/scan_loop", {.volume = 0.5f, .loop = true, .owner = lights});
    // The wave reaches 2 units by itself, so a scale of 45 brings it to 90.
    engine().effects.play("radar_ping", {.on = flagship->object(), .scale = pingRadius / pingReach});
    // Only wrecks nearer than 150 units get a marker, while the arrows lead to all that are whole.
    // The marker is placed in world space, so its parent's position does not shift it.
    for (ShipController* wreck : wholeWrecks())
        if (distance(wreck->transform().position(), flagship->transform().position()) < markedWithin)
            lights.markers.push_back(scene().instantiate(
                worldMarker, {.position = wreck->transform().position(), .parent = &object(), .space = Space::World}));
    pointAtWrecks();
    auto flicker = [] {
        if (auto* arrows = ObjectivePointerController::instance()) arrows->flickerAllIndicators();
    };
    co_await seconds(firstFlicker);
    engine().sound.play("Sound/scan_found", {.channel = SoundChannel::Interface});
    flicker();
    // The three waits add up to scanActiveDuration: of 6 seconds, the flickers come at 0.1 and
    // 5.5. A duration below 0.6 would make this wait negative.
    co_await seconds(scanActiveDuration - firstFlicker - lastFlicker);
    flicker();
    co_await seconds(lastFlicker);
}
