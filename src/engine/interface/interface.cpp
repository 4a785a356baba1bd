/*
 * Keeps the open screens in one list sorted by layer, and takes them through input, layout,
 * stepping and painting. The constructor hangs the interface into the engine's input and layout
 * hooks, and the destructor takes it out again. A frame goes through update(), which lays out
 * before it steps the widgets and closes screens that have faded; paint() then redraws only if
 * something has changed. What widgets want done to the game is queued by post() and run by
 * deliver(), once the hands or the frame are through with the widgets.
 */
#include "engine/interface/interface.h"

#include <algorithm>
#include <filesystem>

#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "engine/files/resources.h"
#include "engine/input/input_event.h"
#include "engine/interface/hands.h"
#include "engine/interface/kit.h"
#include "engine/interface/look/model_picture.h"
#include "engine/interface/popups.h"
#include "engine/interface/screen.h"
#include "engine/interface/widgets/mark.h"

namespace ui {

/// A ship may wear the model of another one: what counts is how its template is put together.
static const Model& modelOf(const std::string& name, Engine& engine) {
    const SceneObject* original = engine.templates.find(name);
    const ModelRenderer* shown = original ? original->get<ModelRenderer>() : nullptr;
    return engine.models.get(shown ? shown->model : name);
}

Interface::Interface(Engine& engine)
    : engine(engine),
      fonts(std::make_unique<Fonts>(atlas)),
      painter(std::make_unique<Painter>(atlas, images)),
      tools(new Kit{*this, texts, images, *fonts, false}),
      handsOn(std::make_unique<Hands>(*this)),
      small(std::make_unique<Popups>(*this)) {
    fonts->set(tools->theme.fonts);
    // The part before the first slash names the model, and the ending chooses the side:
    // "scout/right" paints the model of "scout" with isRight true. The returned function keeps a
    // reference to the model, which has to live until the painting is done.
    images.paintWith("model", [&engine](const std::string& name, glm::ivec2 size) {
        return [&model = modelOf(name.substr(0, name.find('/')), engine), size, isRight = name.ends_with("/right")] {
            return paintModel(model, size, isRight);
        };
    });
    engine.input.first = [this](const InputEvent& event) { return handle(event); };
    engine.input.interfaceAt = [this](Vector2 pixel) { return handsOn->covers(pixel / pixelsPerUnit()); };
    engine.layout = [this] { update(float(Clock::frameSeconds), this->engine.clock.frameTime); };
}

Interface::~Interface() {
    // The hooks hold `this`, so they go first. Closing takes screens out of the list, hence the
    // loop over a copy.
    engine.input.first = {};
    engine.input.interfaceAt = {};
    engine.layout = {};
    small.reset();
    for (Screen* screen : std::vector(screens)) close(*screen);
}

Vector2 Interface::size() const { return engine.cameras.size / pixelsPerUnit(); }

/// A screen that has a size of its own needs that much room: the player can enlarge the interface only up to there.
float Interface::pixelsPerUnit() const {
    const Vector2 pixels = engine.cameras.size;
    const float plain = tools->touch ? pixels.x / 1280 : std::min(pixels.y / 720, pixels.x / 1280);
    // In a window of 1920 x 1080, plain is 1.5, and a zoom of 1.5 asks for 2.25. An open screen
    // 1000 units wide limits that to 1.92. One of 1600 units would need 1.2, but the limit never
    // falls below plain.
    float scale = zoom * plain;
    for (const Screen* screen : screens)
        if (const float needed = screen->root->size.x; needed > 0 && screen->isOpen())
            scale = std::min(scale, std::max(plain, pixels.x / needed));
    return scale;
}

// A frame.

void Interface::update(float realSeconds, float gameSeconds) {
    if (watch && (sinceWatched += realSeconds) > 1) {
        sinceWatched = 0;
        reloadIfChanged();
    }
    // Sleeping screens reread their texts too, because the version is noted here once for all of
    // them.
    if (std::exchange(textsSeen, texts.version) != texts.version)
        for (Screen* screen : screens) screen->root->reread();
    if (std::exchange(awakeBefore, awake().size()) != awake().size()) tools->isChanged = true;
    small->update();
    handsOn->update(realSeconds);
    layOut();
    for (Screen* screen : awake()) screen->root->stepAll(realSeconds, gameSeconds);
    // A screen that is no longer wanted stays in the list until its root has stopped being
    // visible, so it can still be stepped and drawn on its way out. awake() returns a copy, which
    // lets close() change the list meanwhile.
    for (Screen* screen : awake())
        if (!screen->isWanted && !screen->root->visible()) close(*screen);
    deliver();
}

void Interface::layOut() {
    if (std::exchange(lastSize, size()) != size())
        for (Screen* screen : screens) screen->root->invalidate();
    // The second pass runs only if a widget called layOutAgain() during the first. There is no
    // third, so widgets that ask every time cannot hold up the frame.
    for (int pass = 0; pass < 2; ++pass) {
        again = false;
        for (Screen* screen : awake()) {
            Widget& root = *screen->root;
            screen->refresh();
            if (std::exchange(root.pad, safeArea()) != root.pad) root.invalidate();
            if (root.visible()) root.arrange({{}, size()});
        }
        if (!again) return;
    }
}

const Painter& Interface::paint() {
    // Going from 1280 x 720 to 2560 x 1440 leaves size() the same, so nothing is laid out anew,
    // yet the scale doubles.
    const bool hasOtherPixels = painter->pixelsPerUnit() != pixelsPerUnit();  // in a larger window of the same shape
    if (!tools->isChanged && !atlas.isWaiting && !hasOtherPixels) return *painter;
    tools->isChanged = false;
    tools->view = engine.cameras.view();
    tools->panels.clear();
    tools->marks.clear();
    // The panels of all awake screens are gathered before the first one is drawn.
    for (Screen* screen : awake()) collectPanels(*screen->root, tools->panels);
    painter->begin(pixelsPerUnit(), engine.cameras.size);
    for (Screen* screen : awake()) screen->root->drawAll(*painter, Normal);
    if (const Widget* focus = handsOn->marked())
        painter->panel(focus->box.grown(3), tools->theme.panel("focus"), Normal);
    return *painter;
}

// Screens.

void Interface::open(Screen& screen) {
    // Taking it out first lets an open screen be opened again without standing in the list twice.
    // It then goes above the others of its layer: with layers 0, 1, 1, 2, a new 1 lands just
    // before the 2.
    std::erase(screens, &screen);
    screen.shownAt = ++screensShown;
    screens.insert(std::ranges::find_if(screens, [&](Screen* other) { return other->layer > screen.layer; }), &screen);
    tools->isChanged = true;
}

void Interface::close(Screen& screen) {
    // The widgets die here, but the Screen itself does not: it belongs to somebody else.
    std::erase(screens, &screen);
    screen.isWanted = false;
    screen.root.reset();
    tools->isChanged = true;
}

std::vector<Screen*> Interface::awake() const {
    std::vector<Screen*> found = screens;
    std::erase_if(found, [](Screen* screen) { return screen->asleep(); });
    return found;
}

std::vector<Screen*> Interface::reachable() const {
    std::vector<Screen*> found = awake();
    // Closing and inert screens are dropped before the search for a modal one, so they do not
    // block what lies below them.
    std::erase_if(found, [](Screen* screen) { return !screen->isOpen() || screen->inert.held(); });
    std::ranges::reverse(found);
    auto modal = std::ranges::find_if(found, &Screen::isModal);
    if (modal != found.end()) found.erase(modal + 1, found.end());
    return found;
}

bool Interface::showsKeysOf(const Screen& screen) const {
    return !keyHintsOff.held() && !screen.inert.held() && !(screen.hasGameKeys && engine.input.keyboardOff.held());
}

Widget* Interface::find(const std::string& name) const {
    // A hidden match does not end the search; the screens above are still tried.
    for (Screen* screen : awake())
        if (Widget* found = screen->root->findPath(name); found && found->isShown()) return found;
    return nullptr;
}

Widget* Interface::hit(Vector2 at, const Widget::Wanted& wanted) const {
    for (Screen* screen : reachable())
        if (Widget* found = screen->root->hit(at, wanted)) return found;
    return nullptr;
}

void Interface::post(const Screen& screen, std::function<void()> event) {
    posted.push_back({screen, std::move(event)});
}

void Interface::deliver() {
    while (!posted.empty()) {
        // The event is moved out and erased before it runs, because it may post others and so move
        // the vector's contents. Those run in this same loop.
        Posted next = std::move(posted.front());
        posted.erase(posted.begin());
        if (!next.screen) continue;
        Home::Stay here(next.screen->home());
        next.event();
    }
}

void Interface::playSound(const std::string& name) {
    if (!name.empty()) engine.sound.play("Sound/ui_" + name, {.channel = SoundChannel::Interface});
}

void Interface::ask(const Owner& owner, Question question, std::function<void(int)> then) {
    small->ask(owner, std::move(question), std::move(then));
}

// Input.

bool Interface::handle(const InputEvent& event) {
    // Events wait until the hands are done, as they may close the very screen whose widget was
    // just pressed.
    bool used = handsOn->handle(event);
    deliver();
    return used;
}

bool Interface::isAt(Vector2 pixel) { return handsOn->isAt(pixel / pixelsPerUnit()); }

bool Interface::tap(const std::string& what, int number) {
    bool done = handsOn->tap(what, number);
    deliver();
    return done;
}

std::optional<Box> Interface::writingPlace() const {
    const Widget* field = handsOn->writing();
    if (!field) return {};
    return Box{field->box.min * pixelsPerUnit(), field->box.max * pixelsPerUnit()};
}

// Changing the look.

void Interface::setTouch(bool touch) {
    if (touch == tools->touch) return;
    // Has to be set before reload(), which builds the new kit from this flag.
    tools->touch = touch;
    reload();
}

void Interface::reload() {
    guarded([] { return "interface"; },
            [&] {
                // The new kit and all new roots are built aside. If a template throws, the swap
                // below is not reached, and the screens keep their old widgets.
                std::unique_ptr<Kit> fresh(new Kit{*this, texts, images, *fonts, tools->touch});
                fonts->set(fresh->theme.fonts);
                std::vector<std::unique_ptr<Widget>> roots;
                for (Screen* screen : screens) {
                    roots.push_back(screen->built(*fresh));
                    roots.back()->show = screen->isOpen();
                }
                for (size_t i = 0; i < screens.size(); ++i) std::swap(screens[i]->root, roots[i]);
                roots.clear();  // before the templates that they were made from
                tools = std::move(fresh);
            });
}

void Interface::reloadIfChanged() {
    int64_t newest = 0;
    for (const std::string& file : resources::list("Interface", ".json"))
        newest = std::max<int64_t>(newest,
                                   std::filesystem::last_write_time(resources::find(file)).time_since_epoch().count());
    // The first call has nothing to compare with and only notes the newest time. The time is noted
    // after a failed reload as well, so a broken file is not read again until it is saved anew.
    if (filesFrom && newest > filesFrom) reload();
    filesFrom = newest;
}

}  // namespace ui
