#include "combat/battle_view.h"

#include "combat/battle_news.h"

static const RegisterComponent<BattleView> registeredView;
static const RegisterComponent<BattleNews> registeredNews;
