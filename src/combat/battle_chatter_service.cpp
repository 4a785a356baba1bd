#include "combat/battle_chatter_service.h"

#include "combat/battle_stage.h"
#include "combat/player_command.h"

static const RegisterComponent<BattleChatterService> registered;

using namespace ChatterInfo;

/// Seconds: at the start of a battle, and after each line of a situation.
static constexpr float openingSilence = 5, minChatterInterval = 6, maxChatterInterval = 12;

void BattleChatterService::onStart() { opening = {clock(), openingSilence}; }

void BattleChatterService::play(BattleChatter chatter, float volume, std::optional<float> nextInterval) {
    if (BattleChatterService* service = instance()) service->tryPlay(chatter, volume, nextInterval);
}

/// Whether the crews may speak now: while the battle is fought. Only the call to battle comes just before that.
static bool isTimeFor(Situation situation) {
    const BattleStage* stage = BattleStage::instance();
    const bool isCalled =
        situation == Situation::CombatStart && stage && stage->currentState() == BattleState::WillStart;
    return isCalled || BattleStage::isFought();
}

/// Those who may say a line, in the order in which they are asked.
static std::vector<Speaker> speakersFor(Speaker wanted, std::minstd_rand& dice) {
    if (wanted != Speaker::Robot && !PlayerCommand::current().hasFighters()) return {Speaker::PlayerShip};
    if (wanted != Speaker::Any) return {wanted};
    if (std::bernoulli_distribution()(dice)) return {Speaker::FighterGroup, Speaker::PlayerShip};
    return {Speaker::PlayerShip, Speaker::FighterGroup};
}

void BattleChatterService::tryPlay(BattleChatter chatter, float volume, std::optional<float> nextInterval) {
    const bool isOpening = !opening.isDue(clock()) && chatter.situation != Situation::CombatStart;
    const bool isQuiet = isOpening || engine().sound.playing(line) || !silentUntil[chatter.situation].isDue(clock());
    if (!enabled() || isQuiet || !isTimeFor(chatter.situation)) return;
    for (Speaker speaker : speakersFor(chatter.speaker, dice)) {
        const std::string clip = "Voices/" + nameOf(speaker) + "/" + nameOf(chatter.situation);
        line = engine().sound.play(clip, {.channel = SoundChannel::Voices, .volume = volume});
        if (!line) continue;
        std::uniform_real_distribution interval(minChatterInterval, maxChatterInterval);
        silentUntil[chatter.situation] = {clock(), nextInterval ? *nextInterval : interval(dice)};
        return onSaid.raise(chatter, clip);
    }
}
