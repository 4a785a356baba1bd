/*
 * Turns an object or a group into one middle, weighted over the targets that still exist, and
 * balls around it.
 */
#include "engine/cameras/target_group.h"

#include <algorithm>

static const RegisterComponent<TargetGroup> registered;

void TargetGroup::Target::fields(Fields& f) {
    f("object", object);
    f("weight", weight);
    f("radius", radius);
}

void TargetGroup::fields(Fields& f) { f("targets", targets); }

std::optional<Subject> subjectOf(const SceneObject* target) {
    if (!target) return {};
    const TargetGroup* group = target->get<TargetGroup>();
    if (!group) return Subject{target->transform.drawn().position, {}};

    float heaviest = 0, all = 0;
    Subject subject;
    for (auto& t : group->targets) {
        if (!t.object) continue;
        heaviest = std::max(heaviest, t.weight);
        all += t.weight;
        subject.middle += t.object->transform.drawn().position * t.weight;
    }
    // Without a living target that weighs anything there is no middle, and the division would be
    // by 0.
    if (all <= 0) return {};
    subject.middle /= all;
    // Weight 2 at 0 and weight 1 at 9 give the middle 3; the lighter ball, 6 away, is drawn in to
    // 3.
    for (auto& t : group->targets)
        if (const float part = t.weight / heaviest; t.object)
            subject.balls.push_back({(t.object->transform.drawn().position - subject.middle) * part, t.radius * part});
    return subject;
}
