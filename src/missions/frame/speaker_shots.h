#pragma once

#include "battle_ui/dialogue/conversation.h"

using SpeakerShots = std::map<std::string, std::vector<BattleCameraService::CutsceneTarget>>;

class ShipController;

/// A ship as part of a shot, with that much room around her, or more: all of her is in the picture, however large.
BattleCameraService::CutsceneTarget wholeShip(const ShipController& ship, float room);

/// Whoever speaks is in the picture: a shot for each character of the conversation, by their ids. Somebody without one
/// is heard, and nothing changes.
void showSpeakers(Conversation& talk, Cutscene& cutscene, SpeakerShots shots);
