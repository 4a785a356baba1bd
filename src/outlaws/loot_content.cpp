/*
 * Decides what enemies leave behind and what a run pays at its end. generateLoot takes the ships
 * one by one: it first draws the money, module and turret pickups, if wanted, and then settles the
 * other supplies, so that what stays among those is certain. The amounts of money and the rewards
 * of the session are worked out separately from the mode, the modifiers and the counts of the run.
 */
#include "engine/math/random.h"
#include "outlaws/outlaws_content_generator.h"

using OutlawsGameModeExtensions::isHardMode;

namespace OutlawsContentGenerator {

/// How likely an enemy carries something of worth. Outside of the hard modes only high risk gives any.
struct DropChance {
    float onHard, inOneShot, moreAtHighRisk;

    float in(OutlawsGameMode mode, bool isHighRisk) const {
        // A mode other than OneShot and Hard starts from 0. For modules, a one-shot run at high
        // risk gives 0.26 + 0.1 = 0.36.
        float usual = mode == OutlawsGameMode::OneShot ? inOneShot : mode == OutlawsGameMode::Hard ? onHard : 0;
        return isHighRisk ? usual + moreAtHighRisk : usual;
    }
};
static constexpr DropChance moneyChance{0.5f, 0.5f, 0.25f}, moduleChance{0.01f, 0.26f, 0.1f},
    turretChance{0.02f, 0.27f, 0.15f};
/// How likely a common turret becomes an uncommon one.
static constexpr DropChance betterTurretChance{0.1f, 0.2f, 0};
/// How much likelier supplies are outside of the hard modes.
static constexpr float kindness = 0.15f;

static constexpr int leastMoney = 5000, mostMoney = 15000;
static constexpr double hardMoneyFactor = 1.5, highRiskMoneyFactor = 1.25;

static constexpr int BONUS_MONEY_PER_SECTOR = 10000, BONUS_MONEY_PER_KILL = 200, BONUS_MONEY_PER_MISSION = 3500;
static constexpr int BONUS_UPGRADE_KITS_PER_SECTOR = 1;
static constexpr float hardRunFactor = 1.2f;

static void addDrop(Ship& ship, const std::string& pickup, float chance) {
    auto& items = ship.lootLoadout.items;
    // A pickup that the ship has already gets a higher chance and is not drawn here; one that it
    // lacks is drawn at once and then entered as certain.
    if (items.contains(pickup)) items[pickup].chance += chance;
    else if (Random::chance(chance)) items[pickup] = {.chance = 1, .count = 1};
}

void generateLootMoneyDrop(Ship& ship, float chance) { addDrop(ship, Loot::moneyPickup, chance); }
void generateLootModuleDrop(Ship& ship, float chance) { addDrop(ship, Loot::modulePickup, chance); }

void generateLootTurretDrop(Ship& ship, float chance, OutlawsGameMode mode) {
    addDrop(ship, Loot::turretPickup, chance);
    auto& items = ship.lootLoadout.items;
    // This has to come before the lookup by [], which would put a turret aboard that was not
    // drawn.
    if (!items.contains(Loot::turretPickup)) return;
    auto& rarity = items[Loot::turretPickup].minRarity;
    if (rarity == ItemRarity::Common && Random::chance(betterTurretChance.in(mode, false)))
        rarity = ItemRarity::Uncommon;
}

/// Draws the supplies of a ship: each is aboard for certain afterwards, or not at all.
static void settleSupplies(Loot& loot, float bonus) {
    for (const std::string& pickup : loot.prefabNames()) {
        // These three keep the chance they have, with or without reward pickups.
        if (pickup == Loot::moneyPickup || pickup == Loot::modulePickup || pickup == Loot::turretPickup) continue;
        if (Random::chance(loot.items[pickup].chance + bonus)) loot.items[pickup].chance = 1;
        else loot.items.erase(pickup);
    }
}

void generateLoot(std::span<Ship> ships, OutlawsGameMode mode, const Modifiers& modifiers, bool withRewardPickups) {
    bool isHighRisk = has(modifiers, Outlaws::Modifier::HighRisk);
    for (Ship& ship : ships) {
        if (withRewardPickups) {
            generateLootMoneyDrop(ship, moneyChance.in(mode, isHighRisk));
            generateLootModuleDrop(ship, moduleChance.in(mode, isHighRisk));
            generateLootTurretDrop(ship, turretChance.in(mode, isHighRisk), mode);
        }
        settleSupplies(ship.lootLoadout, isHardMode(mode) ? 0 : kindness);
    }
}

std::pair<int, int> generateMoneyPickupAmount(OutlawsGameMode mode, const Modifiers& modifiers) {
    double factor = (isHardMode(mode) ? hardMoneyFactor : 1) *
                    (has(modifiers, Outlaws::Modifier::HighRisk) ? highRiskMoneyFactor : 1);
    // In a hard mode at high risk the factor is 1.5 * 1.25 = 1.875, which gives 9375 to 28125.
    return {int(rounded(leastMoney * factor)), int(rounded(mostMoney * factor))};
}

std::vector<Reward> generateSessionRewards(const Outlaws::Session& run) {
    float factor = isHardMode(run.gameMode) ? hardRunFactor : 1;
    int money = run.totalSectors * BONUS_MONEY_PER_SECTOR + run.shipKills * BONUS_MONEY_PER_KILL +
                run.completeMissions * BONUS_MONEY_PER_MISSION;
    int kits = run.totalSectors * BONUS_UPGRADE_KITS_PER_SECTOR;
    // int() cuts the fraction off: two sectors, ten kills and four missions make 36000, or 43200
    // in a hard mode, but the 2 kits become 2.4 and stay 2.
    return {Reward(ResourceType::MoneyBonus, int(factor * float(money))),
            Reward(ResourceType::UpgradeKit, int(factor * float(kits)))};
}

}  // namespace OutlawsContentGenerator
