/*
 * Keeps one arched line for each living target and redraws it in every late frame. Targets whose
 * object is gone are dropped first, then lines are destroyed or made until the numbers match. Line
 * and target belong together only by index, so colour and points are set anew each time.
 */
#include "foundation/effects/curve_line_renderer.h"

#include "engine/drawing/line_renderer.h"
#include "engine/scene/scene.h"

static const RegisterComponent<CurveLineRenderer> registered;

void CurveLineRenderer::fields(Fields& f) {
    f("connectorTemplate", connectorTemplate);
    f("heightFactor", heightFactor);
}

void CurveLineRenderer::onLateFrame(float) {
    std::erase_if(targets, [](const Target& target) { return !target.object; });
    for (; lines.size() > targets.size(); lines.pop_back()) lines.back()->object().destroy();
    while (lines.size() < targets.size())
        lines.push_back(scene().instantiate(connectorTemplate, {.parent = &object()}).require<LineRenderer>());
    for (size_t i = 0; i < lines.size(); ++i) {
        lines[i]->colour = targets[i].colour;
        arch(*lines[i], targets[i].object->transform.drawn().position);
    }
}

void CurveLineRenderer::arch(LineRenderer& line, Vector3 to) const {
    constexpr int pieces = 24;
    // `above` is the control point of a quadratic curve: with ends 10 apart and a factor of 1 it
    // lies 10 above the middle, and the curve peaks at 5.
    Vector3 from = transform().drawn().position, above = (from + to) / 2.f + upward * distance(from, to) * heightFactor;
    line.local = false;
    line.positions.clear();
    for (int i = 0; i <= pieces; ++i) {
        float part = float(i) / pieces;
        line.positions.push_back(mix(mix(from, above, part), mix(above, to, part), part));
    }
}
