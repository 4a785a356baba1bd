#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

struct LongGunModel {
    /// Something on the battlefield that the gun could be laid on.
    struct Mark {
        Handle<SceneObject> place;
        bool isEnemy = false, isShown = false, isLocked = false;
        void fields(Fields& f) {
            f("place", place);
            f("isEnemy", isEnemy);
            f("isShown", isShown);
            f("isLocked", isLocked);
        }
    };
    std::vector<Mark> marks;
    /// Where the player has marked nothing.
    std::vector<Handle<SceneObject>> misses;
    struct Round {
        bool isLeft = true;
        void fields(Fields& f) { f("isLeft", isLeft); }
    };
    std::vector<Round> rounds;
    int currentAmmo = 0, currentLockCount = 0;
    bool isConfirmed = false, isSigned = false;
    void fields(Fields& f);
};

/// The player lays the Long Gun, by hand: from straight above he sees everything that it could hit, and has a few
/// rounds. Each marks all enemies near the point that he chooses. The component is off at all other times.
class LongGunUIController : public UIController<LongGunModel>, public SceneService<LongGunUIController> {
public:
    LongGunUIController() : UIController("LongGun") {}

    int ammoMax = 6;
    /// An enemy is marked within fewer units than this.
    float lockRadius = 125;
    /// Below it lie all places to choose from; those of enemies are called "enemy".
    Handle<SceneObject> places;

    /// Lasts from the first look to the last round. `currentLockCount` says how many enemies the player has marked.
    Routine aim();

    void fields(Fields& f) override;

private:
    Routine reveal();
    Routine showReach();
    void fireAt(Vector3 point);
    Routine soundLocks(size_t count);
    Routine confirm();

    Vector3 aimedAt;
};
