#pragma once

#include "battle_ui/dialogue/conversation.h"

using SpeakerShots = std::map<std::string, std::vector<BattleCameraService::CutsceneTarget>>;

/// Whoever speaks is in the picture: a shot for each character of the conversation, by their ids. Somebody without one
/// is heard, and nothing changes.
void showSpeakers(Conversation& talk, Cutscene& cutscene, SpeakerShots shots);
