/*
 * Simulates a rope as a chain of points that remember where they were one step ago, so their speed
 * is the difference of two places. Each physics step fits the number of points to the length,
 * moves them, ties the ends and then corrects the distances between neighbours. The late frame
 * only draws, between the last two places.
 */
#include "foundation/effects/verlet_rope.h"

#include "engine/drawing/line_renderer.h"
#include "engine/math/random.h"
#include "engine/time/clock.h"

static const RegisterComponent<VerletRope> registered;

void VerletRope::fields(Fields& f) {
    f("start", start);
    f("end", end);
    f("totalLength", totalLength);
    f("segmentPartLength", segmentPartLength);
    f("gravity", gravity);
    f("randomGravityAmount", randomGravityAmount);
    f("simulateWhenOffScreen", simulateWhenOffScreen);
}

size_t VerletRope::segmentCount() const {
    // Used as the number of points: a length of 10 in parts of 5 gives 2. A length or part of 0 or
    // less gives 0.
    return segmentPartLength > 0 && totalLength > 0 ? size_t(rounded(totalLength / segmentPartLength)) : 0;
}

void VerletRope::tieTo(SceneObject& other, float slack) {
    const Vector3 from = (start ? start->transform : transform()).position();
    end = other;
    // Measured once, here: 20 apart with a slack of 1.5 makes 30, and later movement does not
    // change it.
    totalLength = distance(from, other.transform.position()) * slack;
}

void VerletRope::reset() {
    points.clear();
    if (auto* line = get<LineRenderer>()) line->positions.clear();
}

void VerletRope::settle() {
    constexpr int stepsToRest = 600;
    for (int i = 0; i < stepsToRest; ++i) {
        onPhysicsStep(float(Clock::frameSeconds));
        // Takes away all speed after each step, so the points creep to their rest instead of
        // swinging past it.
        for (Point& point : points) point.before = point.now;
    }
}

void VerletRope::onPhysicsStep(float seconds) {
    auto* line = get<LineRenderer>();
    // An empty rope is let through even off screen, so that its points get made.
    if (line && !points.empty() && !simulateWhenOffScreen && !line->isOnScreen()) return;

    // The rope grows and shrinks at its start, where it runs off the reel.
    Vector3 from = start ? start->transform.position() : transform().position();
    size_t count = segmentCount() > 0 ? segmentCount() : points.size();  // no rope is 0 long
    if (points.size() > count) points.erase(points.begin(), points.end() - long(count));
    while (points.size() < count) {
        Vector3 beside = from + Random::onSphere(0.1f);  // two that lie on each other would never part
        points.insert(points.begin(), {beside, beside});
    }
    if (points.empty()) return;

    auto chance = [](float most) { return Random::real(-most, most); };
    const Vector3 most = randomGravityAmount;
    const Vector3 pull = most == Vector3() ? gravity : Vector3{chance(most.x), chance(most.y), chance(most.z)};
    for (size_t i = 1; i < points.size(); ++i) {
        Vector3 way = points[i].now - points[i].before;
        points[i].before = points[i].now;
        // The pull lengthens the way itself: 10 over a step of 0.02 adds 0.2 units to each step's
        // movement, on top of what it had.
        points[i].now += way + pull * seconds;
    }
    points.front().now = from;
    if (end) points.back().now = end->transform.position();
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        Vector3 &a = points[i].now, &b = points[i + 1].now, apart = b - a;
        // Points 7 apart with parts of 5 have an excess of 2, so each moves 1 towards the other;
        // in the first pair the second point moves all 2. Points too close have a negative excess
        // and are pushed apart.
        Vector3 excess = normalized(apart) * (length(apart) - segmentPartLength);
        float yielding = i == 0 ? 0 : 0.5f;  // the first point stays where it is tied
        a += excess * yielding;
        b -= excess * (1 - yielding);
    }
}

/// In slow motion, several pictures are drawn between two steps. A taut rope, too, is seen to reach what it is tied to.
void VerletRope::onLateFrame(float) {
    auto* line = get<LineRenderer>();
    if (!line || points.empty()) return;
    line->positions.clear();
    for (const Point& p : points) line->positions.push_back(mix(p.before, p.now, DrawTime::sinceStep));
    // The step does not update `before` of the first point, so its mixed place is replaced by
    // where the start is drawn.
    line->positions.front() = (start ? start->transform : transform()).drawn().position;
    if (end) line->positions.back() = end->transform.drawn().position;
}
