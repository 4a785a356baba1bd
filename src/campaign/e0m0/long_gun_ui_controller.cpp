/*
 * Runs the aiming of the Long Gun as one coroutine, `aim()`, which fills the model from the
 * children of `places`, reveals the marks, takes shots until no round is left, and then plays the
 * confirmation. `showReach()` runs beside the shooting loop and shares `aimedAt` with `fireAt()`,
 * which does the counting. The model is the only result: `currentLockCount` stays set after
 * `aim()` ends, and the mission reads it then to shorten its countdown.
 */
#include "campaign/e0m0/long_gun_ui_controller.h"

#include "battle_ui/overlays/pause_menu_ui_controller.h"
#include "battle_ui/photo/free_camera_controller.h"
#include "combat/battle_view.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "engine/drawing/ring_renderer.h"
#include "foundation/effects/prop.h"

static const RegisterComponent<LongGunUIController> registered;

void LongGunModel::fields(Fields& f) {
    f("marks", marks);
    f("misses", misses);
    f("rounds", rounds);
    f("currentAmmo", currentAmmo);
    f("currentLockCount", currentLockCount);
    f("isConfirmed", isConfirmed);
    f("isSigned", isSigned);
}

void LongGunUIController::fields(Fields& f) {
    UIController::fields(f);
    f("ammoMax", ammoMax);
    f("lockRadius", lockRadius);
    f("places", places);
}

/// While the chart is shown there is nothing to see but marks.
struct Chart : Scope {
    // Every hold is tied to this object, so orders, displays and layers stay off just as long as
    // the chart lives in `aim()`.
    explicit Chart(Drawing& drawing) {
        BattleView::current().displaysOff.hold(*this);
        PlayerCommand::current().ordersOff.hold(*this);
        if (auto* pause = PauseMenuUIController::instance()) pause->setCanPause(*this, false);
        if (auto* photos = FreeCameraController::instance()) photos->forbidden.hold(*this);
        for (const char* layer : {"Default", "Obstacle", "EnemyShip", "FriendlyShip", "WorldUI"})
            drawing.hiddenLayers[size_t(layerNumber(layer))].hold(*this);
        drawing.looks["ice_chart"].hold(*this, 1);
    }
};

Routine LongGunUIController::aim() {
    constexpr float room = 25, straightDown = 90;
    const Chart chart(engine().drawing);
    std::vector<BattleCameraService::CutsceneTarget> targets;
    model = {};
    for (SceneObject* place : places->children()) {
        // The name alone decides: a child whose name does not start with lower-case "enemy" gets a
        // mark too, but can never be locked.
        model.marks.push_back({.place = *place, .isEnemy = place->name.starts_with("enemy")});
        targets.push_back({*place, room});
    }
    Hold cut(engine().cameras.blendSeconds, 0);
    Shot fromAbove(targets, {.isStiff = true});
    BattleCameraService::instance()->setCutsceneVCamRotation(fromAngles({straightDown, 0, 0}));
    setEnabled(true);
    playSound("Sound/ui_map_open");
    engine().sound.play("Sound/long_gun_sight_loop", {.loop = true, .owner = chart, .fadeOut = 0.5f});
    co_await reveal();

    Routine showing = showReach();
    model.currentAmmo = ammoMax;
    model.rounds.assign(size_t(ammoMax), {});
    // A cancelled aim costs no round: the loop waits a frame and asks again with a new `Aim`.
    while (model.currentAmmo > 0) {
        Aim hand(PointerType::Attack);
        if (co_await firstOf(hand.onPicked, hand.onCancelled) == 0) fireAt(hand.point);
        else co_await nextFrame();
    }
    showing.stop();
    co_await confirm();
    setEnabled(false);
    BattleCameraService::instance()->resetCutsceneVCam();
}

Routine LongGunUIController::reveal() {
    constexpr double pause = 0.5, interval = 0.05;
    co_await seconds(pause);
    for (size_t i = 0; i < model.marks.size(); ++i) {
        model.marks[i].isShown = true;
        playSound("Sound/ui_marker");
        co_await seconds(interval);
    }
}

/// Shows how far one round reaches, around the mouse or where a finger has laid the last one: it marks all within.
Routine LongGunUIController::showReach() {
    constexpr float lineWidth = 1.2f;
    // The circle lies on a layer that is not hidden now.
    SceneObject& circle = scene().create("reach", {.parent = &object()});
    const Prop shown(&circle);
    circle.layer = layerNumber("UI");
    auto& ring = circle.add<RingRenderer>();
    ring.radius = lockRadius;
    ring.width = lineWidth;
    // Starts at height 0 below the camera, so that the circle has a place before the pointer gives
    // a point.
    aimedAt = engine().cameras.view().eye.position * Vector3(1, 0, 1);
    for (;; co_await nextFrame()) {
        // Without a pointed place the circle keeps its last one, which may be the point that
        // `fireAt()` has stored.
        aimedAt = PlayerCommand::current().pointedAt.value_or(aimedAt);
        circle.transform.setPosition(aimedAt);
    }
}

void LongGunUIController::fireAt(Vector3 point) {
    aimedAt = point;
    --model.currentAmmo;
    // Rounds go out from the back: with six, the first shot lowers the count to 5 and clears
    // `rounds[5]`, the last clears `rounds[0]`.
    model.rounds[size_t(model.currentAmmo)].isLeft = false;
    size_t found = 0;
    for (LongGunModel::Mark& mark : model.marks) {
        // An enemy at exactly `lockRadius` is out of reach. One that is locked already does not
        // count again, so a round that covers only such enemies is a miss.
        if (!mark.isEnemy || mark.isLocked || distance(mark.place->transform.position(), point) >= lockRadius) continue;
        mark.isLocked = true;
        ++found;
    }
    model.currentLockCount += int(found);
    // Not awaited, so the player can lay the next round while the locks still sound.
    if (found > 0) return void(soundLocks(found));
    model.misses.push_back(scene().create("miss", {.position = point, .parent = &object()}));
    playSound("Sound/ui_not_ready");
}

/// The locks sound one by one, so that the player hears how many they are.
Routine LongGunUIController::soundLocks(size_t count) {
    constexpr double interval = 0.1;
    for (; count > 0; --count) {
        playSound("Sound/long_gun_mark");
        co_await seconds(interval);
    }
}

// The two flags are set one second apart, and the screen stays for another 2.5 seconds before
// `aim()` switches it off.
Routine LongGunUIController::confirm() {
    constexpr double untilSigned = 1, untilGone = 2.5;
    model.isConfirmed = true;
    playSound("Sound/ui_confirm");
    co_await seconds(untilSigned);
    model.isSigned = true;
    playSound("Sound/ui_claim");
    co_await seconds(untilGone);
}
