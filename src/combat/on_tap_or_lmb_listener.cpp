/*
 * Registers OnTapOrLMBListener as a component during static initialisation; it has no other code
 * here.
 */
#include "combat/on_tap_or_lmb_listener.h"

static const RegisterComponent<OnTapOrLMBListener> registered;
