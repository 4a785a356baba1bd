#pragma once

#include "engine/scene/component.h"
#include "foundation/scenes/services.h"
#include "hangar/items/ability_inventory.h"
#include "hangar/items/ammo_inventory.h"
#include "hangar/items/turret_inventory.h"

class HangarCameraController;
class ShipController;
class ShipStand;

/// The rooms of the hangar in which the player changes his ship. Their buttons, in their order and with their keys,
/// stand in two screens: "HangarBar" and "ShipWays".
NAMED_ENUM(HangarTab, Ammo, Turrets, Modules, Upgrades);

/// What a player does between two battles: he looks at his ships, chooses one, makes it better and sets out again. This
/// leads from screen to screen and in and out; what he changes goes through the session and the inventories, at once
/// and for good.
///
/// The scene parameters say where he comes from (previousScene), whether a battle waits (canLaunch), and whether he is
/// about to begin an Outlaws run (isNewRun).
class HangarController : public Component, public SceneService<HangarController> {
public:
    ShipEditingSession session;
    TurretInventory turrets{session};
    AmmoInventory ammo{session};
    AbilityInventory modules{session};
    Inventory& inventory(HangarTab tab);

    /// The names of the ships that the player may choose here. Without any he has all; in a freeport he has his own.
    void setAvailableShips(const std::vector<std::string>& names);
    std::vector<Ship> availableShips() const;
    /// Brings a ship in. The player flies it from now on, or as soon as it is unlocked.
    void selectShip(const std::string& prefabName);

    void switchToShipPicker();
    void switchToTab(HangarTab tab);
    /// The shop lies over the open tab, with what belongs there.
    void showShop(bool shown);
    /// The open tab; none while the player chooses a ship.
    std::optional<HangarTab> tab() const { return open; }
    /// Whether the details of a ship are open, or what the reset button offers.
    bool isMenuOpen() const;

    /// A battle or a run waits for the player.
    bool canLaunch() const { return mayLaunch; }
    void launch();
    /// Leads from the shop to the tab, from there to the player's ships, and from there to where he came from.
    void back();

    /// All screens are there.
    Event<> onUIReady;
    /// When this is set, leaving calls it, and no scene is changed: the hangar lies over a battle, which closes it.
    std::function<void()> onExitHangar;

    ShipStand& stand() const;
    HangarCameraController& cameras() const;

    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;

private:
    bool isNewOutlawsGame() const;
    void welcome();
    void takeCommand();
    void show(const std::string& screen, bool shown);
    void showRoom(const std::string& screen);
    void setOut();
    void goToNextScene();
    void goToPreviousScene();

    std::string music, musicOutlaws, launchSound;
    std::vector<std::string> available;
    std::optional<HangarTab> open;
    bool mayLaunch = false;
    Routine launching;
};
