#include "combat/battle_chatter_service.h"

#include "combat/battle_stage.h"
#include "engine/math/random.h"

static const RegisterComponent<BattleChatterService> registered;

using namespace ChatterInfo;

/// Seconds: at the start of a battle, and after each line of a situation.
static constexpr float openingSilence = 5, minChatterInterval = 1.5f, maxChatterInterval = 4;

void BattleChatterService::onStart() { opening = clock().gameSeconds + openingSilence; }

void BattleChatterService::play(BattleChatter chatter, float volume, std::optional<float> nextInterval) {
    if (BattleChatterService* service = instance()) service->tryPlay(chatter, volume, nextInterval);
}

void BattleChatterService::tryPlay(BattleChatter chatter, float volume, std::optional<float> nextInterval) {
    double now = clock().gameSeconds;
    bool isQuiet = now <= opening || engine().sound.playing(line) || now < silentUntil[chatter.situation];
    if (!enabled() || isQuiet || !BattleStage::isFought()) return;

    std::vector<Speaker> speakers{chatter.speaker};
    if (chatter.speaker == Speaker::Any) speakers = {Speaker::PlayerShip, Speaker::FighterGroup};
    for (Speaker speaker : speakers) {
        std::string clip = "Voices/" + nameOf(speaker) + "/" + nameOf(chatter.situation);
        line = engine().sound.play(clip, {.channel = SoundChannel::Voices, .volume = volume});
        if (!line) continue;
        silentUntil[chatter.situation] =
            now + nextInterval.value_or(Random::real(minChatterInterval, maxChatterInterval));
        return onSaid.raise(chatter, clip);
    }
}
