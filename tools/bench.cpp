// What the game costs. What counts are ratios within one run: a battle beside the bare physics of the same bodies, and how it
// grows with the number of ships. Processor time, so that a busy machine does not matter much.

#include <btBulletDynamicsCommon.h>

#include <cstdio>
#include <ctime>

#include "battle/battle_environment_service.h"
#include "battle/battle_state_service.h"
#include "battle/battle_tracking_service.h"
#include "battle/mission_config_service.h"
#include "engine/base/log.h"
#include "engine/drawing/model_renderer.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/window.h"
#include "engine/effects/effect_player.h"
#include "engine/effects/picture.h"
#include "engine/engine.h"
#include "engine/files/file_queue.h"
#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "foundation/defaults_service.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_store.h"
#include "foundation/texts/interface_texts.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_movement_controller.h"
#include "ships/ship_spawn_service.h"

/// For one call: the quietest of several goes.
static double milliseconds(int times, const std::function<void()>& work) {
    constexpr int goes = 5;
    double best = std::numeric_limits<double>::infinity();
    for (int go = 0; go < goes; ++go) {
        std::clock_t start = std::clock();
        for (int i = 0; i < times / goes; ++i) work();
        best = std::min(best, double(std::clock() - start) / CLOCKS_PER_SEC * 1000 / (times / goes));
    }
    return best;
}

static void print(const std::string& name, double value, const char* unit) { std::printf("%s: %.3g %s\n", name.c_str(), value, unit); }

/// Half a minute.
static constexpr int steps = 1800;

/// 60 ships with 8 guns each, 400 missiles and 200 rocks, or so many times that, on a field that grows with them.
struct Crowd {
    int ships = 60;
    int missiles() const { return ships * 400 / 60; }
    int rocks() const { return ships * 200 / 60; }
    Vector3 size() const {
        float edge = 500 * std::sqrt(float(ships) / 60);
        return {edge, 100, edge};
    }

    Vector3 somewhere() const { return Vector3{Random::real(-1, 1), Random::real(-1, 1), Random::real(-1, 1)} * size(); }
};

static constexpr float shipSpeed = 40, missileSpeed = 120, rockSpeed = 10;
static constexpr float hullRadius = 4, hullLength = 20, missileRadius = 0.5f, rockRadius = 6;

// ---- The bodies alone, without any game: what Bullet needs for them ----

struct BarePhysics {
    struct Moving {
        std::unique_ptr<btCollisionObject> object;
        Vector3 position, way;
    };
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
    btCapsuleShapeZ hull{hullRadius, hullLength - 2 * hullRadius};
    btSphereShape missile{missileRadius}, rock{rockRadius};
    std::vector<Moving> moving;
    Crowd crowd;

    explicit BarePhysics(Crowd c) : crowd(c) {
        world.setGravity({0, 0, 0});
        broadphase.m_deferedcollide = true;
        for (int i = 0; i < crowd.ships; ++i) {
            auto ship = std::make_unique<btRigidBody>(0, nullptr, &hull);
            ship->setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
            add(std::move(ship), i % 2 ? "FriendlyShip" : "EnemyShip", shipSpeed);
        }
        for (int i = 0; i < crowd.missiles(); ++i) {
            auto shot = std::make_unique<btCollisionObject>();
            shot->setCollisionShape(&missile);
            shot->setCollisionFlags(btCollisionObject::CF_NO_CONTACT_RESPONSE);
            add(std::move(shot), i % 2 ? "FriendlyShip" : "EnemyShip", missileSpeed);
        }
        btVector3 inertia;
        rock.calculateLocalInertia(50, inertia);
        for (int i = 0; i < crowd.rocks(); ++i) {
            auto body = std::make_unique<btRigidBody>(50, nullptr, &rock, inertia);
            Vector3 way = Random::onSphere(rockSpeed);
            body->setLinearVelocity({way.x, way.y, way.z});
            add(std::move(body), "Obstacle", 0);
        }
    }
    ~BarePhysics() {
        for (Moving& m : moving) world.removeCollisionObject(m.object.get());
    }

    void add(std::unique_ptr<btCollisionObject> object, const char* layerName, float speed) {
        Vector3 at = crowd.somewhere();
        object->setWorldTransform(btTransform(btQuaternion::getIdentity(), {at.x, at.y, at.z}));
        object->setActivationState(DISABLE_DEACTIVATION);
        int layer = layerNumber(layerName), touches = int(layersTouching(layer).bits);
        if (auto* body = btRigidBody::upcast(object.get())) world.addRigidBody(body, 1 << layer, touches);
        else world.addCollisionObject(object.get(), 1 << layer, touches);
        moving.push_back({std::move(object), at, Random::onSphere(speed / 60)});
    }

    void step() {
        Vector3 edge = crowd.size();
        for (Moving& m : moving) {
            if (m.way == Vector3{}) continue;  // moved by Bullet
            m.position += m.way;
            for (int axis = 0; axis < 3; ++axis)
                if (std::abs(m.position[axis]) > edge[axis]) m.way[axis] = std::copysign(m.way[axis], -m.position[axis]);
            m.object->setWorldTransform(btTransform(btQuaternion::getIdentity(), {m.position.x, m.position.y, m.position.z}));
        }
        world.stepSimulation(1 / 60.f, 0);
    }
};

// ---- A battle with all that the game has ----

/// Flies from one place to the next.
class BenchPilot : public Component {
public:
    Crowd crowd;
    void onPhysicsStep(float seconds) override {
        if (distance(transform().position(), destination) < shipSpeed) destination = crowd.somewhere();
        transform().turnTowards(destination, 60 * seconds);
        transform().move(transform().forward() * shipSpeed * seconds);
    }

private:
    Vector3 destination;
};

/// Looks for the nearest enemy four times a second, and turns towards it.
class BenchGun : public Component {
public:
    void onFrame(float) override {
        if (!clock().everyGameFrames(15, number())) return;
        static const int ours = layerNumber("FriendlyShip"), theirs = layerNumber("EnemyShip");
        LayerMask enemies = object().parent()->layer == ours ? theirs : ours;
        if (auto found = engine().physics.closest(transform().position(), 150, {.layers = enemies})) transform().lookAt(found->point);
    }
};

/// Flies to a place and ends there, or at the first enemy.
class BenchMissile : public Component {
public:
    float secondsLeft = 4;
    Vector3 target;
    void onPhysicsStep(float seconds) override {
        transform().turnTowards(target, 180 * seconds);
        transform().move(transform().forward() * missileSpeed * seconds);
        if ((secondsLeft -= seconds) <= 0) object().destroy();
    }
    void onContactEnter(const Contact& contact) override {
        if (contact.other.object().layer != object().layer) object().destroy();
    }
};

static const RegisterComponent<BenchPilot> pilot;
static const RegisterComponent<BenchGun> gun;
static const RegisterComponent<BenchMissile> missile;

struct Battle {
    Engine game;
    Crowd crowd;
    std::vector<Handle<SceneObject>> missiles;

    explicit Battle(Crowd c) : crowd(c), missiles(c.missiles()) {
        std::string guns;
        for (int i = 0; i < 8; ++i)
            guns += std::string(i ? "," : "") + R"("gun )" + std::to_string(i) + R"(": { "components": { "BenchGun": {} } })";
        game.templates.add("ship",
                           R"({ "components": { "RigidBody": { "kinematic": true }, "CapsuleCollider": { "radius": 4, "length": 20 },
                                        "BenchPilot": {} }, "children": { )" +
                               guns + "} }");
        game.templates.add("missile", R"({ "components": { "SphereCollider": { "isTrigger": true }, "BenchMissile": {} } })");
        game.templates.add("rock",
                           R"({ "layer": "Obstacle", "components": { "RigidBody": { "mass": 50 }, "SphereCollider": { "radius": 6 } } })");
        for (int i = 0; i < crowd.ships; ++i) place("ship", i)->get<BenchPilot>()->crowd = crowd;
        for (int i = 0; i < crowd.rocks(); ++i)
            game.scene().instantiate("rock", {.position = crowd.somewhere()}).get<RigidBody>()->setVelocity(Random::onSphere(rockSpeed));
    }

    Handle<SceneObject> place(const std::string& name, int i) {
        SceneObject& object = game.scene().instantiate(name, {.position = crowd.somewhere(), .active = false});
        object.layer = layerNumber(i % 2 ? "FriendlyShip" : "EnemyShip");
        object.setActive(true);
        return object;
    }

    /// As many missiles are always under way.
    void step() {
        for (size_t i = 0; i < missiles.size(); ++i)
            if (!missiles[i]) {
                missiles[i] = place("missile", int(i));
                missiles[i]->get<BenchMissile>()->target = crowd.somewhere();
            }
        game.runFrames(1);
    }
};

template <class World> static double stepOf(Crowd crowd) {
    Random::seed(1);
    World world(crowd);
    return milliseconds(steps, [&] { world.step(); });
}

// ---- What the game reads at its start ----

/// The first time is the one that counts.
static void printStart(const std::string& name, const std::function<void()>& read) {
    std::clock_t start = std::clock();
    read();
    print("start, " + name, double(std::clock() - start) / CLOCKS_PER_SEC * 1000, "ms");
}

static void readSaves() {
    for (SavedStoreBase* store : SavedStoreBase::all()) store->forget();
    PrefsService::init();
}

/// As if the first ship and all missiles had been called otherwise when the player saved.
static void makeSavesOlder() {
    for (std::string path : {"PlayerData/ShipData.json", "PlayerData/ProjectileData.json"}) {
        std::string text = *IOService::files().read(path);
        for (const char* old : {"player_orca", "player_missile"})
            for (size_t at = 0; (at = text.find(old, at)) != text.npos;) text[at] = 'x';
        IOService::files().write(path, text);
    }
}

static void measureStart() {
    auto usual = std::exchange(logSink, [](LogLevel, const std::string&) {});
    printStart("catalogue and texts", DefaultsService::init);
    printStart("new player", readSaves);
    printStart("saves", readSaves);
    makeSavesOlder();
    printStart("saves of an older catalogue", readSaves);
    logSink = usual;
}

// ---- The screen of a battle, with a name and a bar on each of 60 ships ----

static void measureInterface() {
    std::vector<std::string> folders = resources::templateFolders();
    folders.push_back(resources::folder() / "Interface/examples");
    Engine game(folders);
    game.interface = std::make_unique<ui::Interface>(game);
    InterfaceTexts::provide(*game.interface);
    game.scene().instantiate("battle_screen");
    game.runFrames(120);
    game.interface->paint();
    print("interface, a frame", milliseconds(600, [&] { game.runFrames(1); }), "ms");
    print("interface, a picture", milliseconds(600, [&] { game.interface->paint(); }), "ms");
}

// ---- Effects: 60 ships under fire, 100 missiles ----

static void measureEffects() {
    Engine game;
    game.effects.watched = true;
    auto carry = [&](const char* effect, Vector3 place) {
        SceneObject& object = game.scene().create(effect, {.position = place, .active = false});
        object.add<EffectPlayer>().effect = effect;
        object.setActive(true);
    };
    for (int i = 0; i < 60; ++i) {
        Vector3 ship(i % 10 * 40, 0, i / 10 * 40);
        for (int nozzle = 0; nozzle < 3; ++nozzle) carry("engine_3", ship + Vector3(nozzle, 0, 0));
        if (i % 3 == 0) carry("damage_light", ship);
    }
    for (int i = 0; i < 100; ++i) carry("missile_standard", {i * 4, 5, 0});
    int frame = 0;
    fx::Picture picture;
    auto fight = [&] {
        Vector3 place(frame % 400, 0, 50);
        for (const char* shot : {"hit_armour", "hit_armour", "hit_hull", "muzzle_cannon", "muzzle_cannon"})
            game.effects.play(shot, {.position = place});
        if (frame % 8 == 0) game.effects.play("explosion_1", {.position = place});
        if (frame++ % 60 == 0) game.effects.play("ship_death_2", {.position = place});
        game.effects.step(game.clock);
        picture.clear();
        game.effects.draw(picture);
    };
    game.runFrames(1);  // how long a frame is
    for (int i = 0; i < 300; ++i) fight();
    double cost = milliseconds(600, fight);
    print("effects, a frame with " + std::to_string(game.effects.particleCount()) + " particles", cost, "ms");
}

// ---- The picture of a battle ----

/// What the game needs to hand one over to the graphics, which here draws nothing.
static void measureDrawing() {
    setenv("GALLIUM_NOOP", "1", 1);
    const glm::ivec2 size{1920, 1080};
    Window window({.size = size, .place = Window::Place::Memory});
    Engine game;
    const char* const ships[] = {"player_orca", "player_talon", "friendly_corvette", "enemy_hawk", "enemy_raider", "enemy_condor"};
    const char* const guns[] = {"turret_gatling", "turret_cannon", "turret_rail", "turret_flak"};
    for (int i = 0; i < Crowd().ships; ++i) {
        SceneObject& ship = game.scene().create("ship", {.position = {float(i % 10) * 30 - 135, 0, float(i / 10) * 40}});
        ship.add<ModelRenderer>().model = ships[i % 6];
        game.effects.play("engine_2", {.on = ship});
        for (int g = 0; g < 8; ++g) {
            auto& gun = game.scene().create("gun", {.position = {0, 2, float(g) - 4}, .parent = &ship}).add<ModelRenderer>();
            gun.model = guns[g % 4];
            gun.materials = ships[i % 6];
            gun.turn("yaw", aroundAxis(upward, float(i + g * 20)));
        }
        if (i % 4 == 0) game.effects.play("explosion_2", {.position = ship.transform.position()});
    }
    game.runFrames(10);
    View view{.size = size};
    view.eye = {.position = {0, 90, -110}, .rotation = looking({0, -90, 200})};
    Renderer renderer(window, game);
    renderer.draw(view);
    print("submit", milliseconds(200, [&] { renderer.draw(view); }), "ms");
    print("picture", Renderer::drawCalls(), "draw calls");
}

// ---- The ships of the catalogue ----

/// 60 of them fly about with all that they carry: first alone, then they also fight. Nobody dies.
static void measureShips() {
    Random::seed(1);
    Engine game(resources::templateFolders());
    SceneObject& services = game.scene().create("services");
    auto& units = services.add<ShipInstanceManager>();
    auto& config = services.add<MissionConfigService>();
    config.setsTheStage = config.missionConfig.applyDifficultyScaling = false;
    services.add<BattleTrackingService>(), services.add<BattleEnvironmentService>();
    auto& state = services.add<BattleStateService>();
    state.startsByItself = false;
    state.setBattleState(BattleState::DidStart);

    static constexpr std::array names{"enemy_raider", "enemy_hawk", "enemy_buzzard", "enemy_condor"};
    std::vector<ShipController*> ships;
    for (int i = 0; i < 60; ++i) {
        Vector2 place = Random::inCircle(350);
        ships.push_back(&ShipSpawnService::spawnUnit(i % 2 ? Faction::Friendly : Faction::Enemy, *Ship::named(names[size_t(i) / 2 % 4]),
                                                     {.position = {place.x, 0, place.y}}, {}));
        ships.back()->damageOff.hold(*ships.back()), ships.back()->weaponsOff.hold(units), ships.back()->turretsOff.hold(units);
    }
    auto fly = [&] {
        for (ShipController* ship : ships)
            if (!ship->movementController()->isMoving()) {
                Vector2 place = Random::inCircle(350);
                ship->movementController()->moveTo({place.x, 0, place.y});
            }
        game.runFrames(1);
    };
    print("60 ships fly, a frame", milliseconds(steps, fly), "ms");
    for (ShipController* ship : ships) ship->weaponsOff.release(units), ship->turretsOff.release(units);
    units.toggleAllNPCs(units, true);
    print("60 ships fight, a frame", milliseconds(steps, [&] { game.runFrames(1); }), "ms");
}

int main() {
    measureStart();
    measureShips();
    measureInterface();
    measureDrawing();
    measureEffects();
    double bare = stepOf<BarePhysics>({}), battle = stepOf<Battle>({});
    print("bare physics", bare, "ms");
    print("battle step", battle, "ms");
    print("battle step beside bare physics", battle / bare, "times");
    print("battle", 1000 / 60.0 / battle, "x real time");
    for (int ships : {30, 60, 120, 240}) {
        std::string crowd = " of " + std::to_string(ships) + " ships";
        print("bare physics" + crowd, stepOf<BarePhysics>({ships}), "ms");
        print("battle step" + crowd, stepOf<Battle>({ships}), "ms");
    }
}
