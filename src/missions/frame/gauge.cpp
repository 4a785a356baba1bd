/*
 * Writes the text and the optional bar straight into the shared display's model, does nothing
 * where there is no display, and hides it again in the destructor.
 */
#include "missions/frame/gauge.h"

#include "battle_ui/displays/gauge_ui_controller.h"

Gauge::~Gauge() {
    if (auto* display = GaugeUIController::instance()) display->model.isShown = false;
}

void Gauge::show(const std::string& text, std::optional<float> part) {
    auto* display = GaugeUIController::instance();
    if (!display) return;
    GaugeModel& model = display->model;
    model.isShown = true;
    model.text = text;
    model.hasBar = part.has_value();
    model.part = part.value_or(0);
}
