/*
 * Turns the statistics in the player's profile into rows of icon, title and finished text.
 * onEnable calls bind, which reads the profile and puts the groups into two profile columns and
 * one Outlaws list. The group functions just read the record they are given, so the figures are as
 * fresh as the last time the screen was enabled. Numbers become text here, and the rows carry no
 * raw values.
 */
#include "menus/stats_ui_controller.h"

#include <algorithm>

#include "engine/interface/values.h"
#include "foundation/defaults_service.h"
#include "foundation/find_by.h"
#include "foundation/helpers/string_extensions.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/projectile.h"
#include "foundation/saves/prefs_service.h"

static const RegisterComponent<StatsUIController> registered;

void StatItem::fields(Fields& f) {
    f("icon", icon);
    f("title", title);
    f("value", value);
    f("best", best);
}

void StatsModel::fields(Fields& f) {
    f("tab", tab);
    f("profileLeft", profileLeft);
    f("profileRight", profileRight);
    f("outlaws", outlaws);
}

StatsUIController::StatsUIController() : UIController("Stats") { on("back", &StatsUIController::back); }

// Whoever sets the callback decides what going back does, and the object then stays unless the
// callback removes it.
void StatsUIController::back() { onBackButtonPressed ? onBackButtonPressed() : object().destroy(); }

void StatsUIController::onEnable() {
    // Bound before the base class enables the screen, so the rows are there from the start and are
    // rebuilt at each opening.
    bind();
    UIController::onEnable();
}

// Covers both a favourite that was not found and one whose name is empty.
static std::string orNotAvailable(const std::string& text) { return text.empty() ? "title_not_available" : text; }

/// With one decimal at most: "1,250.5", "80".
static std::string decimal(double number) {
    std::string text = ui::formatted(number, "0.0,");
    // A whole number comes out as "80.0", and its last two characters are cut.
    return text.ends_with(".0") ? text.substr(0, text.size() - 2) : text;
}

using Group = std::vector<StatItem>;

static Group timeAndShips(const PlayerStats& stats) {
    // Game time is kept in seconds: 5400 is shown as 1.5 hours.
    constexpr double hour = 3600;
    // Null when no default ship has that prefab name, so the rows below check it before they read
    // from it.
    const Ship* ship = findBy(DefaultsService::defaultShips(), stats.favoriteShip(), &Ship::prefabName);
    return {{"clock", "stat_playTime",
             DefaultsService::getDefaultString("stat_hours", {decimal(stats.totalGametime / hour)})},
            {"hull", "stat_favorite_ship", orNotAvailable(ship ? ship->display.shipClass.current() : "")},
            {"fleet_rank", "stat_favorite_ship_class",
             orNotAvailable(ship ? Ship::DisplayStats::getTypeLabel(ship->display.type) : "")},
            {"loot", "stat_pickups", std::to_string(stats.pickupsCollected)}};
}

static Group kills(const PlayerStats& stats) {
    // These rows leave best empty; it is the Outlaws rows that fill it.
    return {{"bounty", "stat_kills_ship", std::to_string(stats.enemyShipKills)},
            {"launch", "stat_kills_strikecraft", std::to_string(stats.enemyFighterKills)},
            {"mission_base_defense", "stat_kills_structure", std::to_string(stats.structureKills)},
            {"cross", "stat_escape_pods_destroyed", std::to_string(stats.escapePodKills)},
            {"escape_pod", "stat_escape_pods_captured", std::to_string(stats.escapePodsCaptured)}};
}

static Group missiles(const PlayerStats& stats) {
    const Projectile* missile =
        findBy(DefaultsService::defaultProjectiles(), stats.favoriteProjectile(), &Projectile::prefabName);
    const int fired = stats.totalProjectilesFired();
    // The divisor is at least 1, so a player who has fired nothing causes no division by zero. The
    // result is capped at 1: 30 hits of 40 fired give 75%, and 45 of 40 would give 100%.
    const double accuracy = std::min(1., double(stats.projectileHits) / std::max(1, fired));
    return {{"accuracy", "stat_msl_accuracy", decimal(accuracy * 100) + "%"},
            {"ammunition", "stat_msl_fired", std::to_string(fired)},
            {"critical", "stat_msl_intercepted", std::to_string(stats.projectilesIntercepted)},
            {"star", "stat_msl_favorite", orNotAvailable(missile ? missile->display.names.current() : "")},
            {"combo", "stat_msl_combo", std::to_string(stats.highestCombo)}};
}

static Group damage(const PlayerStats& stats) {
    return {{"shoot", "stat_dmg_hull", decimal(stats.damageDealt)},
            {"armour", "stat_dmg_armor", decimal(stats.armorDamageDealt)},
            {"subsystem_reactor", "stat_dmg_subsystems", decimal(stats.subsystemDamageDealt)},
            {"disabled", "stat_subsystems_disabled", std::to_string(stats.subsystemsDisabled)},
            {"impaired", "stat_subsystems_impaired", std::to_string(stats.subsystemsImpaired)},
            {"threat", "stat_armor_broken", std::to_string(stats.armorsBroken)},
            {"hit_points", "stat_dmg_received", decimal(stats.damageTaken)}};
}

static Group outlawsRuns(const OutlawsStats& stats) {
    using StringExtensions::formatAsCurrency;
    // Bound by position, so the order of the members in OutlawsStats decides which is which;
    // swapping them there would exchange the two figures here.
    const auto& [best, lifetime] = stats;
    // The lifetime total becomes the value, and the best run stands beside it. Inside the lambda
    // the parameter best hides the record of the same name.
    auto counted = [](const char* icon, const char* title, int total, int best) {
        return StatItem{icon, title, std::to_string(total), std::to_string(best)};
    };
    // Repair costs come from the lifetime record alone, so their best text stays empty.
    return {counted("waypoint", "stat_location", lifetime.missions, best.missions),
            counted("bounty", "stat_bounties", lifetime.sectors, best.sectors),
            counted("critical", "stat_kills", lifetime.shipKills, best.shipKills),
            counted("objective_done", "stat_mission_complete", lifetime.completeMissions, best.completeMissions),
            {"money", "stat_revenue", formatAsCurrency(lifetime.earnings), formatAsCurrency(best.earnings)},
            {"repair", "stat_repair_cost", formatAsCurrency(lifetime.repairCosts), ""}};
}

void StatsUIController::bind() {
    const PlayerProfile& profile = PrefsService::playerProfile();
    model.profileLeft = {timeAndShips(profile.stats), kills(profile.stats)};
    model.profileRight = {missiles(profile.stats), damage(profile.stats)};
    model.outlaws = outlawsRuns(profile.outlaws);
}
