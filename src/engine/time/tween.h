#pragma once

#include <cmath>

#include "engine/data/value_type.h"
#include "engine/time/routine.h"

/// How a value gets from one end to the other: the curves of the tweeny library.
NAMED_ENUM(Curve, Linear, QuadraticIn, QuadraticOut, QuadraticInOut, CubicIn, CubicOut, CubicInOut, QuarticIn,
           QuarticOut, QuarticInOut, QuinticIn, QuinticOut, QuinticInOut, SinusoidalIn, SinusoidalOut, SinusoidalInOut,
           ExponentialIn, ExponentialOut, ExponentialInOut, CircularIn, CircularOut, CircularInOut, BounceIn, BounceOut,
           BounceInOut, ElasticIn, ElasticOut, ElasticInOut, BackIn, BackOut, BackInOut);
/// 0 at 0, 1 at 1; some curves swing over in between.
float along(Curve curve, float part);

/// The course of a change, in code or in data: {.seconds = 0.5, .curve = Curve::CubicOut, .timeline = Timeline::Real}.
struct Course {
    double seconds = 0.25;
    Curve curve = Curve::QuadraticInOut;
    Timeline timeline = Timeline::Game;

    void fields(Fields& f);
};

/// One thing that changes smoothly, as a member of whoever changes it: a brightness, a height, a colour.
/// A new start replaces the old one. A natural end applies the end value exactly, a stop leaves what is there.
///
///     fade.start(*this, alpha, 0.f, {.seconds = 0.5}, [this](float a) { alpha = a; });
///     co_await fade.running();
class Tween {
public:
    /// The owner is whoever waits for the result. The first value is applied at once; on an inactive object, the last.
    template <class T>
    void start(Owner& owner, T from, std::type_identity_t<T> to, const Course& course,
               std::type_identity_t<std::function<void(T)>> apply) {
        begin(owner, course, 1, [=](float part) { apply(part == 1 ? to : T(from + (to - from) * part)); });
    }
    /// There and back, so many times; at the end the value is `rest` again.
    template <class T>
    void pulse(Owner& owner, T rest, std::type_identity_t<T> peak, int times, const Course& each,
               std::type_identity_t<std::function<void(T)>> apply) {
        begin(owner, each, times,
              [=](float part) { apply(part == 1 ? rest : T(rest + (peak - rest) * (1 - std::abs(2 * part - 1)))); });
    }
    /// Off and on, so many times; at the end it is on.
    void blink(Owner& owner, int times, const Course& each, std::function<void(bool on)> apply);
    /// An offset that trembles and dies away; at the end it is zero.
    void shake(Owner& owner, float strength, const Course& course, std::function<void(Vector3 offset)> apply);

    void stop() { work.stop(); }
    /// Jumps to the end: for showing and hiding, which never stay half done.
    void settle();

    const Routine& running() const { return work; }

private:
    void begin(Owner& owner, const Course& course, int times, std::function<void(float part)> apply);

    Routine work;
    std::function<void(float part)> applied;
};
