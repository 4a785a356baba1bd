/*
 * Draws a contact sheet of effects, one row for each name and one column for each moment, and
 * saves it as a single PNG. For every row, take plays the effect twice: reachOf runs it once to
 * measure how far its sprites spread, then a new Stage plays it from the beginning while the
 * camera keeps a distance derived from that measure. Both stages share one Engine, so the first
 * must be gone before the second is built, which scope and the destructor see to. Exceptions from
 * any step end in main.
 */
#include <algorithm>
#include <cmath>
#include <cstdio>

#include "engine/drawing/model_renderer.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/window.h"
#include "engine/effects/effect.h"
#include "engine/effects/effect_player.h"
#include "engine/effects/picture.h"
#include "engine/engine.h"

static const char* const help = R"(effect NAME … OUT.png [option …]
  A row of pictures for each effect, from its beginning to its end. Part of a name and "*" stands for all that begin so.
  --strip N     pictures in a row (8)
  --seconds N   only so much of it
  --ship NAME   on this model; those that cover a ship bring one themselves
  --zoom N      closer
  --sky NAME    a file of resources/Skyboxes
)";

struct Options {
    std::vector<std::string> names;
    std::string out, ship, sky = "Space_Nebula_DeepBlack";
    int strip = 8;
    // Zero seconds leaves the length to Stage.
    float seconds = 0, zoom = 1;
};

// A word ending in "*" adds the names that begin with the rest, so "*" alone adds all of them; one
// that matches nothing adds none, and main prints the help if no name is left.
static Options read(int count, char** words) {
    Options o;
    for (int i = 1; i < count; ++i) {
        std::string word = words[i];
        // Advances the loop's own index, so the value is not read again as a word of its own.
        auto next = [&] { return ++i < count ? words[i] : throw std::runtime_error(word + " needs a value"); };
        if (word == "--strip") o.strip = std::max(1, std::stoi(next()));
        else if (word == "--seconds") o.seconds = std::stof(next());
        else if (word == "--ship") o.ship = next();
        else if (word == "--zoom") o.zoom = std::stof(next());
        else if (word == "--sky") o.sky = next();
        else if (word.starts_with("--")) throw std::runtime_error("there is no option " + word + "\n" + help);
        else if (word.ends_with(".png")) o.out = word;
        else if (word.ends_with("*"))
            std::ranges::copy_if(fx::effectNames(), std::back_inserter(o.names),
                                 [&](auto& name) { return name.starts_with(word.substr(0, word.size() - 1)); });
        else o.names.push_back(word);
    }
    return o;
}

/// One effect on its stage, as the game would use it: what leaves a trail flies, what covers a ship has one.
class Stage {
public:
    Stage(Engine& engine, const std::string& name, const Options& options)
        : engine(engine), name(name), effect(fx::effect(name)) {
        bool covers = std::ranges::any_of(effect.particles, [](auto& p) { return p.fit || p.wrap; });
        flies = std::ranges::any_of(
                    effect.ribbons,
                    [](auto& r) { return r.kind == fx::RibbonKind::Trail || r.kind == fx::RibbonKind::Streak; }) ||
                std::ranges::any_of(effect.particles, [](auto& p) { return p.perMetre > 0; });
        // Created inactive, so that player, tint, target and extent are set before the effect
        // begins.
        SceneObject& object = engine.scene().create(name, {.active = false});
        stage = object;
        auto& player = object.add<EffectPlayer>();
        player.effect = name;
        player.tint = {0.42f, 0.85f, 1.5f};
        player.target = engine.scene().create("target", {.position = {6, 0, 24}});
        std::string ship = covers && options.ship.empty() ? "player_orca" : options.ship;
        if (!ship.empty()) {
            auto& model = engine.scene().create(ship).add<ModelRenderer>();
            model.model = ship;
            hull = model.object();
            player.extent = model.bounds().size() / 2.f;
        }
        object.setActive(true);
        // A lasting effect of length 2 gets 4.5 seconds, one of length 5 is cut to 8; runTo needs
        // the last effect.length of that for its ending.
        seconds = options.seconds > 0 ? options.seconds
                                      : std::min(8.f, effect.lasting ? 2 * effect.length + 0.5f : effect.length);
    }
    ~Stage() {
        stage->destroy();
        if (hull) hull->destroy();
        engine.effects.clear();
        engine.runFrames(1);
    }

    // Runs whole frames until age reaches time. It cannot go back, so callers must ask for rising
    // times.
    void runTo(float time) {
        for (; age < time; age += float(Clock::frameSeconds)) {
            constexpr float speed = 24;
            if (flies) stage->transform.move({0, 0, speed * float(Clock::frameSeconds)});
            if (effect.lasting && age > seconds - effect.length) stage->get<EffectPlayer>()->stop();
            engine.runFrames(1);
        }
        // For "ship_drop" the hull is hidden until the effect's moment and shown from then on; for
        // other "ship_" effects it is the other way round.
        bool happened = age >= effect.moment, arrives = name == "ship_drop";
        if (hull && name.starts_with("ship_")) hull->setActive(happened == arrives);
    }

    Engine& engine;
    std::string name;
    const fx::Effect& effect;
    Handle<SceneObject> stage, hull;
    bool flies;
    float seconds, age = 0;
};

/// How far from its middle most of it reaches.
static float reachOf(Engine& engine, const std::string& name, const Options& options) {
    Stage stage(engine, name, options);
    // The 1 keeps the list from being empty when no sprite is drawn.
    std::vector<float> reaches = {1};
    for (int i = 1; i <= 20; ++i) {
        stage.runTo(stage.seconds * float(i) / 20);
        fx::Picture picture;
        engine.effects.draw(picture);
        for (auto& sprite : picture.sprites)
            reaches.push_back(distance(sprite.position, stage.stage->transform.position()) + sprite.size / 2);
    }
    // Leaves out the farthest tenth, so that a few stray sprites don't shrink the rest: of 41
    // reaches, the one at index 36 counts.
    auto most = reaches.begin() + std::ptrdiff_t(reaches.size() * 9 / 10);
    std::ranges::nth_element(reaches, most);
    float hull = stage.hull ? length(stage.stage->get<EffectPlayer>()->extent) : 0;
    bool beam = std::ranges::count(stage.effect.ribbons, fx::RibbonKind::Beam, &fx::Ribbon::kind);
    // Trails and beams are ribbons, which the sprites don't measure, so they get a least reach; a
    // beam's 24 is about the way to the target.
    return std::max({*most, hull, stage.flies ? 8.f : 0.f, beam ? 24.f : 0.f});
}

static void take(const Options& options) {
    constexpr int edge = 320;
    Window window({.size = {edge, edge}, .place = Window::Place::Memory});
    Engine engine;
    Renderer renderer(window, engine);
    engine.drawing.sky.hold(engine.scene(), "Skyboxes/" + options.sky);
    Pixels sheet = Pixels::black({edge * options.strip, edge * int(options.names.size())});
    for (int row = 0; row < int(options.names.size()); ++row) {
        float reach = reachOf(engine, options.names[row], options) / options.zoom;
        Stage stage(engine, options.names[row], options);
        // Unless the effect lasts, the power of 1.5 crowds the columns towards the start: of 8,
        // column 4 falls at 0.37 of the time instead of 0.52.
        for (int column = 0; column < options.strip; ++column) {
            // Most happens at the beginning.
            stage.runTo(stage.seconds *
                        std::pow((float(column) + 0.15f) / float(options.strip), stage.effect.lasting ? 1.f : 1.5f));
            View view{.degreesHigh = 30, .nearest = 0.5f, .farthest = 3000, .size = {edge, edge}};
            view.eye.rotation = fromAngles({32, -50, 0});
            // Taken anew for each column, so the camera keeps up with a stage that flies.
            view.eye.position = stage.stage->transform.position() - view.eye.rotation * forward * reach * 4.f;
            renderer.draw(view);
            sheet.put(window.picture(), {column * edge, row * edge});
        }
        std::printf("%d: %s, %.1f s\n", row + 1, options.names[row].c_str(), stage.seconds);
    }
    sheet.save(options.out);
}

int main(int count, char** words) try {
    Options options = read(count, words);
    if (options.out.empty() || options.names.empty()) {
        std::fputs(help, stderr);
        return 2;
    }
    take(options);
} catch (const std::exception& problem) {
    std::fprintf(stderr, "effect: %s\n", problem.what());
    return 1;
}
