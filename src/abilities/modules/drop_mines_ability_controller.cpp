#include "abilities/modules/ability_controller.h"
#include "engine/math/random.h"
#include "ships/hull/obstacle_controller.h"
#include "ships/ship_controller.h"

/// The ship runs, and leaves a trail of mines behind, all of one kind.
class DropMinesAbilityController : public AbilityController {
public:
    /// The kinds of mines, of which one is drawn for each use.
    std::vector<std::string> mineTemplates;
    /// How many mines follow the first one, evenly over the time of a use.
    int spawnCount = 4;
    float speedBonusScale = 1;

    void fields(Fields& f) override {
        AbilityController::fields(f);
        f("mineTemplates", mineTemplates);
        f("spawnCount", spawnCount);
        f("speedBonusScale", speedBonusScale);
    }

protected:
    StatChanges changesWhileActive() const override {
        constexpr float leastSpeed = 0.25f;
        StatChanges changes = whileActive;
        changes.add[BuffType::ForwardSpeed] += speedBonus(leastSpeed) * speedBonusScale;
        return changes;
    }
    Routine perform() override {
        const Afterburner hurry(ship());
        const std::string mine = mineTemplates.empty() ? "" : Random::pick(mineTemplates);
        const int intervals = std::max(spawnCount, 1);
        for (int laid = 0; laid <= intervals; ++laid) {
            if (laid > 0) co_await seconds(duration() / float(intervals));
            if (!mine.empty() && spawnCount > 0) ObstacleController::lay(mine, astern(), ship().faction());
        }
    }

private:
    Vector3 astern() const {
        constexpr float gap = 3;
        const Transform& hull = ship().transform();
        const Vector3 place = hull.position() - hull.forward() * (ship().extent().z + gap);
        return {place.x, 0, place.z};
    }
};
static const RegisterComponent<DropMinesAbilityController> registered;
