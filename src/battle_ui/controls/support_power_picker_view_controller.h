#pragma once

#include "engine/interface/ui_controller.h"
#include "foundation/records/support_power.h"
#include "foundation/scenes/services.h"

class SupportPowerController;

/// One power of the list.
struct SupportPowerItem {
    std::string id, icon;
    /// The key of a text.
    std::string description;
    int cost = 0;
    bool isAvailable = false;
    void fields(Fields& f);
};

struct SupportPickerModel {
    int points = 0;
    /// How much there is of the next point, from 0 to 1.
    float fraction = 0;
    std::vector<SupportPowerItem> supply, offense, reinforcement;
    void fields(Fields& f);
};

/// What the player can have for his support points, in three groups. A tap on one that he can pay closes the list, and
/// he chooses the place. The battle goes on meanwhile, but he commands nothing else.
class SupportPowerPickerViewController : public UIController<SupportPickerModel>,
                                         public SceneService<SupportPowerPickerViewController> {
public:
    SupportPowerPickerViewController();

    void showPicker();
    void dismissPicker();
    bool isOpen() const { return running(); }

    void onEnable() override;
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    void choose(const SupportPowerItem& item);
    std::vector<SupportPowerItem> itemsOf(SupportPowerType type) const;
    void followPoints();
};
