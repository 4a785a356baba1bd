#pragma once

#include "battle/battle_camera_service.h"

/// For as long as one of these lives, the player watches: he has no controls, no displays and no marks on the ice,
/// nothing hurts his ship, and the battle's clock stands. As a local of a story it ends however the story does, and of
/// several the last one gives the battle back.
///
///     {
///         Cutscene cutscene;
///         cutscene.show({{boss.object(), 20}});
///         co_await announce("msg_boss", 3);
///     }
class Cutscene : public Scope {
public:
    /// It sends away what is being said.
    Cutscene();
    ~Cutscene() override;
    /// Whether there is any. Visitors wait meanwhile.
    static bool isActive() { return running.held(); }

    /// Keeps these in the picture, through the camera of cut-scenes. At the end, a short fade leads back to the
    /// player's own.
    void show(const std::vector<BattleCameraService::CutsceneTarget>& targets);
    /// Black bars above and below, until the end.
    void showLetterBoxMask();

private:
    static inline Holds running;
    Handle<BattleCameraService> camera;
};
