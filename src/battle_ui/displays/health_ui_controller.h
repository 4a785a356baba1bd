#pragma once

#include "battle_ui/unit_looks.h"
#include "engine/interface/ui_controller.h"
#include "engine/time/game_timer.h"
#include "foundation/scenes/services.h"

struct ShipDamageResult;

/// The hit points of one unit, as a text and a bar.
struct HpContainer {
    /// Another unit's bar does not begin where the last one's was.
    Handle<ShipController> unit;
    std::string name, model;
    int points = 0, most = 0;
    float ratio = 0;
    bool isCritical = false;
    UnitLooks::Side side = UnitLooks::Side::Ours;
    void fields(Fields& f);
};

struct HealthModel {
    /// Each has one entry or none.
    std::vector<HpContainer> player, enemy;
    bool showsDmgFrame = false, showsArmorDmgFrame = false;
    int blows = 0;
    void fields(Fields& f);
};

/// The flagship's card with its hull, the hull of the target, and what the player feels of a hit: the picture shakes
/// and its edges light up, red when the hull took it and blue when the armour did.
class HealthUIController : public UIController<HealthModel>, public SceneService<HealthUIController> {
public:
    HealthUIController() : UIController("BattleHealth") {}

    /// For one of the two panels alone.
    Holds playerHidden, enemyHidden;
    bool enemyHpContainerIsVisible() { return isUIVisible() && !model.enemy.empty(); }

    /// Secondary blows are the many small ones; reduced ones were taken by armour.
    void shakeAndShowDmgFrameOnce(bool isSecondary, bool isReduced);
    /// A ship goes up, anywhere.
    void shakeForExplosion();

    void onStart() override;
    void onFrame(float seconds) override;

private:
    void onFlagshipHit(const ShipDamageResult& hit);

    Handle<ShipController> watchedFlagship;
    /// In seconds of the battle.
    GameTimer dmgFrameEnd, armorDmgFrameEnd;
};
