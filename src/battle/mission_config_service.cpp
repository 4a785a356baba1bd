#include "battle/mission_config_service.h"

#include "ships/ship_instance_manager.h"

static const RegisterComponent<MissionConfigService> registered;

ShipInstanceManager& MissionConfigService::shipManager() const { return require<ShipInstanceManager>(); }
