#pragma once

#include <filesystem>

#include "battle_ui/photo/fly_camera.h"
#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct Finger;

struct PhotoModel {
    bool canBegin = false, isOn = false;
    bool areNamesShown = true, isTimeRunning = false;
    bool needsPermission = false;
    /// The shutter is closed for a moment after each picture.
    bool isShutterClosed = false;
    void fields(Fields& f);
};

/// Photo mode: the battle stands still, or goes on, while the player flies through it with a camera of his own and
/// takes pictures. Nothing else of the interface is seen, and time and camera are as they were when he leaves.
/// It ends by itself as soon as there is something to watch. Time stands still when he turns to another window.
class FreeCameraController : public UIController<PhotoModel>, public SceneService<FreeCameraController> {
public:
    FreeCameraController();

    /// Only in a fight: not while people talk, the player watches something, or the battle is paused.
    bool canBegin() const;
    /// While anybody holds this, there is no photo mode.
    Holds forbidden;

    bool isFreeCameraMode() const { return model.isOn; }
    /// Begins or ends photo mode. Nothing happens when it is so already.
    void toggleFreeCameraMode(bool isOn);
    void toggleWorldUI(bool isShown);
    void toggleResumeTime(bool isRunning);

    /// Takes a picture without the mode's own buttons, into the folder Screenshots beside the saves. The first one on
    /// some phones only asks for the right to do so.
    void captureAndSaveScreenshot();
    /// The file for the next picture, "ORVIK-18122026_14302517.png": named by the day and the hundredth of a second,
    /// and never one that is there already.
    static std::filesystem::path nextScreenshot(const std::filesystem::path& folder);

    /// The camera's `mouseSensitivity`: how far a finger turns it.
    float dragLookSensitivity = 15;
    /// The camera's `moveSpeed`.
    float moveSensitivity = 75;
    /// The camera's `twistSpeed`: how far two fingers tilt it.
    float twistSensitivity = 15;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    FlyCamera& camera() const;
    void hideOthers(bool hidden);
    void followFingers();
    /// The stick or button that this finger steers, from -1 to 1 in both ways; none when it is on neither.
    std::optional<Vector2> steeredBy(const Finger& finger, const std::string& widget) const;
    Routine capture();

    Routine capturing;
    /// Owns the holds on time and input.
    std::optional<Scope> mode;
};
