#pragma once

#include "battle_ui/unit_looks.h"
#include "engine/interface/ui_controller.h"
#include "foundation/scenes/services.h"

class MapSign;

struct MapIcon {
    Handle<SceneObject> object;
    /// From the object to its sign, in the world.
    Vector3 offset;
    std::string icon, colour, label;
    /// The signs of its crew's experience.
    std::string veterancy;
    /// The number of its row in the list, if it is one of the player's units.
    std::string number;
    /// Where it heads on the screen, in degrees clockwise from above.
    float angle = 0;
    float progress = 0, hull = 1, ammo = 1;
    bool hasProgress = false, hasHull = false, isSquadron = false, hasAmmo = false, isFighting = false, isEmpty = false,
         isSelected = false, isSmall = false;
    int flashes = 0;
    void fields(Fields& f);
};

struct MapIconsModel {
    std::vector<MapIcon> icons;
    void fields(Fields& f) { f("icons", icons); }
};

/// When the camera hangs high over the ice in move mode, ships are too small to be told apart: each gets a sign of its
/// kind, in the colour of its side. Squadrons have theirs from much nearer, with what is left of them. With full
/// information about the map, the state of every hull is seen, and missiles have signs, too.
class MapIconsUIController : public UIController<MapIconsModel>, public SceneService<MapIconsUIController> {
public:
    MapIconsUIController() : UIController("BattleMapIcons") {}

    /// The height of the camera above which units have their signs.
    float mapIconsVisibleDistance = 140;
    /// The height of the camera above which squadrons have their signs: their craft are small.
    float fighterIndicatorVisibleDistance = 40;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

private:
    float cameraHeight() const;
    bool isMapShown() const;
    MapIcon iconOf(const ShipController& unit) const;
    void addOthers();
    void addSquadrons();
    void addOwn();
    float headingOf(const SceneObject& unit) const;
    void addMissiles();
    void add(MapIcon icon, const MapSign* sign);
};
