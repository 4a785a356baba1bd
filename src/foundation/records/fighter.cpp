/*
 * Binds the data of a squadron kind to its keys and finds the kind that belongs to a template's
 * name.
 */
#include "foundation/records/fighter.h"

#include <algorithm>

#include "foundation/constants.h"
#include "foundation/defaults_service.h"

void Fighter::DisplayStats::fields(Fields& f) {
    f("_name", names);
    f("statDurability", statDurability);
    f("statRange", statRange);
    f("statAntiCapital", statAntiCapital);
    f("statAntiStrike", statAntiStrike);
    f("spritePath", spritePath);
}

void Fighter::fields(Fields& f) {
    // Several keys differ from the names of their members, here and at maxHp or forwardAccel, so
    // renaming a member must leave the key alone or existing data no longer matches.
    f("id", prefabName);
    f("display", display);
    f("count", count);
    f("maxHp", maxHitPoints);
    f("maxAmmo", maxAmmo);
    f("ammoConsumption", ammoConsumption);
    f("forwardAccel", forwardAcceleration);
    f("maxForwardSpeed", maxForwardSpeed);
    f("rotateSpeed", rotateSpeed);
    f("flyawaySpeedBuff", flyawaySpeedBuff);
    f("flyawayDuration", flyawayDuration);
    f("evasion", evasion);
    f("accuracy", accuracy);
    f("reloadTime", reloadTime);
    f("range", range);
    f("projectileDamage", projectileDamage);
    f("shipMinDamage", shipMinDamage);
    f("shipMaxDamage", shipMaxDamage);
    f("critChance", critChance);
    f("critMultiplier", critMultiplier);
    f("abilities", abilityPrefabNames);
}

const Fighter* Fighter::findPlayableFighter(const std::string& prefabName) {
    // The prefix is taken off both names before they are compared, so it doesn't matter which of
    // them carries one.
    std::string kind = Constants::withoutPrefix(prefabName);
    auto& fighters = DefaultsService::defaultFighters();
    auto found =
        std::ranges::find_if(fighters, [&](auto& f) { return Constants::withoutPrefix(f.prefabName) == kind; });
    // A name with nothing left after its prefix finds no kind, even if a record is just as empty.
    // The pointer leads into the list of defaults, not to a copy.
    return found == fighters.end() || kind.empty() ? nullptr : &*found;
}
