/*
 * Shows the screen of each component type that is a UI controller, first without touch and then
 * with it. The interface gets its texts before the first screen, and a new component is made for
 * each showing.
 */
#include "devtools/content/content_checks.h"
#include "engine/interface/ui_controller.h"
#include "foundation/interface_texts.h"

content::Faults content::checkScreens() {
    Faults faults;
    Engine engine;
    engine.interface = std::make_unique<ui::Interface>(engine);
    InterfaceTexts::provide(*engine.interface);
    for (bool touch : {false, true}) {
        engine.interface->setTouch(touch);
        for (const ComponentType* type : ComponentType::all()) {
            std::unique_ptr<Component> component = type->make();
            if (auto* controller = dynamic_cast<AnyUIController*>(component.get()))
                collect(faults, [&] { controller->anyScreen().show(*engine.interface); });
        }
    }
    return faults;
}
