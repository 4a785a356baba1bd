#include "battle_ui/battle_ui_repo.h"

static const RegisterComponent<BattleUIRepo> registered;

void BattleUIRepo::onCreate() {
    findDisplays();
    install();
}
