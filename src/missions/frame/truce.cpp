#include "missions/frame/truce.h"

#include "missions/frame/mission_helper_controller.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"

Truce::Truce() {
    std::vector<ShipController*> fighters = MissionHelperController::units().units(Faction::Enemy);
    if (ShipController* flagship = MissionHelperController::playerInstance()) fighters.push_back(flagship);
    for (ShipController* unit : fighters)
        for (Holds* part : {&unit->steeringOff, &unit->weaponsOff, &unit->turretsOff}) part->hold(*this);
}
