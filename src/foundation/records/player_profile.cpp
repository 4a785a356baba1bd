/*
 * Lists the saved fields of the player's profile and of the Outlaws records, nested through the
 * fields() of each part.
 */
#include "foundation/records/player_profile.h"

void OutlawsStats::Best::fields(Fields& f) {
    f("sectors", sectors);
    f("missions", missions);
    f("completeMissions", completeMissions);
    f("shipKills", shipKills);
    f("earnings", earnings);
}

void OutlawsStats::Lifetime::fields(Fields& f) {
    f("sectors", sectors);
    f("repairCosts", repairCosts);
    f("missions", missions);
    f("completeMissions", completeMissions);
    f("shipKills", shipKills);
    f("earnings", earnings);
}

void PlayerProfile::fields(Fields& f) {
    f("name", name);
    f("currentShip", currentShip);
    f("currencies", currencies);
    f("oneShotCurrencies", oneShotCurrencies);
    f("fuel", fuel);
    f("stats", stats);
    f("outlaws", outlaws);
    // Worked out from the name each time, so the name alone decides whether this is the one-shot
    // profile.
    f.derived("isOneShot", &PlayerProfile::isOneShot);
}
