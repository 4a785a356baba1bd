#include "missions/encounters/merchant_encounter.h"

#include "battle/background_music_service.h"
#include "battle/battle_end_service.h"
#include "battle/field/pickup_bundle_controller.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "battle_ui/marks/guest_sign.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_news.h"
#include "engine/math/random.h"
#include "engine/time/tween.h"
#include "missions/frame/payment.h"
#include "missions/generated/outlaws_mission_controller.h"
#include "ships/flight/ship_movement_controller.h"
#include "ships/ship_controller.h"

static const RegisterComponent<MerchantEncounter> registered;

/// How far from the player the merchant lands, and how far from himself he throws what he has sold.
static constexpr float arrivalDistance = 100, handingDistance = 50;
/// Room around the merchant in the picture, so that nothing at the edge of the screen lies over him.
static constexpr float roomAroundStall = 60;

/// Seconds for which others still speak when the battle is won.
static constexpr double wordOfVictory = 3;

/// Something that the merchant sells, known by the name of its price. What is bought by the dozen is a tenth cheaper.
struct MerchantEncounter::Offer {
    std::string price, block;
    std::string pickup;
    int count, listPrice;
    bool isOnNormalOnly = false;
};

const std::vector<MerchantEncounter::Offer>& MerchantEncounter::offers() {
    static const std::vector<Offer> all{{"Cost_RepairKit_1", "buy_repair_kit", "pickup_health", 1, 7500},
                                        {"Cost_RepairKit_2", "buy_repair_kit_2", "pickup_health", 2, 13500, true},
                                        {"Cost_UpgradeKit_1", "buy_upgrade_kit", "pickup_upgrade_kit", 1, 50000},
                                        {"Cost_UpgradeKit_3", "buy_upgrade_kit_3", "pickup_upgrade_kit", 3, 135000},
                                        {"Cost_LootBundle_1", "buy_loot_bundle", "pickup_bundle", 1, 20000}};
    return all;
}

void MerchantEncounter::applyThreat(const OutlawsMissionControllerData& run) {
    priceMultiplier = run.isInRun() ? std::clamp(run.threatPart(), 0.75f, 1.f) : 0.75f;
}

/// Nobody needs a repair kit for a ship that is whole, or will be by the others that he gets with it or has bought.
bool MerchantEncounter::isOfUse(const Offer& offer) const {
    const float hullMended = engine().templates.find(offer.pickup)->require<PickupController>().hullMended();
    if (hullMended == 0) return true;
    float coming = hullMended * float(offer.count - 1);
    for (const PickupController* drifting : scene().all<PickupController>())
        if (drifting->isPaidFor) coming += drifting->hullMended();
    return playerInstance() && PickupController::needsRepairs(*playerInstance(), coming);
}

int MerchantEncounter::priceOf(const std::string& price) const {
    for (const Offer& offer : offers())
        if (offer.price == price && !soldOutItems.contains(price) && (!offer.isOnNormalOnly || isNormalDifficulty()) &&
            isOfUse(offer))
            return int(std::nearbyint(float(offer.listPrice) * priceMultiplier));
    return 0;
}

Routine MerchantEncounter::story() {
    while (!BattleEndService::escapeAsVictory()) {
        if (BattleEndService::escapeAsDefeat()) co_return;
        co_await nextFrame();
    }
    std::optional<Hold> expected;
    if (auto* wayOut = EscapeTimerUIController::instance()) expected.emplace(wayOut->guestExpected);
    co_await seconds(1);
    co_await arrive();
    while (isThere()) {
        co_await until([this] { return !isThere() || isOpen(); });
        if (!isThere()) co_return;
        sign().hail = "btn_hail_merchant";
        const bool isHailed = co_await firstOf(sign().onHailed, until([this] { return !isThere() || !isOpen(); })) == 0;
        if (isThere()) sign().hail.clear();
        if (isHailed) co_await trade();
    }
}

Routine MerchantEncounter::arrive() {
    if (auto* script = scene().first<OutlawsMissionController>()) script->removeMission();
    presentObjectives({});
    sendEnemiesAway();
    if (auto* music = BackgroundMusicService::instance()) {
        music->ignoreIntensity = true;
        music->stopCurrentMusic();
    }
    co_await seconds(wordOfVictory);
    if (!playerInstance()) co_return;
    Ship record = *Ship::named("friendly_merchant");
    record.display.name = getMissionStringRes("title");
    engine().sound.play("Sound/merchant_bell");
    say("intro");
    co_await flyIn(record, landingPlace(playerInstance()->transform().position(), arrivalDistance));
    if (auto* camera = BattleCameraService::instance(); camera && isThere())
        camera->setupPlayerAndTarget(&guest()->object(), true, roomAroundStall);
}

bool MerchantEncounter::isOpen() const {
    return guest()->faction() != Faction::Enemy && !guest()->movementController()->isMoving();
}

Routine MerchantEncounter::trade() {
    if (scenario.empty()) scenario = Scenario::anyOf("outlaws_merchant_scenario");
    Prices prices;  // as the player has read them: his hull may mend meanwhile
    Conversation talk(scenario);
    talk.canSkip = talk.retainHistory = false;
    talk.onContentBlock.subscribe(talk, [this, &talk, &prices](Scenario::ContentBlock& block) {
        if (block.currentId != "buy") return void(showOffers(talk, block, {}));
        prices.clear();
        for (const Offer& offer : offers())
            if (const int price = priceOf(offer.price); price > 0) prices[offer.price] = price;
        if (!showOffers(talk, block, prices)) block.text = getMissionStringRes(oneOf("sold_out"));
    });
    co_await talk.play();
    for (const Offer& offer : offers())
        if (talk.last() == offer.block && isThere()) payInBattle(prices[offer.price], [&] { hand(offer); });
}

/// The merchant throws what he has sold to the player's side of him, and an arrow leads there: who has paid sees it
/// come.
void MerchantEncounter::hand(const Offer& offer) {
    constexpr float spread = 50;
    constexpr double flightSeconds = 0.8, signSeconds = 4;
    soldOutItems.insert(offer.price);
    if (!playerInstance()) return;
    const Vector3 from = guest()->transform().position(), way = playerInstance()->transform().position() - from;
    const Vector3 towards = normalized({way.x, 0, way.z});
    for (int i = 0; i < offer.count; ++i) {
        auto& goods = scene().instantiate(offer.pickup, {.position = from}).require<PickupController>();
        const Vector3 to = BattleEnvironmentService::current().getClosestPointInPlayerMoveField(
            from + aroundAxis(upward, Random::real(-spread, spread)) * towards * handingDistance);
        over(goods, flightSeconds, [&goods, from, to](float part) {
            goods.transform().setPosition(glm::mix(from, to, along(Curve::CubicOut, part)));
        });
        goods.isPlayerOnly = goods.isLeftByAllies = true;  // the merchant himself is nearest
        goods.isPaidFor = true;
        goods.object().add<GuestSign>().isPointedAt = true;
        auto* crate = goods.get<PickupBundleController>();
        if (!crate) {
            BattleNews::current().onSign.raise(to, getMissionStringRes("goods"), signSeconds);
            continue;
        }
        std::vector<LootDrop> contents{{Loot::moneyPickup}};
        if (Random::chance(0.5f)) contents.push_back({Loot::modulePickup});
        if (Random::chance(0.25f))
            contents.push_back({Loot::turretPickup, Loot::Turret::rollRarity(ItemRarity::Common)});
        crate->setup(contents);
    }
}
