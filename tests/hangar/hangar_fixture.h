/*
 * Gives tests of the hangar's inventories a saved player and a ship to edit. The inventories work
 * on one shared editing session, which the constructor points at the ship. The static helpers
 * write purse, guns and unlocks straight to the saves, so that a test can set its scene without
 * buying anything.
 */
#pragma once

#include "foundation/records/player_profile.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "hangar/items/ability_inventory.h"
#include "hangar/items/ammo_inventory.h"
#include "hangar/items/turret_inventory.h"
#include "ships/ship_extensions.h"
#include "tests/foundation/saves_fixture.h"

/// A new player at work on his Orca, with an empty purse.
struct HangarTest : SavesTest {
    HangarTest() {
        setPurse(0);
        session.show("player_orca");
    }

    static void setPurse(double credits, double upgradeKits = 0) {
        PlayerProfile profile = PrefsService::playerProfile();
        // Replaces the whole list, so a currency that is not named here is gone; the rest of the
        // profile is kept.
        profile.currencies = {{ResourceType::Money, credits}, {ResourceType::UpgradeKit, upgradeKits}};
        PrefsService::setPlayerProfile(profile);
    }
    static double upgradeKits() { return PrefsService::playerCurrencies()[ResourceType::UpgradeKit]; }
    const Ship& ship() { return session.ship(); }

    /// A gun in storage. Gives its key.
    static std::string own(const std::string& kind, int level = 1, ItemRarity rarity = ItemRarity::Common) {
        // The kind has to exist, since the result of named() is used unchecked.
        Turret turret = newlyOwned(Turret::getAtLevel(level, *Turret::named(kind)).getAtRarity(rarity));
        PrefsService::addToOwnedTurrets(turret);
        return turret.itemId;
    }
    static void unlockAll() {
        // Works on copies; nothing is unlocked until the update calls below write them back.
        auto unlock = [](auto records) {
            for (auto& record : records) record.isUnlocked = true;
            return records;
        };
        PrefsService::updateInPlayableTurrets(unlock(PrefsService::playableTurrets()));
        PrefsService::updateInPlayableAbilities(unlock(PrefsService::playableAbilities()));
        PrefsService::updateInPlayableProjectiles(unlock(PrefsService::playableProjectiles()));
        PrefsService::updateInPlayableShips(unlock(PrefsService::playableShips()));
    }
    using Texts = std::vector<std::string>;
    static Texts kindsOf(const std::vector<HangarItem>& items) {
        Texts kinds;
        for (const HangarItem& item : items) kinds.push_back(item.kind);
        return kinds;
    }

    // Stays before the inventories, which are built from it in the order of declaration.
    ShipEditingSession session;
    TurretInventory turrets{session};
    AmmoInventory ammo{session};
    AbilityInventory modules{session};
};
