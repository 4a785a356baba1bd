/*
 * Turns battle news into signs and crate buttons that hang on scene objects. The two subscriptions
 * of onStart add entries to the model, and onFrame removes those whose object is gone. Nothing
 * else takes them out, so the life of the object decides how long an entry is seen.
 */
#include "battle_ui/displays/world_signs_ui_controller.h"

#include "battle/field/pickup_bundle_controller.h"
#include "combat/battle_news.h"
#include "engine/scene/scene.h"

static const RegisterComponent<WorldSignsUIController> registered;

void WorldSignsUIController::onStart() {
    BattleNews::current().onSign.subscribe(*this, &WorldSignsUIController::showSign);
    BattleNews::current().onCrateOffered.subscribe(*this, &WorldSignsUIController::offerCrate);
}

void WorldSignsUIController::showSign(Vector3 place, std::string text, float seconds) {
    // The sign gets an object of its own as its place. Its timed destruction empties the handle,
    // by which onFrame knows that the sign is over.
    SceneObject& anchor = scene().create("sign", {.position = place});
    anchor.destroyAfter(seconds);
    model.signs.push_back({anchor, std::move(text)});
}

void WorldSignsUIController::offerCrate(PickupBundleController& crate) {
    model.crates.push_back({.crate = crate.object()});
}

void WorldSignsUIController::open(const CrateButton& button) {
    // The crate may have gone since the button was last drawn.
    if (button.crate) button.crate->require<PickupBundleController>().open();
}

void WorldSignsUIController::onFrame(float) {
    std::erase_if(model.signs, [](const WorldSign& sign) { return !sign.place; });
    // This has to come before the loop below, which follows every handle without a check.
    std::erase_if(model.crates, [](const CrateButton& button) { return !button.crate; });
    for (CrateButton& button : model.crates) {
        std::optional<float> progress = button.crate->require<PickupBundleController>().progress();
        button.isOpening = progress.has_value();
        button.progress = progress.value_or(0);
    }
}
