/*
 * Keeps the installed screen in one plain pointer, and answers with a shared default while there
 * is none.
 */
#include "combat/battle_screen.h"

static BattleScreen* installed = nullptr;

BattleScreen& BattleScreen::current() {
    static BattleScreen none;
    return installed ? *installed : none;
}

void BattleScreen::install() { installed = this; }

BattleScreen::~BattleScreen() {
    // A newer screen may have taken the place meanwhile, and must keep it.
    if (installed == this) installed = nullptr;
}
