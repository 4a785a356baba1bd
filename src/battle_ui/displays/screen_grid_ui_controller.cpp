/*
 * Moves the marks by writing an offset and a frame to the model. A running shake comes first and
 * replaces the offset with random jumps. Otherwise two separate cycles give the drift and the
 * breath, and a running sway lends the drift its own distance and length. Crates and great blasts
 * reported by BattleNews start shakes and sways.
 */
#include "battle_ui/displays/screen_grid_ui_controller.h"

#include "battle/field/pickup_bundle_controller.h"
#include "combat/battle_news.h"
#include "engine/math/random.h"

static const RegisterComponent<ScreenGridUIController> registered;

/// The screen shakes when a crate bursts, and sways when a ship goes up somewhere.
static constexpr float crateAmount = 8.5f, crateSeconds = 0.2f, blastSeconds = 5, blastSwayLength = 0.1f;
static constexpr Vector2 blastSway{200, 200};

void ScreenGridUIController::fields(Fields& f) {
    UIController::fields(f);
    f("maxSwayDistance", maxSwayDistance);
    f("swayFrequency", swayFrequency);
    f("minScale", minScale);
    f("maxScale", maxScale);
    f("scaleFrequency", scaleFrequency);
}

void ScreenGridUIController::onStart() {
    BattleNews& news = BattleNews::current();
    news.onCrateOffered.subscribe(*this, [this](PickupBundleController& crate) {
        crate.onDropItem.subscribe(*this, [this](PickupController&) { shake(crateAmount, crateSeconds); });
    });
    news.onGreatBlast.subscribe(*this, [this] { sway(blastSway, blastSwayLength, blastSeconds); });
}

void ScreenGridUIController::shake(float amount, float duration) {
    shakeAmount = amount;
    shakeEnd = {clock(), duration};
}

void ScreenGridUIController::sway(Vector2 distance, float frequency, float duration) {
    if (!running()) return;
    swayDistance = distance;
    swayLength = frequency;
    swayEnd = {clock(), duration};
}

template <class T> T ScreenGridUIController::Cycle<T>::at(double now, float length, const std::function<T()>& next) {
    float part = float(now - began) / length;
    // A cycle begins anew on its first use or when its length is over. The length may differ from
    // call to call: 3 seconds into a drift of 9, a sway of 0.1 makes the part 30, so a new goal is
    // picked at once.
    if (part > 1 || began == 0) {
        began = now;
        goal = next();
        part = 0;
    }
    // The factor is 0 at the start, 1 halfway and 0 again at the end, so a cycle that runs its
    // full length changes its goal while the marks are at rest.
    return goal * (0.5f - 0.5f * std::cos(part * 2 * std::numbers::pi_v<float>));
}

void ScreenGridUIController::onFrame(float) {
    const double now = clock().gameSeconds;
    auto aside = [](float most) { return float(Random::real(-most, most)); };
    if (!shakeEnd.isDue(clock())) {
        // Each frame of a shake picks a new place. The return leaves the frame of the marks as it
        // was.
        model.offset = {aside(shakeAmount), aside(shakeAmount)};
        return;
    }
    const bool sways = !swayEnd.isDue(clock());
    const Vector2 farthest = sways ? swayDistance : maxSwayDistance;
    model.offset = drift.at(now, sways ? swayLength : swayFrequency,
                            [&] { return Vector2(aside(farthest.x), aside(farthest.y)); });
    // Half of the growth goes to each side: a scale of 1.03 gives 0.015 at the peak, and a frame
    // from -0.015 to 1.015.
    const float more = breath.at(now, scaleFrequency, [&] { return float(Random::real(minScale, maxScale)) - 1; }) / 2;
    model.frame = {-more, -more, 1 + more, 1 + more};
}
