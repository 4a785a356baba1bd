/*
 * Takes the picture away from the player and gives it back, both tied to the lifetime of objects.
 * A Cutscene holds parts of BattleView, turns input and world marks off, and drops the Aim that
 * was waiting. Its current Shot reports to BattleCameraService, which knows the newest of several.
 * While play() runs a timeline, the timeline's signals call the other methods by name, and these
 * work through BattleView's events, the live camera and TimeScaleService.
 */
#include "combat/cutscene.h"

#include "combat/battle_view.h"
#include "combat/player_command.h"
#include "combat/player_input.h"
#include "combat/time_scale_service.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/cameras/camera_extensions.h"
#include "foundation/cameras/virtual_camera_extensions.h"
#include "foundation/defaults_service.h"
#include "foundation/records/campaign_script.h"

static constexpr double blackSeconds = 0.25, fadeSeconds = 0.1;

Shot::Shot(std::vector<BattleCameraService::CutsceneTarget> targets) : Shot(std::move(targets), {}) {}

Shot::Shot(std::vector<BattleCameraService::CutsceneTarget> targets, Options options)
    : targets(std::move(targets)), options(options) {
    if (auto* camera = BattleCameraService::instance()) camera->begin(*this);
}

Shot::~Shot() {
    auto* camera = BattleCameraService::instance();
    if (camera && camera->end(*this) && options.fadesBack)
        BattleView::current().onFadeToBlack.raise(blackSeconds, fadeSeconds);
}

Cutscene::Cutscene(Of whom) {
    BattleView& view = BattleView::current();
    // isActive() reads `stories`, so a Module's film never counts as a story; it makes messages
    // wait instead.
    if (whom == Of::Story) {
        view.stories.hold(*this);
        view.onStoryBegun.raise();
    } else view.messagesWait.hold(*this);
    view.displaysOff.hold(*this);
    PlayerCommand::current().cancelAwaited();  // who aims slows the battle down
    togglePlayerInput(*this, false);
    CameraExtensions::toggleWorldUI(*this, false);
}

Cutscene::~Cutscene() {
    auto* camera = BattleCameraService::instance();
    // The camera must be checked first, because isSeen() uses the service without asking. If
    // another Shot is newer, the angle is left alone, since it belongs to that one.
    if (camera && circling.running() && isSeen()) camera->resetCutsceneVCam();
    if (auto* view = BattleView::instance()) view->speaker = nullptr;
    // The members go after this, in reverse order: the tween, the circling, and last the shot,
    // whose destructor may still fade to black.
    end();
}

bool Cutscene::isActive() { return BattleView::instance() && BattleView::instance()->stories.held(); }

void Cutscene::show(std::vector<BattleCameraService::CutsceneTarget> targets, Shot::Options options) {
    // The new one begins before the old one ends, so that the player's own camera is not seen in between.
    shot = std::make_unique<Shot>(std::move(targets), options);
}

Routine Cutscene::play(Handle<TimelineDirector> timeline, bool isSkippable) {
    // Lives in the coroutine's frame, so its destructor runs when the timeline ends and also when
    // the routine is dropped halfway. It then skips what is left and clears the last subtitle.
    struct Playing : Scope {
        Handle<TimelineDirector> timeline;
        void skip() {
            if (timeline) timeline->skip();
        }
        // Lets the timeline withdraw the offer before its end. BattleView::skip then raises
        // nothing, unless somebody else still offers.
        void endSkipping() { BattleView::current().skipOffers.release(*this); }
        ~Playing() override {
            skip();
            if (auto* view = BattleView::instance()) view->onSubtitle.raise("", 0);
        }
    } playing;
    playing.timeline = timeline;
    showLetterBoxMask();
    BattleView& view = BattleView::current();
    if (isSkippable) {
        view.skipOffers.hold(playing);
        view.onSkip.subscribe(playing, &Playing::skip);
    }
    // The names are made known before play(), so that a signal at the very start can be answered.
    timeline->allow("endSkipping", playing, &Playing::endSkipping);
    timeline->allow("showSubtitle", *this, &Cutscene::showSubtitle);
    timeline->allow("fadeOut", *this, &Cutscene::fadeOut);
    timeline->allow("shake", *this, &Cutscene::shake);
    timeline->allow("blurFrom", *this, &Cutscene::blurFrom);
    timeline->allow("slowDown", *this, &Cutscene::slowDown);
    timeline->allow("restoreTime", *this, &Cutscene::restoreTime);
    timeline->allow("setBlendTime", *this, &Cutscene::setBlendTime);
    // The timeline can be destroyed during the wait, so the loop below asks the handle again each
    // time.
    timeline->play();
    while (timeline && timeline->playing()) co_await timeline->stopped;
}

void Cutscene::showSubtitle(std::string key) {
    const CampaignScript::Line* line = CampaignScript::instance().find(key);
    // Only the script knows the duration, so a key without a line cannot be shown and throws.
    if (!line) throw std::runtime_error("campaign_script.json does not say for how long " + key + " is shown");
    BattleView::current().onSubtitle.raise(DefaultsService::getDefaultString(key), line->seconds);
}

// The second argument is the time of each change: fadeOut(2) takes 0.25 seconds to black, stays
// for 2 and needs 0.25 back, 2.5 in all.
void Cutscene::fadeOut(float duration) { BattleView::current().onFadeToBlack.raise(duration, blackSeconds); }

void Cutscene::shake(float amplitude, float frequency, float duration) {
    if (VirtualCamera* camera = Engine::current().cameras.live())
        VirtualCameraExtensions::shakeFrom(*camera, amplitude, frequency, duration, true);
}

void Cutscene::blurFrom(float amount, float duration) { CameraExtensions::blurFrom(*this, amount, duration, true); }

void Cutscene::slowDown(float duration) {
    constexpr float slowest = 0.1f;
    // From a scale of 1 it falls evenly to 0.1. From 0 it would have to rise, so it starts at 0.1
    // and stays there. It runs in real time, or it would be slowed by the very scale that it sets.
    const float now = std::max(slowest, TimeScaleService::timeScale());
    slowing.start(*this, now, slowest, {.seconds = duration, .curve = Curve::Linear, .timeline = Timeline::Real},
                  [this](float scale) { TimeScaleService::setTimeScale(*this, scale); });
}

void Cutscene::restoreTime() {
    // The tween has to stop first, or its next step would slow the battle again.
    slowing.stop();
    TimeScaleService::setToLastTime(*this);
}

void Cutscene::setBlendTime(float duration) { Engine::current().cameras.blendSeconds.set(*this, true, duration); }

/// Who shows something else meanwhile turns the camera himself.
bool Cutscene::isSeen() const { return !shot || BattleCameraService::instance()->isNewest(*shot); }

void Cutscene::lookFrom(Vector3 angles, Vector3 turning) {
    // Otherwise two routines would turn the camera in the same frame.
    circling.stop();
    circling = circle(angles, turning);
}

Routine Cutscene::circle(Vector3 angles, Vector3 turning) {
    for (Handle<BattleCameraService> camera = BattleCameraService::instance(); camera; co_await nextFrame()) {
        // The angles go on turning while another Shot is seen, so this one comes back where it
        // would have been by then. A turning of 10 degrees adds 5 in half a second.
        if (isSeen()) camera->setCutsceneVCamRotation(fromAngles(angles));
        angles += turning * Engine::current().clock.frameTime;
    }
}

void Cutscene::showLetterBoxMask() { BattleView::current().letterBox.set(*this, true); }
