#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

/// What is said of so many hits in a row, and in which colour.
struct ComboTier {
    /// The first and the last number of hits that belong to it.
    int minCount = 0, maxCount = 0;
    /// The key of a text; empty is none.
    std::string textId;
    std::string color = "text";
    void fields(Fields& f);
};

struct ComboModel {
    bool isShown = false;
    int count = 0;
    std::string flavor, color = "text";
    /// How often the number has grown within a tier.
    int pops = 0;
    /// How often a higher tier was reached.
    int advances = 0;
    bool isFlaring = false;
    void fields(Fields& f);
};

/// How many of the player's missiles in a row have hit. It goes with the first one that misses.
class ComboCounterUIController : public UIController<ComboModel>, public SceneService<ComboCounterUIController> {
public:
    ComboCounterUIController() : UIController("BattleCombo") {}

    /// The tiers, from the lowest to the highest.
    std::vector<ComboTier> comboTiers;
    /// The first tier that has this count; null when none has.
    const ComboTier* getContainingTier(int count) const;

    void fields(Fields& f) override;
    void onStart() override;

private:
    void show(int count);
    Routine flare();

    int lastCount = 0;
    const ComboTier* lastTier = nullptr;
    Routine flaring;
};
