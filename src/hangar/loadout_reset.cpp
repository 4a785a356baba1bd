/*
 * Empties one part of a ship's loadout, or all of it, and words the notice for the player.
 * `ShipExtensions` changes the ship and gives back the pieces concerned, which `PrefsService` then
 * saves, all within one `session.change`.
 */
#include "hangar/loadout_reset.h"

#include "foundation/defaults_service.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/records/turret.h"
#include "foundation/saves/prefs_service.h"
#include "hangar/ship_editing_session.h"
#include "ships/ship_extensions.h"

/// Before and after a reset: keys of texts.
struct ResetTexts {
    const char *question, *message;
};

static ResetTexts textsOf(LoadoutPart part) {
    switch (part) {
    case LoadoutPart::Ammo: return {"btn_reset_ammo_description", "warning_reset_loadout_hangar_ammo"};
    case LoadoutPart::Turrets: return {"btn_reset_turrets_description", "warning_reset_loadout_hangar_turret"};
    case LoadoutPart::Modules: return {"btn_reset_modules_description", "warning_reset_loadout_hangar_abilities"};
    // `All` leaves the switch and takes the texts below it.
    case LoadoutPart::All: break;
    }
    return {"btn_reset_all_description", "warning_reset_loadout_hangar_all"};
}

// This gives a key that the caller must still look up, while `resetLoadout` gives the finished
// text.
std::string resetQuestion(LoadoutPart part) { return textsOf(part).question; }

std::string resetLoadout(ShipEditingSession& session, LoadoutPart part) {
    // `All` makes this true for each of the three parts, so their steps run one after the other on
    // the same ship.
    auto isMeant = [part](LoadoutPart one) { return part == one || part == LoadoutPart::All; };
    session.change([&](Ship& ship) {
        if (isMeant(LoadoutPart::Ammo)) ShipExtensions::unequipAllAmmo(ship);
        if (isMeant(LoadoutPart::Turrets))
            PrefsService::updateInOwnedTurrets(
                ShipExtensions::unequipAllTurrets(ship, PrefsService::playableTurretsOwned()));
        if (isMeant(LoadoutPart::Modules))
            PrefsService::updateInOwnedAbilities(
                ShipExtensions::unequipAllAbilities(ship, PrefsService::playableAbilitiesOwned(), false));
    });
    // Puts the name of the ship's class where the message says `ship`.
    return StringExtensions::fillIn(DefaultsService::getDefaultString(textsOf(part).message),
                                    {{"ship", session.ship().display.shipClass.current()}});
}
