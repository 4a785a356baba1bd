#include "missions/encounters/mercenary_encounter.h"

#include "battle/battle_end_service.h"
#include "battle/mission_difficulty_service.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/marks/guest_sign.h"
#include "combat/time_scale_service.h"
#include "engine/math/random.h"
#include "missions/frame/payment.h"
#include "outlaws/outlaws_content_generator.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "weapons/provoke_faction_changer.h"

static const RegisterComponent<MercenaryEncounter> registered;

static constexpr float arrivalDistance = 200;
/// What the mercenary adds for each no, as a part of his price; and how many of them he takes.
static constexpr float priceIncreaseMultiplier = 0.2f;
static constexpr int mostRefusals = 2;
/// Damage by the player that the mercenary forgives.
static constexpr float patience = 250;

void MercenaryEncounter::fields(Fields& f) {
    EncounterController::fields(f);
    f("candidates", candidates);
    f("scenario", scenario);
    f("mercPrices", mercPrices);
    f("defaultPrice", defaultPrice);
    f("spawnDelay", spawnDelay);
}

void MercenaryEncounter::applyThreat(const OutlawsMissionControllerData& run) {
    priceMultiplier = 1 + (run.isInRun() ? std::clamp(run.threatPart(), 0.f, 0.5f) : 0);
}

int MercenaryEncounter::price() const {
    const std::string& ship = guest()->ship.prefabName;
    const int base = mercPrices.contains(ship) ? mercPrices.at(ship) : defaultPrice;
    const float scaled = std::nearbyint(priceMultiplier * float(base));
    return int(std::nearbyint(scaled * priceIncreaseMultiplier * float(playerDeclineCount) + scaled));
}

/// Won or lost, all that is left for the player to do is to leave.
static bool isSettled() { return BattleEndService::isWon() || BattleEndService::escapeAsDefeat(); }

Routine MercenaryEncounter::story() {
    co_await waitInBattle(spawnDelay);
    if (!playerInstance() || isSettled()) co_return;
    co_await arrive();
    while (isThere() && isWaiting()) {
        mark(true);
        sign().hail = "btn_hail_mercenary";
        const bool isHailed =
            co_await firstOf(sign().onHailed, until([this] { return !isThere() || !isWaiting(); })) == 0;
        if (!isThere()) co_return;
        sign().hail.clear();
        if (isHailed) co_await negotiate();
    }
    if (!isThere()) co_return;
    mark(false);
    const bool isWithoutWork = !isLeaving && guest()->faction() == Faction::Neutral;
    if (!isWithoutWork) co_return;
    isLeaving = true;
    sendAway();
}

/// The mercenary has neither been hired nor sent away, nobody has made an enemy of him, and there is a battle to fight.
bool MercenaryEncounter::isWaiting() const {
    return !isLeaving && guest()->faction() == Faction::Neutral && !isSettled();
}

Routine MercenaryEncounter::arrive() {
    std::vector<Ship> known = candidates;
    // Odd comes with the sister whom he loses in the story, and goes back for at the end of this mission.
    if (!OutlawsContentGenerator::didCompleteMission("/e0m2"))
        std::erase_if(known, [](const Ship& ship) { return ship.prefabName == "friendly_talon"; });
    Ship record = Random::pick(known);
    MissionDifficultyService::scaleMaxHpByPlayerStat(record, playerInstance()->ship.display.level);
    const Scenario words = Scenario::load(scenario);
    // In the scenario every mercenary has a face and a voice under the name of his ship.
    if (const auto* character = words.getCharacter(record.prefabName)) {
        record.display.name = character->name;
        portrait = character->imageUrl;
    }
    names["Name"] = record.display.nameOrUnknown();
    engine().sound.play("Sound/mews_bell");
    say("msg");
    co_await flyIn(record, landingPlace(playerInstance()->transform().position(), arrivalDistance));
    if (!isThere()) co_return;
    if (isWaiting()) speak("intro");
    guest()->onDamageLevelUpdate.subscribe(*this, [this](PersistentDamageLevel level) {
        if (level == PersistentDamageLevel::High) leaveWhenHurt();
    });
    auto& temper = guest()->object().add<ProvokeFactionChanger>();
    temper.newFaction = Faction::Enemy;
    temper.dmgThreshold = patience;
    temper.onProvokeFactionChanged.subscribe(*this, [this](Faction) {
        guest()->setNpcEnabled(*this, true);
        guest()->turretsOff.set(*this, false);
    });
}

void MercenaryEncounter::speak(const std::string& line) { say(line, portrait); }

/// The first time the mercenary says who he is, and later what he thinks of a no.
std::string MercenaryEncounter::greeting(const Scenario& words) const {
    const std::string& ship = guest()->ship.prefabName;
    if (playerDeclineCount == 0) return words.getCharacter(ship) ? ship : Scenario::start;
    const std::string kind = playerDeclineCount == 1 ? "price_increase" : "final_offer";
    std::vector<std::string> blocks;
    for (const Scenario::ContentBlock& block : words.contentBlocks)
        if (block.currentId == kind + "@" + ship || block.currentId.starts_with(kind + "_"))
            blocks.push_back(block.currentId);
    return blocks.empty() ? Scenario::start : Random::pick(blocks);
}

Routine MercenaryEncounter::negotiate() {
    const Scenario words = Scenario::load(scenario);
    Conversation talk(words);
    const int wanted = price();
    talk.namesPrices = true;
    talk.names["Name"] = names["Name"];
    talk.names["Price"] = priceTag(wanted);
    talk.onContentBlock.subscribe(talk, [this, &words](Scenario::ContentBlock& block) {
        if (const auto* himself = words.getCharacter(guest()->ship.prefabName); himself && block.speakerCharacter)
            block.speakerCharacter = *himself;
    });
    // Else the fight would go on while he reads, and he could do nothing in it.
    TimeScaleService::freezeTime(talk);
    co_await talk.play(greeting(words));
    // The battle may have been settled in the frame in which he hailed; and who skips the words has not said no.
    if (!isThere() || !isWaiting() || talk.isSkipped()) co_return;
    if (talk.passed("choice_confirm_yes")) payInBattle(wanted, [this] { hire(); });
    if (!talk.passed("choice_confirm_no") || ++playerDeclineCount <= mostRefusals) co_return;
    co_await talk.play("insult@" + guest()->ship.prefabName);
    if (!isThere()) co_return;
    isLeaving = true;
    sendAway();
}

void MercenaryEncounter::hire() {
    speak("confirm");
    ShipController& unit = *guest();
    unit.setFaction(Faction::Friendly);
    unit.turretsOff.set(*this, false);
    unit.toggleAllShipBehaviors(*this, true);
    unit.setNpcEnabled(*this, true);
    MissionDifficultyService::applyToUnit(unit);
}

void MercenaryEncounter::leaveWhenHurt() {
    if (std::exchange(isLeaving, true)) return;
    if (guest()->faction() == Faction::Friendly) speak("escape");
    sendAway();
}
