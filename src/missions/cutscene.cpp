#include "missions/cutscene.h"

#include "battle/player_input.h"

Cutscene::Cutscene() {
    running.hold(*this);
    togglePlayerInput(*this, false);
}
