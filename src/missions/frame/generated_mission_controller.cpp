/*
 * Adds to the mission helper two numbers read from the map, loot for ships on Hard, and a wave
 * counter that follows the EnemyWaves component through its event.
 */
#include "missions/frame/generated_mission_controller.h"

#include "battle_ui/displays/objective_ui_controller.h"
#include "engine/engine.h"
#include "foundation/defaults_service.h"
#include "missions/frame/enemy_waves.h"
#include "outlaws/outlaws_content_generator.h"

void GeneratedMissionController::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("threatAdjust", threatAdjust);
    f("bossRewardAdjust", bossRewardAdjust);
}

Ship GeneratedMissionController::withPrizes(Ship record, float moduleChance, float turretChance) {
    // The record is a copy: on other difficulties it goes back unchanged, and the caller's own is
    // never touched.
    if (mission().difficulty != MissionDifficulty::Hard) return record;
    OutlawsContentGenerator::generateLootModuleDrop(record, moduleChance);
    OutlawsContentGenerator::generateLootTurretDrop(record, turretChance);
    return record;
}

void GeneratedMissionController::countWaves() {
    auto& waves = require<EnemyWaves>();
    // Copied into the subscription below, because it is needed long after this call has returned.
    auto show = [&waves] {
        if (auto* list = ObjectiveUIController::instance())
            list->setProgress(DefaultsService::getDefaultString("title_wave") + " " +
                              std::to_string(waves.currentEnemyWave) + "/" + std::to_string(waves.enemyWaves));
    };
    if (waves.currentEnemyWave > 0) show();  // those who wait for the player
    waves.onWaveSpawned.subscribe(*this, [this, &waves, show](const EnemyWaves::Ships&) {
        // A count of 1 only sets the text; from 2 on there is a sound as well.
        if (waves.currentEnemyWave > 1) engine().sound.play("Sound/ui_wave", {.channel = SoundChannel::Interface});
        show();
    });
}
