#pragma once

#include "combat/battle_news.h"
#include "engine/interface/ui_controller.h"
#include "engine/time/game_timer.h"
#include "foundation/scenes/services.h"

struct ShipDamageResult;

/// How the numbers of one type look.
struct DamageText {
    /// A colour of the theme.
    std::string colour;
    float minScale = 1;
    /// The best roll is larger than the worst by this much.
    float scaleByValue = 0;
    void fields(Fields& f) {
        f("colour", colour);
        f("minScale", minScale);
        f("scaleByValue", scaleByValue);
    }
};

struct DamageNumber {
    int id = 0;
    Vector3 point;
    std::string text, colour;
    float scale = 1;
    /// False while it fades.
    bool isUp = true;
    DamageTextType type = DamageTextType::Normal;
    float value = 0;
    /// When the number is gone.
    GameTimer end;
    void fields(Fields& f);
};

struct DamageNumberModel {
    std::vector<DamageNumber> numbers;
    void fields(Fields& f) { f("numbers", numbers); }
};

/// The numbers that jump out of the flagship and of enemies where they are hit, and wherever else BattleNews tells of
/// one, if the player wants them. The many small hits of guns add up to one number for a moment, and in a storm of
/// numbers the smallest give way.
class DamageNumberUIController : public UIController<DamageNumberModel>, public SceneService<DamageNumberUIController> {
public:
    DamageNumberUIController() : UIController("BattleDamageNumbers") {}

    void showDamageNumber(const BattleNews::Hit& hit);

    /// How the numbers of each type look. A type without a style shows none.
    OrderedMap<DamageTextType, DamageText> styles;
    static constexpr size_t mostNumbers = 32;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;

private:
    void watchUnits();
    void onFlagshipHit(const ShipDamageResult& hit);
    void onEnemyHit(const ShipDamageResult& hit);
    DamageNumber* runningSum(Vector3 point, DamageTextType type);

    Handle<class ShipController> watchedFlagship;
    int lastId = 0;
};
