/*
 * Passes a requested chatter to the listeners of `asked`; without a service it is dropped.
 */
#include "battle/battle_chatter_service.h"

static const RegisterComponent<BattleChatterService> registered;

void BattleChatterService::play(BattleChatter chatter, float, std::optional<float>) {
    if (BattleChatterService* service = instance()) service->asked.raise(chatter);
}
