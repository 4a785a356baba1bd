#include "battle/battle_tracking_service.h"

static const RegisterComponent<BattleTrackingService> registered;
