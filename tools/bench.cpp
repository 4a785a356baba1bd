// What the game costs: bench [start] [ships] [battle] [whole] [growth] [quality] [frame] [mission] [scenes] [memory]
// [list]. What counts are ratios within one run: a battle beside the bare physics of the same bodies, and how it grows
// with the number of ships. Processor time, so that a busy machine does not matter much.

#include <btBulletDynamicsCommon.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <set>

#include "battle/battle_state_service.h"
#include "devtools/bot/bot_game.h"
#include "devtools/bot/bot_player.h"
#include "devtools/crowded_battle.h"
#include "devtools/mission_list.h"
#include "engine/base/log.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/window.h"
#include "engine/engine.h"
#include "engine/files/file_queue.h"
#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "engine/math/random.h"
#include "engine/physics/bullet.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/interface_texts.h"
#include "foundation/records/turret.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_store.h"
#include "foundation/startup/warm_up.h"
#include "menus/instant_action.h"

/// With this in the environment, Mesa takes all commands and draws nothing.
static constexpr const char* idleGraphics = "GALLIUM_NOOP";

static double milliseconds(const auto& work, clockid_t clock = CLOCK_THREAD_CPUTIME_ID) {
    auto now = [=] {
        timespec time;
        clock_gettime(clock, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
    };
    double start = now();
    work();
    return now() - start;
}

static void print(const std::string& name, double value, const char* unit) {
    std::printf("%s: %.3g %s\n", name.c_str(), value, unit);
}

/// In a process of its own everything happens for the first time. Graphics do not survive a fork, so none may be open
/// here.
static pid_t startApart(const std::function<void()>& work) {
    std::fflush(stdout);
    if (const pid_t process = fork()) return process;
    int code = 0;
    try {
        work();
    } catch (const std::exception& problem) {
        std::fprintf(stderr, "bench: %s\n", problem.what());
        code = 1;
    }
    std::fflush(stdout);
    _exit(code);
}

static void awaitEnd(pid_t process) {
    int status = 0;
    waitpid(process, &status, 0);
    if (WIFSIGNALED(status)) throw std::runtime_error(std::string("it ended with: ") + strsignal(WTERMSIG(status)));
    if (WEXITSTATUS(status) != 0) throw std::runtime_error("it failed");
}

static std::vector<double> measuredApart(const std::function<std::vector<double>()>& measure) {
    int ends[2];
    if (pipe(ends)) throw std::runtime_error("no pipe");
    const pid_t process = startApart([&] {
        const std::vector<double> figures = measure();
        FILE* pipe = fdopen(ends[1], "w");
        std::fwrite(figures.data(), sizeof(double), figures.size(), pipe);
        std::fclose(pipe);
    });
    close(ends[1]);
    FILE* pipe = fdopen(ends[0], "r");
    std::vector<double> figures;
    for (double figure; std::fread(&figure, sizeof figure, 1, pipe);) figures.push_back(figure);
    std::fclose(pipe);
    awaitEnd(process);
    return figures;
}

/// The bodies of a battle without any game: Bullet as it comes, with the same shapes on the same layers, in the places
/// that they had in each step.
class BarePhysics {
public:
    struct Body {
        Number number;
        std::shared_ptr<btConvexShape> shape;
        btTransform place;
        Vector3 velocity;
        int layer;
        bool isTrigger;
        /// 0 for what the game moves itself.
        float mass;
    };
    /// By rising numbers.
    using Moment = std::vector<Body>;

    static Moment momentOf(Scene& scene) {
        Moment bodies;
        for (Collider* collider : scene.all<Collider>()) {
            if (!collider->running()) continue;
            RigidBody* body = collider->body();
            bool isPushed = body && !body->kinematic && !collider->isTrigger;
            bodies.push_back({collider->number(), collider->shape(), collider->placeInWorld(),
                              isPushed ? body->velocity() : Vector3(), collider->object().layer, collider->isTrigger,
                              isPushed ? body->mass : 0});
        }
        std::ranges::sort(bodies, {}, &Body::number);
        return bodies;
    }

    BarePhysics() {
        world.setGravity({0, 0, 0});
        broadphase.m_deferedcollide = true;  // the faster of its two ways when everything moves
    }
    ~BarePhysics() { place({}); }

    void step(const Moment& moment) {
        place(moment);
        world.stepSimulation(float(Clock::frameSeconds), 0);
    }

private:
    struct Standing {
        Number number;
        std::shared_ptr<btConvexShape> shape;
        std::unique_ptr<btCollisionObject> object;
    };

    void place(const Moment& moment) {
        std::vector<Standing> before = std::exchange(standing, {});
        standing.reserve(moment.size());
        auto known = before.begin();
        for (const Body& body : moment) {
            while (known != before.end() && known->number < body.number) ++known;
            standing.push_back(known != before.end() && known->number == body.number ? std::move(*known) : add(body));
            standing.back().object->setWorldTransform(body.place);
            if (auto* rigid = btRigidBody::upcast(standing.back().object.get()))
                rigid->setLinearVelocity(toBullet(body.velocity));
        }
        for (Standing& gone : before)
            if (gone.object) world.removeCollisionObject(gone.object.get());
    }

    Standing add(const Body& body) {
        btVector3 inertia;
        body.shape->calculateLocalInertia(body.mass, inertia);
        Standing made{body.number, body.shape, nullptr};
        if (body.isTrigger) made.object = std::make_unique<btCollisionObject>();
        else made.object = std::make_unique<btRigidBody>(body.mass, nullptr, body.shape.get(), inertia);
        made.object->setCollisionShape(body.shape.get());
        made.object->setWorldTransform(body.place);
        made.object->setInterpolationWorldTransform(body.place);
        made.object->setActivationState(DISABLE_DEACTIVATION);
        if (body.mass == 0)
            made.object->setCollisionFlags(body.isTrigger ? btCollisionObject::CF_NO_CONTACT_RESPONSE
                                                          : btCollisionObject::CF_KINEMATIC_OBJECT);
        int touches = int(layersTouching(body.layer).bits);
        if (auto* rigid = btRigidBody::upcast(made.object.get())) world.addRigidBody(rigid, 1 << body.layer, touches);
        else world.addCollisionObject(made.object.get(), 1 << body.layer, touches);
        return made;
    }

    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
    std::vector<Standing> standing;
};

/// Milliseconds for a step, on average.
struct StepCost {
    double battle = 0, bare = 0, bodies = 0;
};

/// The battle and its bare physics take turns, second by second, so that whatever else the machine does meets both
/// alike.
static StepCost measureSteps(CrowdedBattle::Crowd crowd, int seconds) {
    Engine game(resources::templateFolders());
    CrowdedBattle battle(game, "BattleServices", crowd);
    BarePhysics bare;
    bare.step(BarePhysics::momentOf(game.scene()));
    StepCost cost;
    const int steps = seconds * 60;
    for (int second = 0; second < seconds; ++second) {
        std::vector<BarePhysics::Moment> moments(60);
        for (BarePhysics::Moment& moment : moments) {
            cost.battle += milliseconds([&] { battle.step(); }) / steps;
            moment = BarePhysics::momentOf(game.scene());
            cost.bodies += double(moment.size()) / steps;
        }
        for (BarePhysics::Moment& moment : moments) cost.bare += milliseconds([&] { bare.step(moment); }) / steps;
    }
    return cost;
}

static void measureBattle() {
    StepCost cost = measureSteps(CrowdedBattle::Crowd::of(60), 30);
    print("battle, on average", cost.bodies, "bodies");
    print("bare physics", cost.bare, "ms");
    print("battle step", cost.battle, "ms");
    print("battle step beside bare physics", cost.battle / cost.bare, "times");
    print("battle", 1000 / 60.0 / cost.battle, "x real time");
}

/// Everything that a battle can have at once, and how that grows from half the crowd to four times as many.
static void measureWhole() {
    const StepCost cost = measureSteps(CrowdedBattle::Crowd::whole(60), 20);
    print("whole battle, on average", cost.bodies, "bodies");
    print("whole battle step", cost.battle, "ms");
    print("whole battle beside bare physics", cost.battle / cost.bare, "times");
    const StepCost few = measureSteps(CrowdedBattle::Crowd::whole(30), 10),
                   many = measureSteps(CrowdedBattle::Crowd::whole(240), 10);
    print("whole battle from 30 to 240 ships", many.battle / few.battle, "times");
    print("bare physics from 30 to 240 ships", many.bare / few.bare, "times");
}

/// Sixty ships of one side, each with all its parts and eight guns that look for targets, always under way and with
/// their flames burning. The figure is the whole frame, physics included.
static void measureShips() {
    constexpr int count = 60, frames = 1800;
    Engine game(resources::templateFolders());
    game.effects.watched = true;
    CrowdedBattle battle(game, "BattleServices", {.ships = count, .isAtPeace = true});
    double cost = 0, underWay = 0;
    for (int frame = 0; frame < frames; ++frame) {
        underWay += battle.keepMoving();
        cost += milliseconds([&] { battle.step(); }) / frames;
    }
    print("sixty ships, on average", underWay / frames, "under way");
    print("sixty ships, effects", double(game.effects.particleCount()), "particles");
    print("sixty moving ships", cost, "ms");
}

static void measureGrowth() {
    for (int ships : {30, 60, 120, 240}) {
        StepCost cost = measureSteps(CrowdedBattle::Crowd::of(ships), 10);
        print("bare physics of " + std::to_string(ships) + " ships", cost.bare, "ms");
        print("battle step of " + std::to_string(ships) + " ships", cost.battle, "ms");
    }
}

/// How much weaker a machine may be whose player has everything at its lowest. A processor draws here, with all its
/// threads.
static void measureQuality() {
    unsetenv(idleGraphics);
    Window window({.place = Window::Place::Memory});
    Engine game(resources::templateFolders());
    Renderer renderer(window, game);
    game.cameras.size = window.size();
    CrowdedBattle battle(game, "BattleScene", {.ships = 8, .missiles = 20, .rocks = 20});
    constexpr int rounds = 3, pictures = 5;
    auto cost = [&](const DrawingQuality& quality) {
        auto draw = [&](int count) {
            for (int i = 0; i < count; ++i) renderer.draw();
            window.picture();  // returns when all is drawn
        };
        game.drawing.quality = quality;
        draw(1);
        return milliseconds([&] { draw(pictures); }, CLOCK_PROCESS_CPUTIME_ID) / pictures / rounds;
    };
    double usual = 0, lowest = 0;
    for (int i = 0; i < rounds; ++i) {
        usual += cost({});
        lowest += cost({.level = 0, .bloom = false, .sharpening = false, .occlusion = false});
    }
    print("a picture by the processor", usual, "ms");
    print("lowest quality beside default", usual / lowest, "times");
}

/// A frame as the player gets it, with all effects and the interface, up to the graphics, which here draws nothing.
static void measureFrame(const std::string& name, CrowdedBattle::Crowd crowd) {
    Window window({.size = {1920, 1080}, .place = Window::Place::Memory});
    Engine game(resources::templateFolders());
    Renderer renderer(window, game);
    game.cameras.size = window.size();
    game.interface = std::make_unique<ui::Interface>(game);
    InterfaceTexts::provide(*game.interface);
    CrowdedBattle battle(game, "BattleScene", crowd);
    renderer.draw();
    constexpr int frames = 600;
    double logic = 0, submit = 0, particles = 0;
    for (int frame = 0; frame < frames; ++frame) {
        logic += milliseconds([&] { battle.step(); }) / frames;
        submit += milliseconds([&] { renderer.draw(); }) / frames;
        particles += double(game.effects.particleCount()) / frames;
    }
    print(name + "logic", logic, "ms");
    print(name + "submit", submit, "ms");
    print(name + "frame", logic + submit, "ms");
    print(name + "picture", Renderer::drawCalls(), "draw calls");
    print(name + "effects", std::round(particles) / 1000, "thousand particles");
}

static void measureFrames() {
    measureFrame("", {.ships = 12, .missiles = 100, .rocks = 0});
    measureFrame("60 ships, ", CrowdedBattle::Crowd::of(60));
}

/// The menu has been open for a while; always equally long, so that the same battles follow.
static void stayInMenu(BotGame& game) {
    constexpr double seconds = 30;
    Handle<WarmUp> warmUp = game.engine.scenes.lasting().create("warm-up").add<WarmUp>();
    game.await("the end of the warm-up", [&] { return !warmUp && game.engine.clock.realSeconds > seconds; });
    Random::seed(1);
}

/// The game with a screen, whose graphics draw nothing.
struct PlayedGame {
    PlayedGame() {
        engine.cameras.size = window.size();
        engine.interface->atlas.isHasty = true;
        engine.draw = [this] { renderer.draw(); };
        stayInMenu(bot);
    }

    Window window{{.size = {1920, 1080}, .place = Window::Place::Memory}};
    BotGame bot;
    Engine& engine = bot.engine;
    Renderer renderer{window, engine};
};

/// Every frame of a mission that the bot plays, from the moment the player has the helm.
static std::vector<double> framesOf(const std::string& mission) {
    PlayedGame played;
    Engine& game = played.engine;
    game.scenes.lasting().create("bot").add<BotPlayer>();
    MissionList::launchOf(mission).start();
    played.bot.awaitScene(Constants::Scene::BattleScene);
    constexpr double longest = 15 * 60;
    std::vector<double> frames;
    for (const double end = game.clock.gameSeconds + longest;
         !BattleStateService::instance()->gameDidEnd() && game.clock.gameSeconds < end;)
        frames.push_back(milliseconds([&] { game.runFrames(1); }));
    return frames;
}

/// What the player feels is not the average, but the frame that keeps him waiting. The same battle is played several
/// times, and the shortest time of each frame counts: the rest is what other programs did to it.
static void measureMission(const std::string& name) {
    constexpr int rounds = 3;
    std::vector<double> frames;
    for (int i = 0; i < rounds; ++i) {
        std::vector<double> again = measuredApart([&] { return framesOf(name); });
        if (again.empty() || (i && again.size() != frames.size()))
            throw std::runtime_error(name + " is not the same battle each time");
        if (i) std::ranges::transform(frames, again, again.begin(), std::ranges::min);
        frames = std::move(again);
    }
    std::ranges::sort(frames);
    print(name + ", frames", double(frames.size()), "frames");
    print(name + ", usual frame", frames[frames.size() / 2], "ms");
    print(name + ", frame at the 99.9th percentile", frames[frames.size() * 999 / 1000], "ms");
    print(name + ", longest frame", frames.back(), "ms");
}

static void measureMissions() {
    for (const char* name : {"e1m4", "e1m6", "ZoneAssault"}) measureMission(name);
}

/// The way through the game and back. A scene is made in one frame, behind the loading screen, so the longest frame of
/// each change is what the player waits for.
static void measureScenes() {
    using SceneNumber = Constants::Scene;
    PrefsService::setDidStartE0M0(true);  // the menu would begin with the story
    PrefsService::setDidSeeHangar(true);  // and the hangar with a welcome
    PlayedGame played;
    BotGame& bot = played.bot;
    const auto change = [&](const std::string& name, const std::function<bool()>& isDone) {
        constexpr int framesToSettle = 60;
        double longest = 0;
        const auto frame = [&] { longest = std::max(longest, milliseconds([&] { played.engine.runFrames(1); })); };
        const double end = played.engine.clock.realSeconds + BotGame::longestStep;
        while (!isDone()) {
            if (played.engine.clock.realSeconds > end) throw std::runtime_error("no way from " + name);
            frame();
        }
        for (int i = 0; i < framesToSettle; ++i) frame();
        print(name, longest, "ms");
    };
    /// Taps whatever of these is there, until the scene is.
    const auto tapTo = [&](int scene, std::vector<std::string> buttons) {
        return [&bot, scene, buttons] {
            if (BotGame::isIn(scene)) return true;
            for (const std::string& button : buttons) bot.tapIfThere(button, button == "answer");
            return false;
        };
    };
    change("menu to hangar", tapTo(SceneNumber::HangarScene, {"start", "hangar"}));
    change("hangar to menu", tapTo(SceneNumber::MenuScene, {"back"}));
    InstantAction::start(false);
    change("menu to battle", tapTo(SceneNumber::BattleScene, {}));
    BattleStateService::instance()->notifyGameDidEnd(BattleEndReason::AllEnemiesDestroyed);
    change("battle to results", [&] { return bot.tapIfThere("next"); });
    change("results to menu", tapTo(SceneNumber::MenuScene, {"next", "finish"}));
    change("menu to Outlaws", tapTo(SceneNumber::OutlawsMenuScene, {"start", "play", "outlaws"}));
    change("Outlaws to hangar", tapTo(SceneNumber::HangarScene, {"newRun", "select", "startRun"}));
    change("hangar to sector map", tapTo(SceneNumber::OutlawsMapScene, {"launch", "answer"}));
}

static double megabytesInUse() {
    long pages = 0;
    std::ifstream("/proc/self/statm") >> pages >> pages;
    return double(pages) * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

/// What a long evening costs: the beginnings of many battles, one after the other. Nothing is drawn, because graphics
/// drivers keep memory as they like.
static void measureMemory() {
    constexpr int few = 5, many = 50;
    constexpr double secondsOfEach = 40;
    BotGame bot;
    stayInMenu(bot);
    print("in the menu", megabytesInUse(), "MB");
    bot.engine.scenes.lasting().create("bot").add<BotPlayer>();
    double afterFew = 0;
    for (int battle = 1; battle <= many; ++battle) {
        InstantAction::start(false);
        bot.awaitScene(Constants::Scene::BattleScene);
        bot.engine.runUntil([] { return BattleStateService::instance()->gameDidEnd(); }, secondsOfEach);
        bot.engine.scenes.change("MenuScene");
        bot.awaitScene(Constants::Scene::MenuScene);
        if (battle == few) afterFew = megabytesInUse();
    }
    print("after 5 battles", afterFew, "MB");
    print("after 50 battles beside that", megabytesInUse() / afterFew, "times");
}

/// In the hangar, while the player scrolls through the guns in storage.
static double measureStorage(int guns) {
    Engine game(resources::templateFolders());
    while (int(PrefsService::playableTurretsOwned().size()) < guns)
        PrefsService::addToOwnedTurrets(newlyOwned(*Turret::named("player_turret_flak")));
    game.interface = std::make_unique<ui::Interface>(game);
    InterfaceTexts::provide(*game.interface);
    game.scenes.change("HangarScene");
    game.runFrames(60);
    for (const char* way : {"openTurrets", "slot"}) {
        if (!game.interface->tap(way)) throw std::runtime_error(std::string("the hangar has no ") + way);
        game.runFrames(60);
    }
    const Vector2 overList = game.cameras.size * Vector2(0.85f, 0.6f);
    game.input.add({.kind = InputEvent::PointerMove, .pixel = overList});
    constexpr int frames = 600;
    double cost = 0;
    for (int frame = 0; frame < frames; ++frame) {
        if (frame % 10 == 0)
            game.input.add({.kind = InputEvent::Wheel, .pixel = overList, .way = {0, frame < frames / 2 ? -1 : 1}});
        cost += milliseconds([&] {
            game.runFrames(1);
            game.interface->paint();
        });
    }
    return cost / frames;
}

static void measureList() {
    const double few = measureStorage(30), many = measureStorage(500);
    print("hangar with 30 guns", few, "ms");
    print("with 500 guns beside that", many / few, "times");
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

/// The real program, as a player starts it for the first time, from the call until there is something to see and until
/// the menu is there. Without a screen it draws for nobody.
static void measureProgram() {
    const std::filesystem::path saves = std::filesystem::temp_directory_path() / ("bench_" + std::to_string(getpid())),
                                program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("orvik");
    int ends[2];
    if (pipe(ends)) throw std::runtime_error("no pipe");
    std::fflush(stdout);
    const auto start = std::chrono::steady_clock::now();
    const pid_t game = fork();
    if (!game) {
        dup2(ends[1], STDOUT_FILENO);
        dup2(ends[1], STDERR_FILENO);
        unsetenv(idleGraphics);
        setenv("XDG_DATA_HOME", saves.c_str(), 1);
        if (!getenv("DISPLAY") && !getenv("WAYLAND_DISPLAY")) setenv("SDL_VIDEODRIVER", "offscreen", 1);
        execl(program.c_str(), program.c_str(), "--debug", nullptr);
        _exit(1);
    }
    close(ends[1]);
    FILE* log = fdopen(ends[0], "r");
    for (char line[1024]; std::fgets(line, sizeof line, log);) {
        const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start;
        const std::string text = line;
        if (text.starts_with("first picture")) print("start, first picture", passed.count(), "s");
        if (!text.starts_with("OnSceneLoaded: MenuScene")) continue;
        print("start, menu", passed.count(), "s");
        break;
    }
    kill(game, SIGKILL);
    waitpid(game, nullptr, 0);
    std::fclose(log);
    std::filesystem::remove_all(saves);
}

/// The first time is the one that counts.
static void measureStart() {
    measureProgram();
    print("start, catalogue and texts", milliseconds(DefaultsService::init), "ms");
    print("start, new player", milliseconds(readSaves), "ms");
    print("start, saves", milliseconds(readSaves), "ms");
    makeSavesOlder();
    print("start, saves of an older catalogue", milliseconds(readSaves), "ms");
}

/// A measurement that fails stops no other.
static bool isMeasured(const char* name, void (*measure)()) try {
    awaitEnd(startApart(measure));
    return true;
} catch (const std::exception& problem) {
    std::fprintf(stderr, "bench, %s: %s\n", name, problem.what());
    return false;
}

int main(int count, char** words) {
    logOnlyErrors();
    setenv(idleGraphics, "1", 1);
    std::set<std::string> wanted(words + 1, words + count);
    const bool isAllWanted = wanted.empty();
    bool isWell = true;
    for (auto [name, measure] : {std::pair("start", &measureStart),
                                 {"ships", measureShips},
                                 {"battle", measureBattle},
                                 {"whole", measureWhole},
                                 {"growth", measureGrowth},
                                 {"quality", measureQuality},
                                 {"frame", measureFrames},
                                 {"mission", measureMissions},
                                 {"scenes", measureScenes},
                                 {"memory", measureMemory},
                                 {"list", measureList}})
        if (isAllWanted || wanted.erase(name)) isWell &= isMeasured(name, measure);
    for (const std::string& unknown : wanted)
        std::fprintf(stderr, "bench: there is no %s to measure\n", unknown.c_str());
    return isWell && wanted.empty() ? 0 : 1;
}
