#include <gmock/gmock.h>

#include "engine/base/log.h"
#include "foundation/defaults_service.h"
#include "foundation/records/episode.h"
#include "foundation/records/fighter.h"
#include "foundation/records/fleet_rank.h"
#include "foundation/records/game_settings.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/support_power.h"

namespace defaults_test {
using namespace testing;

TEST(Defaults, AllFilesAreRead) {
    DefaultsService::init();
    EXPECT_EQ(DefaultsService::defaultShips().front().getMaxHp(), 1000);
    EXPECT_EQ(DefaultsService::defaultPlayerProfile().currentShip, "player_orca");
    EXPECT_FALSE(DefaultsService::defaultFighters().empty());
    EXPECT_FALSE(DefaultsService::defaultSupportPowers().empty());
    EXPECT_FALSE(DefaultsService::defaultFleetRanks().empty());
}
}  // namespace defaults_test
