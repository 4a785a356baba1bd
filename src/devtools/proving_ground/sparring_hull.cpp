/*
 * Keeps the hit points of whatever can be shot at, measures how fast it moves so that guns can
 * lead it, and tells sides apart by layer. Guns, pilots and blasts find their victims through
 * hullsWithin.
 */
#include "devtools/proving_ground/sparring_hull.h"

#include "engine/engine.h"
#include "engine/physics/collider.h"

static const RegisterComponent<SparringHull> registered;

void SparringHull::fields(Fields& f) { f("hitPoints", hitPoints); }

void SparringHull::onStart() {
    fullHitPoints = hitPoints;
    last = transform().position();
}

void SparringHull::onPhysicsStep(float seconds) {
    Vector3 now = transform().position();
    // The exchange gives the place of the step before and stores the new one for the next.
    velocity = (now - std::exchange(last, now)) / seconds;
}

void SparringHull::hit(float damage) {
    // Further hits end here, so that broken is raised only once.
    if (destroyed()) return;
    hitPoints -= damage;
    if (destroyed()) broken.raise();
}

static bool isOurs(int layer) {
    static const int ours = layerNumber("FriendlyShip");
    return layer == ours;
}

int enemiesOf(int layer) {
    static const int ours = layerNumber("FriendlyShip"), theirs = layerNumber("EnemyShip");
    return isOurs(layer) ? theirs : ours;
}

Vector3 lightOf(int layer) { return isOurs(layer) ? Vector3{0.42f, 0.85f, 1.5f} : Vector3{1.6f, 0.42f, 0.22f}; }

bool SparringHull::isOurs() const { return ::isOurs(object().layer); }

std::vector<SparringHull*> hullsWithin(Engine& engine, int layer, Vector3 centre, float radius, Number drawnBy) {
    std::vector<SparringHull*> hulls;
    for (Collider* shape : engine.physics.overlap(centre, radius, {.layers = layer, .triggers = true, .drawnBy = drawnBy})) {
        // The collider may belong to a child, so the hull is looked for upwards; shapes without
        // one are passed over.
        auto* hull = shape->object().getInParents<SparringHull>();
        if (hull && !hull->destroyed()) hulls.push_back(hull);
    }
    return hulls;
}
