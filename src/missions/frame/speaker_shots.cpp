/*
 * Looks up the speaker of each content block by id and hands the matching shot to the cutscene.
 */
#include "missions/frame/speaker_shots.h"

#include "ships/ship_controller.h"

BattleCameraService::CutsceneTarget wholeShip(const ShipController& ship, float room) {
    return {ship.object(), std::max(room, ship.radius())};
}

void showSpeakers(Conversation& talk, Cutscene& cutscene, SpeakerShots shots) {
    talk.onContentBlock.subscribe(
        talk, [&cutscene, shots = std::move(shots), seen = std::string()](const Scenario::ContentBlock& block) mutable {
            if (!block.speakerCharacter) return;
            auto shot = shots.find(block.speakerCharacter->id);
            // `seen` changes only for speakers with a shot, so one who talks on, even after
            // somebody without one, causes no new cut.
            if (shot == shots.end() || std::exchange(seen, shot->first) == shot->first) return;
            cutscene.show(shot->second, {.isStiff = true});
        });
}
