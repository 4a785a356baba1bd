/*
 * Turns the passing of time into values. The public starts wrap the caller's function into one
 * that takes a part, and `begin` runs that in a routine, where `over` supplies the time and
 * `along` bends it. The wrappers take a part of exactly 1 as the sign for the end value, and
 * `applied` keeps the wrapped function so that `settle` can send that 1 itself.
 */
#include "engine/time/tween.h"

#include <tweeny/easing.h>

#include "engine/data/fields.h"
#include "engine/data/per_value.h"

// Makes a plain function of each easing, so that the table can hold pointers.
template <auto& easing> static float run(float part) { return easing.run(part, 0.f, 1.f); }

float along(Curve curve, float part) {
    using e = tweeny::easing;
    // Has to keep the order of Curve, which is the index.
    static constexpr PerValue<Curve, float (*)(float)> curves{
        run<e::linear>,        run<e::quadraticIn>,    run<e::quadraticOut>,     run<e::quadraticInOut>,
        run<e::cubicIn>,       run<e::cubicOut>,       run<e::cubicInOut>,       run<e::quarticIn>,
        run<e::quarticOut>,    run<e::quarticInOut>,   run<e::quinticIn>,        run<e::quinticOut>,
        run<e::quinticInOut>,  run<e::sinusoidalIn>,   run<e::sinusoidalOut>,    run<e::sinusoidalInOut>,
        run<e::exponentialIn>, run<e::exponentialOut>, run<e::exponentialInOut>, run<e::circularIn>,
        run<e::circularOut>,   run<e::circularInOut>,  run<e::bounceIn>,         run<e::bounceOut>,
        run<e::bounceInOut>,   run<e::elasticIn>,      run<e::elasticOut>,       run<e::elasticInOut>,
        run<e::backIn>,        run<e::backOut>,        run<e::backInOut>};
    return curves[curve](part);
}

void Course::fields(Fields& f) {
    f("seconds", seconds);
    f("curve", curve);
    f("timeline", timeline);
}

static Routine repeat(Owner& owner, Course course, int times, std::function<void(float)> apply) {
    for (; times > 1; --times)
        co_await over(
            owner, course.seconds,
            [=](float part) {
                // Rounds before the last leave out the 1, which would apply the end value too
                // early; the next round starts with 0 at once.
                if (part < 1) apply(along(course.curve, part));
            },
            course.timeline);
    // The end goes round the curve, whose result may miss 1 by a rounding error.
    co_await over(
        owner, course.seconds, [=](float part) { apply(part == 1 ? 1 : along(course.curve, part)); }, course.timeline);
}

void Tween::begin(Owner& owner, const Course& course, int times, std::function<void(float)> apply) {
    work.stop();
    applied = apply;
    if (owner.mayWork()) work = repeat(owner, course, times, std::move(apply));
    else applied(1);
}

void Tween::blink(Owner& owner, int times, const Course& each, std::function<void(bool)> apply) {
    // With a linear curve and 0.25 seconds it is off for the first 0.125, then on.
    begin(owner, each, times, [=](float part) { apply(part >= 0.5f); });
}

void Tween::shake(Owner& owner, float strength, const Course& course, std::function<void(Vector3)> apply) {
    constexpr float swings = 40;  // radians a second; the axes differ, so that it never looks like a circle
    float seconds = float(course.seconds);
    begin(owner, course, 1, [=](float part) {
        float phase = part * seconds * swings;
        // On a linear curve with strength 2, each axis stays within 1 at half time.
        apply(part == 1 ? Vector3{}
                        : Vector3{std::sin(phase), std::sin(phase * 1.3f + 1), std::sin(phase * 0.7f + 2)} *
                              (strength * (1 - part)));
    });
}

void Tween::settle() {
    // After an end or a stop nothing is applied again.
    if (!work.running()) return;
    work.stop();
    applied(1);
}
