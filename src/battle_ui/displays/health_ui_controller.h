#pragma once

#include "battle_ui/unit_looks.h"
#include "engine/interface/ui_controller.h"
#include "engine/time/game_timer.h"
#include "foundation/scenes/services.h"

struct ShipDamageResult;

/// The hit points of one unit, as a text and a bar.
struct HpContainer {
    /// Whose hit points they are: the bar of another unit does not begin where that of the last one was.
    Handle<ShipController> unit;
    std::string name, model;
    int points = 0, most = 0;
    float ratio = 0;
    bool isCritical = false;
    UnitLooks::Side side = UnitLooks::Side::Ours;
    void fields(Fields& f);
};

struct HealthModel {
    /// The two panels. Each has one entry or none.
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

    /// While anybody holds one of these, the panel of the flagship is hidden, or that of the target.
    Holds playerHidden, enemyHidden;
    bool enemyHpContainerIsVisible() { return isUIVisible() && !model.enemy.empty(); }

    /// Lets the player feel a blow. Secondary ones are the many small ones; reduced ones were taken by armour.
    void shakeAndShowDmgFrameOnce(bool isSecondary, bool isReduced);
    /// The picture shakes because a ship goes up, anywhere.
    void shakeForExplosion();

    void onStart() override;
    void onFrame(float seconds) override;

private:
    void onFlagshipHit(const ShipDamageResult& hit);

    Handle<ShipController> watchedFlagship;
    /// Until when the edges of the picture are red, and until when they are blue.
    GameTimer dmgFrameEnd, armorDmgFrameEnd;
};
