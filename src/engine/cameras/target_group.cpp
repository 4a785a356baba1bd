#include "engine/cameras/target_group.h"

#include <algorithm>

static const RegisterComponent<TargetGroup> registered;

void TargetGroup::Target::fields(Fields& f) {
    f("object", object);
    f("weight", weight);
    f("radius", radius);
}

void TargetGroup::fields(Fields& f) { f("targets", targets); }

std::optional<Ball> ballAround(const SceneObject* target) {
    if (!target) return {};
    const TargetGroup* group = target->get<TargetGroup>();
    if (!group) return Ball{target->transform.drawn().position};

    float heaviest = 0, all = 0;
    Ball ball;
    for (auto& t : group->targets) {
        if (!t.object) continue;
        heaviest = std::max(heaviest, t.weight);
        all += t.weight;
        ball.centre += t.object->transform.drawn().position * t.weight;
    }
    if (all <= 0) return {};
    ball.centre /= all;
    for (auto& t : group->targets)
        if (t.object)
            ball.radius =
                std::max(ball.radius, (distance(ball.centre, t.object->transform.drawn().position) + t.radius) * t.weight / heaviest);
    return ball;
}
