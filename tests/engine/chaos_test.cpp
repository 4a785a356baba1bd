/*
 * Lets many components do random things to each other in the middle of their own hooks, and checks
 * that the engine still calls those hooks in the right order. A Chaos may destroy, switch, move,
 * copy or subscribe another by way of act(), while expect() compares a call with what the
 * component remembers of itself. The random numbers, the handles, the event and the count of
 * routines are shared by all of them; the test at the end reseeds the numbers and clears the
 * handles for each round.
 */
#include <random>

#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "recorder.h"

/// Does something violent in every hook, and watches over the order in which its own are called.
class Chaos : public Component {
public:
    static inline std::mt19937 random;
    // Handles of the dead stay in the list and yield null, for which act() takes the component
    // itself.
    static inline std::vector<Handle<Chaos>> all;
    static inline Event<int> news;
    static inline int wandering = 0;
    // Yields 0 to sides - 1; sides must not be 0, which is why act() asks first whether the list
    // is empty.
    static size_t roll(size_t sides) { return random() % sides; }

    void fields(Fields& f) override {
        f("friend", buddy);
        f("generation", generation);
    }
    void onCreate() override {
        expect(life == 0);
        life = 1;
        all.push_back(*this);
        act();
    }
    void onEnable() override {
        expect(life == 1 && !on);
        // Set before act(), which may pick this very component and switch it off, and onDisable
        // expects on.
        on = true;
        act();
    }
    void onStart() override {
        expect(on && !started);
        started = true;
        act();
    }
    void onPhysicsStep(float) override {
        expect(on && started && alive());
        act();
    }
    void onFrame(float) override {
        expect(on && started && alive());
        act();
    }
    void onDisable() override {
        expect(on);
        on = false;
        act();
    }
    void onDestroy() override {
        expect(life == 1 && !on);
        life = 2;
        act();
    }
    void onContactEnter(const Contact& contact) override {
        expect(alive() && contact.other.running());
        act();
    }
    void onContactExit(const Contact& contact) override {
        expect(alive() && contact.other.running());
        act();
    }

private:
    void expect(bool right) const { EXPECT_TRUE(right) << title() << " life " << life << " on " << on; }

    Routine wander() {
        struct Count {
            Count() { ++wandering; }
            // Also runs when a routine is destroyed while it waits, so the count stays right.
            ~Count() { --wandering; }
        } count;
        while (wandering < 100) {
            co_await firstOf(seconds(roll(10) / 60.0), news, nextFrame());
            expect(alive() && object().active());
            act();
        }
    }

    void act() {
        if (roll(3)) return;
        Chaos* victim = all.empty() ? nullptr : all[roll(all.size())].get();
        if (!victim) victim = this;
        switch (roll(14)) {
        case 0:
            // With the rolls before it this happens in about one of 3 * 14 * 3 = 126 calls, or too
            // little would live on.
            if (roll(3) == 0) victim->object().destroy();
            break;
        case 1: victim->destroy(); break;
        // Any roll but 0 counts as true, so three of four switch on.
        case 2: victim->object().setActive(roll(4)); break;
        case 3: victim->setEnabled(roll(4)); break;
        case 4:
            if (victim->alive()) object().setParent(roll(2) ? &victim->object() : nullptr);
            break;
        case 5: wander(); break;
        case 6: victim->wander().pause(); break;
        case 7: news.subscribe(*victim, [victim](int) { victim->act(); }); break;
        case 8:
            if (roll(20) == 0) news.raise(1);
            break;
        case 9: victim->stopRoutines(); break;
        case 10:
            if (!victim->get<RigidBody>()) victim->object().add<RigidBody>().kinematic = roll(2);
            break;
        case 11:
            if (!victim->get<SphereCollider>()) victim->object().add<SphereCollider>().isTrigger = roll(2);
            break;
        case 12: transform().setPosition({float(roll(50)), 0, 0}); break;
        case 13:
            // Copies copy themselves in turn; the limits on generation and number stop them from
            // filling the scene.
            if (generation > 6 || scene().all<Chaos>(Which::All).size() > 150) break;
            Chaos& child =
                victim->scene()
                    .instantiate(object(), {.parent = victim->alive() && roll(2) ? &victim->object() : nullptr})
                    .require<Chaos>();
            child.generation = generation + 1;
            child.buddy = victim;
        }
    }

    // life is 0 before onCreate, 1 until onDestroy and 2 after it.
    int life = 0, generation = 0;
    bool on = false, started = false;
    Handle<Chaos> buddy;
};
static const RegisterComponent<Chaos> registered;

TEST_F(EngineTest, SurvivesWhateverHooksDo) {
    game.templates.add(
        "chaos",
        R"({ "components": { "SphereCollider": { "isTrigger": true }, "Chaos": {} }, "children": { "below": { "components": { "Chaos": {}, "SphereCollider": {} } } } })");
    for (unsigned seed = 0; seed < 3; ++seed) {
        Chaos::random.seed(seed);
        Chaos::all.clear();
        game.scenes.change("chaos");
        Handle<Scene> side;
        for (int frame = 0; frame < 40; ++frame) {
            for (int i = 0; i < 3; ++i) game.scene().instantiate("chaos", {.position = {float(Chaos::roll(50)), 0, 0}});
            // Added at frames 10 and 30 and removed five frames later, with whatever Chaos has
            // done across the two scenes.
            if (frame % 20 == 10) side = game.scenes.add("chaos");
            if (frame % 20 == 15 && side) game.scenes.remove(*side);
            game.runFrames(1);
        }
    }
    for (auto& line : takeLog())
        EXPECT_TRUE(line.ends_with("cannot be put below itself") || line.ends_with("has no Chaos") ||
                    line.ends_with("whose target is gone"))
            << line;
}
