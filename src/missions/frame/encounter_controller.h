#pragma once

#include "foundation/records/ship.h"
#include "missions/frame/generated_mission_controller.h"

class GuestSign;
class ShipController;
struct ArrivalFlight;

/// Somebody who comes by in the middle of a battle and has nothing to do with its mission: a trader, a hired gun, a
/// transport. He comes neutral, and only when nobody is telling the player a story. Each kind has its own script on
/// this one, which says when he comes, what he wants and how he leaves.
class EncounterController : public MissionHelperController {
public:
    /// What he asks is worth this much more or less in a dangerous sector, and he has company more often.
    virtual void applyThreat(const OutlawsMissionControllerData& run) = 0;

    /// Null before he is there and after he is gone.
    ShipController* guest() const { return unit.get(); }

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

protected:
    /// Waits for so many seconds of battle, without a story in between.
    Routine waitInBattle(double seconds);
    /// Seconds of battle since the last story.
    double quietSeconds() const;
    /// A place so many units from a point, in any direction in which he has room and the player can fly to him, but at
    /// no buoy: there he would be in the way.
    Vector3 landingPlace(Vector3 middle, float away) const;
    /// The guest drops onto the ice beside a point. An arrow leads there until he has landed. He interrupts no story:
    /// this ends after it.
    Routine flyIn(Ship record, Vector3 place);
    bool isThere() const;
    GuestSign& sign() const;
    /// Shows or hides the mark above him, for as long as there is something about him.
    void mark(bool isShown);
    /// The guest flies off the field for good.
    void sendAway(std::function<void()> onGone = {});

    /// The template of what marks him.
    std::string worldMarker;

private:
    Handle<ShipController> unit;
    Handle<SceneObject> marker;
    double lastStory = 0;
};
