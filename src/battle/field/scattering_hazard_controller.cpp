/*
 * Scatters randomly drawn templates over a disc around the middle of the field and hands them to
 * the derived class. On start the count is settled first, then all places are found, and only then
 * are the pieces created, turned at random about the upright axis and kept in a list.
 */
#include "battle/field/scattering_hazard_controller.h"

#include "combat/battle_environment_service.h"
#include "combat/battle_mission.h"
#include "engine/math/random.h"
#include "weapons/in_area.h"

/// The part of the pieces that is left below the hard difficulty.
static constexpr float normalShare = 0.65f;

void ScatteringHazardController::fields(Fields& f) {
    f("prefabTemplates", prefabTemplates);
    f("maxCount", maxCount);
    f("minSize", minSize);
    f("maxSize", maxSize);
    f("fieldSize", fieldSize);
}

bool ScatteringHazardController::isHardDifficulty() { return BattleMission::difficulty() == MissionDifficulty::Hard; }

void ScatteringHazardController::onStart() {
    // Outside a hard battle, 15 becomes 9.75 and rounds to 10. The result overwrites the field, so
    // a second run would shrink it again.
    maxCount = int(rounded(double(maxCount) * (isHardDifficulty() ? 1 : normalShare)));
    // findPlaces uses the environment service without asking whether it exists, so this check has
    // to come first.
    if (prefabTemplates.empty() || !BattleEnvironmentService::instance()) return;
    for (Vector3 place : findPlaces()) {
        SceneObject& instance = scene().instantiate(Random::pick(prefabTemplates),
                                                    {.position = place,
                                                     .rotation = aroundAxis(upward, float(Random::whole(0, 359))),
                                                     .parent = &object(),
                                                     .space = Space::World});
        setup(instance, Random::real(minSize, maxSize));
        instances.emplace_back(instance);
    }
}

/// The search gives up when it has met ships twice as often as it has places to find.
std::vector<Vector3> ScatteringHazardController::findPlaces() const {
    constexpr float safeDistance = 10;
    std::vector<Vector3> places;
    const float reach = BattleEnvironmentService::instance()->playerMoveField * fieldSize;
    // For 10 places it stops at the 20th rejection and may return fewer. Only units are looked
    // for, so pieces can overlap one another.
    for (int rejected = 0; int(places.size()) < maxCount && rejected < 2 * maxCount;) {
        Vector2 point = Random::inCircle(reach);
        if (InArea({point.x, 0, point.y}, safeDistance).units.empty()) places.push_back({point.x, 0, point.y});
        else ++rejected;
    }
    return places;
}
