/*
 * Registers BattleNews as a component during static initialisation; its events are in the header.
 */
#include "combat/battle_news.h"

static const RegisterComponent<BattleNews> registered;
