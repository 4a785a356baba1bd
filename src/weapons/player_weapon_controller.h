#pragma once

#include "engine/time/game_timer.h"
#include "foundation/scenes/services.h"
#include "ships/conditions/ship_buff_controller.h"
#include "weapons/base_weapon_controller.h"

/// The missiles of the player's ship; a battle has one of these. Its magazines empty shot by shot and fill again round
/// by round. A ship that has spent its load is lighter, and flies better.
class PlayerWeaponController : public BaseWeaponController, public SceneService<PlayerWeaponController> {
public:
    /// Neither missiles nor modules are aimed at points within so many units of the own hull: there the player steers.
    static constexpr float ownHull = 4;

    /// Follows the flagship.
    void onCreate() override;
    void setup(ShipController& unit) override;

    /// Whether the battle and the ship's condition let the player fire at all.
    bool isUserInteractionEnabled() const;
    /// Whether a missile is loaded that can leave for this point on the ice. Points near to the own hull are refused.
    bool canFireAt(Vector3 point);
    /// Null when nothing leaves, also because the last shot was just now.
    ProjectileController* fireCurrentWeapon(Vector3 point);
    /// Seconds between two shots. A shot that is refused counts, too.
    float minFireDelay = 0.15f;

    /// How many missiles in a row have hit.
    int comboCount() const { return combo; }
    void setComboCount(int count);
    Event<int> onComboChanged;

    void fields(Fields& f) override { f("minFireDelay", minFireDelay); }
    void onFrame(float seconds) override;

private:
    /// The tube nearest to the point, but never the same twice in a row. Null for a ship without tubes.
    SceneObject* chooseShotSpawn(Vector3 point);
    void reload(WeaponMagazine& magazine, float seconds);
    void applyTotalAmmoCountSpeedBuff();

    GameTimer nextFire, nextSpeedBuffCheck;
    Handle<SceneObject> previouslyUsedShotSpawn;
    std::array<StatBuff, 2> lighter;
    int combo = 0;
};
