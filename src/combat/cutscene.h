#pragma once

#include <memory>

#include "combat/battle_camera_service.h"
#include "engine/time/tween.h"

class TimelineDirector;

/// What the player is shown: for as long as one of these lives, the camera of cut-scenes keeps its targets in the
/// picture. Of several the newest is seen, and after the last one the camera is the player's own again.
class Shot : public Scope {
public:
    struct Options {
        /// After the last shot the player's own camera comes back through a moment of black.
        bool fadesBack = true;
        /// Without the camera's usual inertia.
        bool isStiff = false;
    };
    explicit Shot(std::vector<BattleCameraService::CutsceneTarget> targets);
    Shot(std::vector<BattleCameraService::CutsceneTarget> targets, Options options);
    ~Shot() override;

    const std::vector<BattleCameraService::CutsceneTarget> targets;
    const Options options;
};

/// For as long as one of these lives, the player watches: he has no controls, no displays and no marks on the ice,
/// nothing hurts his ship, which keeps her course, and the battle's clock stands. As a local of a story it ends however
/// the story does, and of several the last one gives the battle back.
///
///     {
///         Cutscene cutscene;
///         cutscene.show({{boss.object(), 20}});
///         co_await announce("msg_boss", 3);
///     }
class Cutscene : public Scope {
public:
    /// A story sends away what is being said. The film of a module comes in the middle of it: it keeps no visitor
    /// waiting, and messages are seen again after it.
    enum class Of { Story, Module };
    explicit Cutscene(Of whom = Of::Story);
    ~Cutscene() override;
    /// Whether a story tells one. Visitors wait meanwhile.
    static bool isActive();

    /// One Shot after the other, until the end. For a camera that stays, or ends before, make a Shot of your own.
    void show(std::vector<BattleCameraService::CutsceneTarget> targets, Shot::Options options = {});
    /// From where the targets are seen, until the end or the next call: pitch, yaw and roll in degrees, and how many
    /// degrees of each are added in a second.
    void lookFrom(Vector3 angles, Vector3 turning = {});
    /// Black bars above and below, until the end.
    void showLetterBoxMask();
    /// Between black bars, to the end of the timeline or until the player skips it. It leaves nothing half done, however
    /// this ends. The timeline's signals may call what follows by its name: "slowDown 0.5".
    Routine play(Handle<TimelineDirector> timeline, bool isSkippable = true);

    /// The key of a line of the campaign's script, which knows for how long, or until the next one.
    void showSubtitle(std::string key);
    /// The picture stays black for so long.
    void fadeOut(float duration);
    void shake(float amplitude, float frequency, float duration);
    /// The picture is blurred by so much, and gets sharp again.
    void blurFrom(float amount, float duration);
    /// Within so many seconds of real time, to a tenth of the battle's speed. Until it is restored or all ends; a pause
    /// is none of its business.
    void slowDown(float duration);
    void restoreTime();
    /// Seconds in which the picture glides from one camera to the next.
    void setBlendTime(float duration);

private:
    Routine circle(Vector3 angles, Vector3 turning);
    bool isSeen() const;

    std::unique_ptr<Shot> shot;
    Routine circling;
    Tween slowing;
};
