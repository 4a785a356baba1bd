#include "ships/hull/obstacle_controller.h"
#include "weapons/missiles/projectile_controller.h"

/// Lands, and becomes a mine. A ship that it meets on its way is only grazed, and keeps it from landing.
class MineProjectileController : public ProjectileController {
public:
    /// The template of the mine, which is as strong as the missile's record says.
    std::string mineTemplate;
    float directImpactDmgMultiplier = 0.2f;

    void fields(Fields& f) override {
        ProjectileController::fields(f);
        f("mineTemplate", mineTemplate);
        f("directImpactDmgMultiplier", directImpactDmgMultiplier);
    }
    void onStart() override {
        ProjectileController::onStart();
        minDamage = projectile.minDamage;
        maxDamage = projectile.maxDamage;
        projectile.minDamage *= directImpactDmgMultiplier;
        projectile.maxDamage *= directImpactDmgMultiplier;
    }

protected:
    void onHasReachedTarget() override {
        ObstacleController& laid = ObstacleController::lay(mineTemplate, transform().position(), faction());
        laid.obstacle.minDamage = minDamage;
        laid.obstacle.maxDamage = maxDamage;
        laid.obstacle.critChance = projectile.critChance;
        laid.obstacle.critMultiplier = projectile.critMultiplier;
        laid.resize(projectile.explosionRadius);
        object().destroy();
    }

private:
    /// The damage of the mine.
    float minDamage = 0, maxDamage = 0;
};
static const RegisterComponent<MineProjectileController> registered;
