/*
 * Registers BattleView as a component during static initialisation; what it holds is in the
 * header.
 */
#include "combat/battle_view.h"

static const RegisterComponent<BattleView> registered;
