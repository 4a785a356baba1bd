/*
 * Asks the carrier whether it can launch before anything begins, and then leaves the sequence of
 * film and work to the base class; the work sends out one squadron. LaunchRoom serves the film: it
 * ties the doors of the room's model to objects that the timeline moves, and lets the timeline
 * write on the sign and shake the view.
 */
#include "abilities/modules/launch_elite_gunship_ability_controller.h"

#include "combat/battle_chatter_service.h"
#include "combat/battle_view.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/cameras/virtual_camera_extensions.h"
#include "foundation/records/fighter.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/ship_carrier_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<LaunchEliteGunshipAbilityController> registered;

void LaunchEliteGunshipAbilityController::fields(Fields& f) {
    InteractiveAbilityController::fields(f);
    f("gunshipGroup", gunshipGroup);
}

void LaunchEliteGunshipAbilityController::activate() {
    const ShipCarrierController* carrier = ShipCarrierController::of(ship());
    if (!carrier || executing.running()) return;
    if (const auto error = carrier->launchError()) {
        carrier->presentError(*error);
        engine().sound.play("Sound/ui_error", {.channel = SoundChannel::Interface});
        return;
    }
    executing = execute();
}

Routine LaunchEliteGunshipAbilityController::playFilm() {
    constexpr double longestFilm = 10;
    // A reference, because the condition below has to see the clock move on; a copy would stay at
    // its first value and the limit would never come.
    const double& now = engine().clock.watchSeconds;
    const double latest = now + longestFilm;
    // Whichever ends first ends the film. Begun at 50 seconds, it is over at 60 at the latest.
    co_await firstOf(InteractiveAbilityController::playFilm(), until([&now, latest] { return now >= latest; }));
}

/// The time stands still until the film is over: whoever could launch before it still can.
Routine LaunchEliteGunshipAbilityController::perform() {
    const Fighter* kind = Fighter::findPlayableFighter(gunshipGroup);
    int count = kind ? kind->count : 0;
    // Listeners change the number in place: with 4 craft in the record and a listener that adds 2,
    // the squadron starts with 6. A kind without a record begins at 0.
    onLaunch.raise(&count);
    if (ship().isPlayerOwned()) BattleChatterService::playAny(ChatterInfo::Situation::LaunchFightersComplete);
    ShipCarrierController::of(ship())->launchSquadron(gunshipGroup, {.count = count});
    return {};
}

/// The room that its film shows.
class LaunchRoom : public Component {
public:
    Handle<ModelRenderer> room;
    /// The film moves these, and the doors in the model of the room go with them.
    Handle<SceneObject> leftDoor, rightDoor;
    /// Where the deck crew's word is read.
    Handle<SceneObject> sign;

    void fields(Fields& f) override {
        f("room", room);
        f("leftDoor", leftDoor);
        f("rightDoor", rightDoor);
        f("sign", sign);
    }
    // The timeline can call only what is allowed here, by these names, so they have to agree with
    // those in the film.
    void onCreate() override {
        room->follow("door_L", leftDoor.get());
        room->follow("door_R", rightDoor.get());
        auto& film = require<TimelineDirector>();
        film.allow("write", *this, &LaunchRoom::write);
        film.allow("shake", *this, &LaunchRoom::shake);
    }

private:
    void write(const std::string& text, const std::string& colour) {
        // Replaces the whole inscription, so a later word takes the place of the earlier one.
        BattleView::current().inscription = {sign, text, colour};
    }
    void shake(float amplitude, float frequency, float seconds) {
        if (auto* camera = engine().cameras.live())
            VirtualCameraExtensions::shakeFrom(*camera, amplitude, frequency, seconds, true);
    }
};
static const RegisterComponent<LaunchRoom> registeredRoom;
