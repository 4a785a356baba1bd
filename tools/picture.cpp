/*
 * Renders a mission, scene, template or model into an in-memory window and saves one or more PNGs.
 * After read has filled the Options, take sets up the engine, opens the subject, runs it for the
 * wanted time and works through the taps and in-between pictures; only then does it add sky and
 * look and take a strip, a series or a single picture. Where no camera is live, and for a series
 * no interface shows either, viewOf fits a camera to the bounds of everything drawable. Seconds
 * become frames at 60 to the second.
 */
#include <cmath>
#include <cstdio>
#include <deque>
#include <map>
#include <optional>
#include <set>

#include "devtools/bot/bot_player.h"
#include "devtools/mission_list.h"
#include "engine/drawing/drawable.h"
#include "engine/drawing/model_renderer.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/window.h"
#include "engine/engine.h"
#include "engine/files/resources.h"
#include "engine/interface/interface.h"
#include "engine/interface/screen.h"
#include "engine/interface/widgets/widget.h"
#include "engine/math/random.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/constants.h"
#include "foundation/interface_texts.h"
#include "foundation/records/game_settings.h"
#include "foundation/records/ship.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"

static const char* const help = R"(picture WHAT OUT.png [WIDTHxHEIGHT] [option …]
  WHAT is a template, a scene or a model. What has a camera of its own is seen through it, all else from a good angle.
  --mission NAME   the battle of one of those that "tools/bot --list" names, and then no WHAT
  --seconds N      runs for so long before, instead of one
  --series N,S     takes N pictures, S seconds apart, and numbers their files
  --strip N        N pictures of its first timeline, from the beginning to the end, side by side in one file
  --sky NAME       a file of resources/Skyboxes
  --from A,E       from where it is seen: azimuth and elevation in degrees
  --zoom N         closer
  --look NAME      through a full-screen look
  --quality N      0 to 3
  --seed N         other dice: the same command always takes the same picture
  --touch          the interface as it is on a phone
  --enlarge N      the interface as large as the player has set it, up to 1.25
  --language CODE  en or zh_cn
  --tap WHAT[,N]   taps the widget of that name, or that sends that event, and its Nth in a list, as soon as it is there;
                   several in turn
  --then OUT.png   a picture in between: whatever else is tapped comes later
  --ship NAME      the player has this one, such as player_proteus, a carrier
  --story          the player has finished the story, so that menus offer all of it
  --saves FOLDER   the player's progress, instead of a new one
  --with NAME      somebody comes by in a generated mission: Merchant, Mercenary or ArmedTransport
  --bot            the bot plays the flagship meanwhile
  --idle           he only reads what he is told: this is how battles are lost
  --es             with OpenGL ES 3.0
)";

struct Options {
    std::string what, out;
    // Zero until a size is given; read then fills in a default.
    glm::ivec2 size{};
    float seconds = 1, zoom = 1, enlarged = 1;  // when the scene has faded in
    Vector2 from{-40, 28};
    int pictures = 1, strip = 0;
    float secondsBetween = 1;
    std::string mission, sky, look;
    /// What is tapped, and the pictures in between.
    std::vector<std::string> steps;
    int quality = 2, seed = 1;
    bool touch = false, es = false, bot = false, idle = false;
};

/// As a player does: otherwise the settings put their own back when they are first read.
static void chooseLanguage(const std::string& code) {
    GameSettings settings = PrefsService::gameSettings();
    settings.language.displayLanguage = DisplayLanguageExtensions::fromLanguageCode(code).value();
    PrefsService::setGameSettings(settings);
}

// Unlocks the ship in a local copy of the list and hands that record over as the current one, so a
// ship the player has not earned can be chosen too.
static void chooseShip(const std::string& name) {
    std::vector<Ship> ships = PrefsService::playableShips();
    auto found = std::ranges::find(ships, name, &Ship::prefabName);
    if (found == ships.end()) throw std::runtime_error("the player has no ship " + name);
    found->isUnlocked = true;
    PrefsService::setCurrentPlayerShip(*found);
}

// Several options act as soon as they are read instead of being stored, among them --saves,
// --ship, --language and --story. Their order therefore counts: --saves belongs before those that
// read or write the player's data.
static Options read(int count, char** words) {
    Options o;
    std::deque<std::string> names;
    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        auto next = [&] { return ++i < count ? words[i] : throw std::runtime_error(word + " needs a value"); };
        // Where sscanf takes a pair, a missing second number keeps its default: "--series 5"
        // leaves one second between pictures, and "--from 30" leaves the elevation at 28.
        if (word == "--es") o.es = true;
        else if (word == "--bot") o.bot = true;
        else if (word == "--idle") o.bot = o.idle = true;
        else if (word == "--with") MissionList::invite(next());
        else if (word == "--touch") o.touch = true;
        else if (word == "--tap" || word == "--then") o.steps.push_back(next());
        else if (word == "--story") MissionList::tellStory();
        else if (word == "--ship") chooseShip(next());
        else if (word == "--saves") IOService::setPersistentDataFolder(next());
        else if (word == "--enlarge") o.enlarged = std::stof(next());
        else if (word == "--language") chooseLanguage(next());
        else if (word == "--mission") o.mission = next();
        else if (word == "--seconds") o.seconds = std::stof(next());
        else if (word == "--sky") o.sky = next();
        else if (word == "--look") o.look = next();
        else if (word == "--zoom") o.zoom = std::stof(next());
        else if (word == "--quality") o.quality = std::stoi(next());
        else if (word == "--seed") o.seed = std::stoi(next());
        else if (word == "--series") std::sscanf(next(), "%d,%f", &o.pictures, &o.secondsBetween);
        else if (word == "--strip") o.strip = std::max(2, std::stoi(next()));
        else if (word == "--from") std::sscanf(next(), "%f,%f", &o.from.x, &o.from.y);
        else if (word.starts_with("--")) throw std::runtime_error("there is no option " + word + "\n" + help);
        else if (std::sscanf(word.c_str(), "%dx%d", &o.size.x, &o.size.y) != 2) names.push_back(word);
    }
    // With a mission there is no WHAT, so the first plain word is already the output file.
    // Otherwise "player_orca shot.png" gives what and out in turn, and a further word is refused
    // below.
    if (o.mission.empty() && !names.empty()) {
        o.what = names.front();
        names.pop_front();
    }
    if (names.size() > 1) throw std::runtime_error("what is " + names.back() + "?");
    if (!names.empty()) o.out = names.front();
    if (o.size.x == 0) o.size = o.strip ? glm::ivec2{480, 270} : glm::ivec2{1280, 720};
    return o;
}

/// Skies are finest a little to the left of straight ahead, so the camera always looks there, and what it shows is
/// turned.
static constexpr float cameraStands = 165;

static Bounds boundsOfAll(const Engine& engine) {
    Bounds all;
    for (const Drawable* drawable : engine.drawing.drawables()) all.include(drawable->bounds());
    return all;
}

/// So that everything fits into the picture.
static View viewOf(const Bounds& all, const Options& options) {
    if (all.empty()) throw std::runtime_error("there is nothing to see of " + options.what);
    View view{.degreesHigh = 30, .size = options.size};
    // Only the elevation turns the camera; its heading stays at 165 - 180 = -15 degrees. The
    // azimuth is applied in open, by turning the subject.
    view.eye.rotation = fromAngles({options.from.y, cameraStands - 180, 0});
    Vector2 half = view.halfSize();
    float far = 0;
    // The digits of i in base 3 give each side as -1, 0 or 1: i = 5 becomes (1, 0, -1), the middle
    // of an edge. The eight corners are those without a zero, and the product below skips them.
    for (int i = 0; i < 27; ++i) {  // the box's corners are mostly empty
        Vector3 side(i % 3 - 1, i / 3 % 3 - 1, i / 9 - 1),
            seen = inverse(view.eye.rotation) * (side * all.size() / 2.f);
        // A camera that stands d behind the centre sees the point at depth d + seen.z, so it fits
        // when d is at least |x| / half.x - z. With x = 2, half.x = 0.5 and z = -1 that is 5. The
        // largest such d over all points, across and upwards, is the distance needed.
        if (side.x * side.y * side.z == 0)
            far = std::max({far, std::abs(seen.x) / half.x - seen.z, std::abs(seen.y) / half.y - seen.z});
    }
    // Four percent of margin, and twice the zoom halves the distance.
    far *= 1.04f / options.zoom;
    view.eye.position = all.centre() - view.eye.rotation * forward * far;
    // Both planes grow with the distance, so that tiny models and wide scenes are both covered: at
    // 10 they lie at 0.2 and 1100.
    view.nearest = far / 50;
    view.farthest = far * 10 + 1000;
    return view;
}

/// From "shot.png" to "shot-07.png".
static std::string numbered(std::string file, int number) {
    // Without a dot rfind gives npos, which min turns into the end of the name, so the number is
    // appended there.
    return file.insert(std::min(file.rfind('.'), file.size()), (number < 10 ? "-0" : "-") + std::to_string(number));
}

/// What has no camera of its own is seen from one place, with its whole way, so that one sees what moves.
static void takeStrip(Engine& engine, Renderer& renderer, const Window& window, const Options& options) {
    Handle<TimelineDirector> director = engine.scene().first<TimelineDirector>(Which::All);
    if (!director) throw std::runtime_error("there is no timeline in " + options.what);
    // The timeline may sit below objects that are switched off, so its own object and all above it
    // are switched on before it plays.
    for (SceneObject* above = &director->object(); above; above = above->parent()) above->setActive(true);
    director->play();
    Pixels strip = Pixels::black({options.size.x * options.strip, options.size.y});
    // The first picture is at the beginning and the last at the end, hence one gap fewer than
    // pictures: 5 of them over 8 seconds are 2 apart. read allows no strip below 2, so this never
    // divides by zero. The duration is copied because the director may be gone by the time it is
    // printed.
    const float seconds = director->duration(), between = seconds / float(options.strip - 1);
    std::optional<View> aside;
    if (!director->hasCameras() && !engine.cameras.live()) {
        Bounds way;
        // Goes backwards, so that the timeline is left at time 0 for the pictures that follow.
        for (int i = options.strip; i-- > 0;) {
            director->setTime(between * float(i));
            way.include(boundsOfAll(engine));
        }
        aside = viewOf(way, options);
    }
    for (int i = 0, frames = 0; i < options.strip; ++i) {
        // frames counts on from picture to picture, so each runs only the frames still missing.
        // With 2 seconds between, they fall due at 1, 119, 239 and so on; the one taken off keeps
        // the last picture just before the end.
        for (const int due = std::max(1, int(between * float(i) * 60) - 1); frames < due; ++frames) engine.runFrames(1);
        aside ? renderer.draw(*aside) : renderer.draw();
        strip.put(window.picture(), {options.size.x * i, 0});
    }
    std::printf("%s, %.1f s\n", director ? director->title().c_str() : "gone", seconds);
    strip.save(options.out);
}

// A widget that is not usable hides everything below it as well. The set sorts the names and drops
// repeated ones, as from the rows of a list.
static void collectTaps(const ui::Widget& widget, std::set<std::string>& taps) {
    if (!widget.usable()) return;
    if (widget.tappable()) taps.insert(widget.tap.empty() ? widget.name : widget.tap);
    for (auto& child : widget.children) collectTaps(*child, taps);
}

static std::string whatCanBeTapped(const ui::Interface& interface) {
    std::set<std::string> taps;
    for (ui::Screen* screen : interface.reachable()) collectTaps(*screen->root, taps);
    std::string all;
    for (const std::string& each : taps) all += " " + each;
    return all;
}

// "buy,2" taps number 2 of "buy"; without a comma the number is 0. The attempt is itself the
// condition that is waited for, so the tap happens in the first frame that allows it. If patience
// runs out, the error lists what could have been tapped.
static void tap(Engine& engine, const std::string& what) {
    constexpr double patience = 30;
    size_t comma = what.find(',');
    int number = comma == std::string::npos ? 0 : std::stoi(what.substr(comma + 1));
    auto isTapped = [&] {
        engine.interface->paint();  // marks find their places in a picture
        return engine.interface->tap(what.substr(0, comma), number);
    };
    if (!engine.runUntil(isTapped, patience))
        throw std::runtime_error("there is no '" + what + "' to tap, only" + whatCanBeTapped(*engine.interface));
    // Half a second for what the tap sets off, before the next step.
    engine.runFrames(30);
}

/// A mission, a scene, a template or a model, whichever has that name.
static void open(Engine& engine, const Options& options) {
    // Turns the subject instead of the camera: the default azimuth of -40 gives 205 degrees. Only
    // templates and models are placed this way; missions and scenes keep their own directions.
    const Placement placement{.rotation = fromAngles({0, cameraStands - options.from.x, 0})};
    // The first match wins, so a scene hides a template of the same name, and a template hides a
    // model. What is neither scene nor template is taken for a model.
    if (!options.mission.empty()) MissionList::launchOf(options.mission).start();
    else if (!resources::find("Scenes/" + options.what + ".json").empty()) engine.scenes.change(options.what);
    else if (std::ranges::count(engine.templates.names(), options.what))
        engine.scene().instantiate(options.what, placement);
    else
        engine.scene().create(options.what, placement).add<ModelRenderer>().model =
            engine.models.get(options.what).name;
    if (options.bot) {
        auto& bot = engine.scenes.lasting().create("bot").add<BotPlayer>();
        // With --idle the bot is still there, but neither moves nor fires.
        bot.moves = bot.fires = !options.idle;
    }
}

/// In the last of them the signs over things find their places, as they do while somebody looks.
static void runFrames(Engine& engine, int frames) {
    constexpr int seen = 20;
    // Painting is left out until the last 20 frames: 61 frames run as 41 without and 20 with it,
    // while 10 are all painted.
    engine.runFrames(std::max(0, frames - seen));
    for (int i = std::min(frames, seen); i > 0; --i) {
        engine.runFrames(1);
        engine.interface->paint();
    }
}

static void take(const Options& options) {
    Window window({.size = options.size,
                   .place = Window::Place::Memory,
                   .graphics = options.es ? Window::Graphics::OpenGlEs30 : Window::Graphics::OpenGl33});
    // Seeded before the engine is built and anything opened, so that whatever they roll repeats
    // with the same seed.
    Random::seed(uint64_t(options.seed));
    Engine engine(resources::templateFolders());
    Renderer renderer(window, engine);
    engine.cameras.size = options.size;
    engine.drawing.quality.level = options.quality;
    engine.interface = std::make_unique<ui::Interface>(engine);
    // Touch, zoom and texts are in place before open, so that whatever builds its interface there
    // finds them set.
    Constants::isForceDebugMobile = options.touch;
    engine.interface->setTouch(options.touch);
    engine.interface->zoom = options.enlarged;
    InterfaceTexts::provide(*engine.interface);
    open(engine, options);
    // The extra frame means that even --seconds 0 runs one before the first picture.
    runFrames(engine, 1 + int(options.seconds * 60));
    for (const std::string& step : options.steps) {
        // Taps and pictures share one list to keep their order on the command line; the ending
        // alone tells them apart.
        if (!step.ends_with(".png")) {
            tap(engine, step);
            continue;
        }
        renderer.draw();
        window.picture().save(step);
    }
    // Sky and look come after the steps, so pictures taken by --then are without them.
    if (!options.sky.empty()) engine.drawing.sky.hold(engine.scene(), "Skyboxes/" + options.sky);
    if (!options.look.empty()) engine.drawing.looks[options.look].hold(engine.scene(), 1);

    if (options.strip) return takeStrip(engine, renderer, window, options);
    for (int i = 0; i < options.pictures; ++i) {
        // The first picture is taken at once, and only later ones wait. In a series it gets the
        // number 00.
        if (i > 0) runFrames(engine, int(options.secondsBetween * 60));
        if (engine.cameras.live() || engine.interface->isShowing()) renderer.draw();
        else renderer.draw(viewOf(boundsOfAll(engine), options));
        window.picture().save(options.pictures > 1 ? numbered(options.out, i) : options.out);
    }
}

// Exits with 2 and the help when no output file is named, and with 1 when anything throws,
// including a number that cannot be read.
int main(int count, char** words) try {
    Options options = read(count, words);
    if (options.out.empty()) {
        std::fputs(help, stderr);
        return 2;
    }
    take(options);
} catch (const std::exception& problem) {
    std::fprintf(stderr, "picture: %s\n", problem.what());
    return 1;
}
