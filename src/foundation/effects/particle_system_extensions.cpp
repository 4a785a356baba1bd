/*
 * Gathers the players that have an effect, on an object and its active descendants, and then asks
 * or commands each of them. The list is collected anew in every call, so children switched on or
 * off in between are respected. The times come from the effects' data, not from what is playing.
 */
#include "foundation/effects/particle_system_extensions.h"

#include <algorithm>

#include "engine/effects/effect.h"
#include "engine/effects/effect_player.h"

/// Templates are never active, so each object's own switch counts.
static void collect(const SceneObject& object, std::vector<EffectPlayer*>& found) {
    for (auto& component : object.components())
        if (auto* player = castTo<EffectPlayer>(*component); player && !player->effect.empty()) found.push_back(player);
    // An inactive child is passed over with all that is below it. The object first asked about is
    // not checked, so a template can be measured.
    for (auto& child : object.children())
        if (child->activeSelf()) collect(*child, found);
}

static std::vector<EffectPlayer*> playersOf(const SceneObject& object) {
    std::vector<EffectPlayer*> found;
    collect(object, found);
    return found;
}

static float longest(const SceneObject& object, float (*seconds)(const fx::Effect&)) {
    float result = 0;
    // A faster player shortens its time: 2 seconds at speed 2 count as 1. Without players the
    // result is 0.
    for (const EffectPlayer* player : playersOf(object))
        result = std::max(result, seconds(fx::effect(player->effect)) / player->speed);
    return result;
}

namespace ParticleSystemExtensions {

float getMaxDelayInChildren(const SceneObject& object) {
    return longest(object, [](const fx::Effect& effect) { return effect.moment; });
}

float getMaxDurationInChildren(const SceneObject& object) {
    // Each effect is measured from its own moment: at speed 1, lengths of 3 and 3 with moments at
    // 1 and 2 give 2.
    return longest(object, [](const fx::Effect& effect) { return effect.length - effect.moment; });
}

float getMaxLifetimeInChildren(const SceneObject& object) {
    return longest(object, [](const fx::Effect& effect) { return effect.fading; });
}

void play(const SceneObject& object) {
    for (EffectPlayer* player : playersOf(object)) player->play();
}

void stop(const SceneObject& object) {
    for (EffectPlayer* player : playersOf(object)) player->stop();
}

void clear(const SceneObject& object) {
    for (EffectPlayer* player : playersOf(object)) player->clear();
}

bool isPlaying(const SceneObject& object) { return std::ranges::any_of(playersOf(object), &EffectPlayer::playing); }
bool isVisible(const SceneObject& object) { return std::ranges::any_of(playersOf(object), &EffectPlayer::visible); }

}  // namespace ParticleSystemExtensions
