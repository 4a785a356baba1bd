/*
 * Works on the saved record of one ship, found anew by name each time. An edit is made on a copy,
 * saved, and only then announced through `changed`.
 */
#include "hangar/ship_editing_session.h"

#include "foundation/find_by.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"
#include "ships/ship_extensions.h"

void ShipEditingSession::show(const std::string& prefabName) {
    shown = prefabName;
    Ship ship = this->ship();
    ShipExtensions::validateLoadouts(ship);
    PrefsService::updateInOwnedTurrets(
        ShipExtensions::validateOwnedTurretsFromLoadout(ship, PrefsService::playableTurretsOwned()));
    PrefsService::updateInOwnedAbilities(
        ShipExtensions::validateOwnedAbilitiesFromLoadout(ship, PrefsService::playableAbilitiesOwned()));
    changed.raise();
}

const Ship& ShipEditingSession::ship() const {
    const Ship* found = findBy(PrefsService::playableShips(), shown, &Ship::prefabName);
    // A name that no playable ship bears leads to the ship flown now, and change() then edits and
    // saves that one.
    return found ? *found : PrefsService::currentPlayerShip();
}

void ShipEditingSession::change(const std::function<void(Ship&)>& edit) {
    Ship ship = this->ship();
    edit(ship);
    PrefsService::updateInPlayableShips({ship});
    changed.raise();
}
