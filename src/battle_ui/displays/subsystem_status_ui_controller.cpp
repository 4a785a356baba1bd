/*
 * Shows the rooms of the flagship, and at times those of the target, as two panels of buttons.
 * follow() rebuilds a panel when its unit changes and otherwise refreshes it from the unit's
 * ShipSubsystemsController. A press selects one of the flagship's rooms and hands it to focus();
 * the next refresh works out from the selection and the hit points whether the button repairs,
 * boosts or idles, and may let it go. onFrame() refreshes the buttons before it starts their
 * reveal, which works on those that are present.
 */
#include "battle_ui/displays/subsystem_status_ui_controller.h"

#include "battle_ui/displays/health_ui_controller.h"
#include "combat/battle_chatter_service.h"
#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "foundation/records/subsystem_names.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

static const RegisterComponent<SubsystemStatusUIController> registered;

using ChatterInfo::Situation;

static constexpr float fullHpRatio = 0.95f, soundVolume = 0.25f, soundInterval = 0.75f;
static constexpr double secondsBetweenButtons = 0.2, burstSeconds = 0.25;

namespace {
struct Button {
    SubsystemType type;
    Situation boostChatter;
};
}  // namespace
// The order here is the order of the buttons in a panel. Panels are filled from this table alone,
// so a pressed button's type is found in it again when its boost chatter is looked up.
static constexpr Button buttons[]{{SubsystemType::Engines, Situation::SubsystemBoostEngines},
                                  {SubsystemType::Reactor, Situation::SubsystemBoostReactor},
                                  {SubsystemType::Weapons, Situation::SubsystemBoostWeapons},
                                  {SubsystemType::Operations, Situation::SubsystemBoostSensors}};

void SubsystemStatusHolder::fields(Fields& f) {
    f("room", room);
    f("about", about);
    f("key", key);
    f("state", state);
    f("fill", fill);
    f("isIdle", isIdle);
    f("isSelected", isSelected);
    f("isRepairing", isRepairing);
    f("isBoosting", isBoosting);
    f("isSuperBoosting", isSuperBoosting);
    f("hits", hits);
    f("isShown", isShown);
    f("isBursting", isBursting);
}

SubsystemStatusUIController::SubsystemStatusUIController() : UIController("BattleRooms") {
    screen.on("room", [this](const SubsystemStatusHolder& button) { onPlayerSubsystemKeyPressed(button.type); });
}

void SubsystemStatusUIController::onPlayerSubsystemKeyPressed(SubsystemType type) {
    auto pressed = std::ranges::find(model.player, type, &SubsystemStatusHolder::type);
    const bool isThere = playerRooms && model.showsPlayer && isUsable() && pressed != model.player.end();
    // The button is read only after isThere has ruled out the end of the list. One that is still
    // to be revealed, or is disabled, ignores the press, and an awaited order then stays as it is.
    if (!isThere || !pressed->isShown || pressed->state == SubsystemState::Disabled) return;
    PlayerCommand::current().cancelAwaitedByOrder();
    // Taken before the loop overwrites it. At most one button stays selected: with Engines
    // selected, a press on Weapons moves the selection there, and a second one clears it and
    // focuses None.
    bool selects = !pressed->isSelected;
    for (SubsystemStatusHolder& button : model.player) button.isSelected = selects && button.type == type;
    playerRooms->focus(selects ? type : SubsystemType::None);
    playSound("Sound/ui_select", soundVolume);
    if (!selects) return;
    bool boosts = playerRooms->isBoosted(type);
    // The interval holds back only this sound; the chatter below is asked for at each press that
    // selects.
    if (nextSound.every(soundInterval, clock()))
        playSound(boosts ? "Sound/subsystem_boost" : "Sound/subsystem_repair", soundVolume);
    BattleChatterService::playShip(boosts ? std::ranges::find(buttons, type, &Button::type)->boostChatter
                                          : Situation::SubsystemRepair);
}

static void update(SubsystemStatusHolder& button, const ShipSubsystemsController& rooms) {
    const SubsystemHitpoints& hp = rooms.of(button.type);
    // The new hit points are stored whether they fell or not. A new button starts from 0, so its
    // first reading does not count as a hit.
    if (hp.current < std::exchange(button.hitPoints, hp.current)) {
        ++button.hits;
        button.didAutoStop = false;
    }
    bool isFull = hp.ratio() > fullHpRatio;
    // A whole room is let go, too, so that the next press drives it.
    const bool isMended = hp.current >= hp.max && !rooms.isBoosted(button.type);
    // After a hit, the button is let go once when the room passes 95 percent; didAutoStop then
    // stays true until the next hit. Pressed again at 96 of 100, it stays selected until 100,
    // where it is let go unless the room is boosted.
    if ((isFull && !std::exchange(button.didAutoStop, true)) || isMended) button.isSelected = false;
    button.state = rooms.state(button.type);
    // Boosting needs all the hit points, not just the 95 percent that count as full: a selected
    // room at 97 of 100 is still repairing.
    bool boosts = button.isSelected && hp.current >= hp.max;
    button.isSuperBoosting = boosts && rooms.superBoostMultiplier > 1;
    button.isBoosting = boosts && !button.isSuperBoosting;
    button.isRepairing = button.isSelected && !boosts;
    button.isIdle = isFull && !boosts;
    button.fill = button.state == SubsystemState::Disabled ? 1 : button.isIdle ? 0 : hp.ratio();
}

/// Another unit gets buttons of its own, for the rooms that it has.
static void follow(std::vector<SubsystemStatusHolder>& panel, Handle<ShipSubsystemsController>& shown,
                   const ShipController* unit) {
    ShipSubsystemsController* rooms = unit ? unit->subsystemsController() : nullptr;
    // Compared before the handle is overwritten. Other rooms, or none, drop the old buttons
    // together with their selection, hits and burst.
    if (!rooms || rooms != shown.get()) panel.clear();
    shown = rooms;
    if (!rooms) return;
    // Only an empty panel is filled, so buttons keep their state from frame to frame. A room whose
    // maximum is 0 gets none.
    if (panel.empty())
        for (const Button& button : buttons)
            if (rooms->of(button.type).max > 0)
                panel.push_back({.type = button.type,
                                 .room = SubsystemNames::title(button.type),
                                 .about = SubsystemNames::description(button.type),
                                 .key = SubsystemNames::word(button.type)});
    for (SubsystemStatusHolder& button : panel) update(button, *rooms);
}

void SubsystemStatusUIController::updatePlayer() {
    auto brokenRooms = [&] {
        return std::ranges::count(model.player, SubsystemState::Broken, &SubsystemStatusHolder::state);
    };
    // Counted before the refresh, to be compared with the count after it. One room breaking while
    // another is restored leaves the count equal, and neither sound is played.
    const auto brokenBefore = brokenRooms();
    follow(model.player, playerRooms, ShipInstanceManager::flagship());
    if (brokenRooms() > brokenBefore) playSound("Sound/subsystem_impaired", soundVolume);
    if (brokenRooms() < brokenBefore) playSound("Sound/subsystem_restored", soundVolume);
    for (SubsystemStatusHolder& button : model.player) {
        // The timer is never cleared, so a room that breaks again under the same button does not
        // burst a second time.
        if (button.state == SubsystemState::Broken && !button.burstEnd) button.burstEnd = {clock(), burstSeconds};
        button.isBursting = button.burstEnd && !button.burstEnd->isDue(clock());
    }
}

/// The rooms appear as the ship comes to life: power first, then eyes, guns and engines.
Routine SubsystemStatusUIController::presentPlayer() {
    for (SubsystemStatusHolder& button : model.player) button.isShown = false;
    using enum SubsystemType;
    for (SubsystemType room : {Reactor, Operations, Weapons, Engines}) {
        co_await seconds(secondsBetweenButtons);
        // The buttons are searched anew after each wait, as the panel may have been rebuilt. A
        // room without a button only leaves a pause.
        for (SubsystemStatusHolder& button : model.player) button.isShown |= button.type == room;
    }
}

void SubsystemStatusUIController::onFrame(float) {
    updatePlayer();
    const bool isOn = isUIVisible() && !playerHidden.held();
    // Acts only when the panel goes on or off. A reveal cut short by hiding starts from the first
    // room when the panel returns.
    if (std::exchange(wasOn, isOn) != isOn) {
        presenting.stop();
        if (isOn) presenting = presentPlayer();
    }
    model.showsPlayer = isOn && UnitLooks::isFlagshipShown();

    auto* health = HealthUIController::instance();
    const bool seesEnemy = BattleView::current().fullMapInfo.held() && health && health->enemyHpContainerIsVisible() &&
                           !UnitLooks::isFlagshipShortSighted();
    // Without a view into the target, null empties the panel, and an empty panel is not shown.
    follow(model.enemy, enemyRooms, seesEnemy ? UnitLooks::knownTarget() : nullptr);
    model.showsEnemy = !model.enemy.empty();
}
