/*
 * Registers the component, whose state is plain fields that others set and read.
 */
#include "foundation/scenes/game_session.h"

static const RegisterComponent<GameSession> registered;
