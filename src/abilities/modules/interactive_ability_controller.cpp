#include "abilities/modules/interactive_ability_controller.h"

#include <algorithm>

#include "combat/battle_camera_service.h"
#include "combat/battle_environment_service.h"
#include "combat/battle_view.h"
#include "combat/cutscene.h"
#include "combat/player_command.h"
#include "combat/time_scale_service.h"
#include "engine/engine.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/prefs_service.h"
#include "ships/ship_controller.h"
#include "weapons/in_area.h"

/// Points this near to the own hull are no targets: there the player steers.
static constexpr float ownHull = 4;

void InteractiveAbilityController::fields(Fields& f) {
    AbilityController::fields(f);
    f("range", range);
    f("aimArea", aimArea);
    f("aimMark", aimMark);
    f("filmTemplate", filmTemplate);
    f("alwaysPlayCutscene", alwaysPlayCutscene);
}

bool InteractiveAbilityController::use() {
    if (!isAiming()) return AbilityController::use();
    aiming.stop();
    return true;
}

void InteractiveAbilityController::onFrame(float seconds) {
    AbilityController::onFrame(seconds);
    if (isAiming() && isDisabled()) aiming.stop();
    followPointer();
}

void InteractiveAbilityController::onDisable() {
    AbilityController::onDisable();
    for (Handle<SceneObject> sign : {aimArea, aimMark})
        if (sign) sign->setActive(false);
}

/// On a touchscreen there is no pointer before the tap.
void InteractiveAbilityController::followPointer() {
    if (!aimMark) return;
    const std::optional<Vector3> point = PlayerCommand::current().pointedAt;
    aimMark->setActive(isAiming() && point);
    if (point) aimMark->transform.setPosition(*point);
    aimMark->transform.setRotation(Quaternion());
}

void InteractiveAbilityController::activate() {
    if (!isAutoUse) {
        aiming = aim();
        return;
    }
    const ShipController* target = findTarget();
    if (target) {
        attackLocation = target->transform().position();
        spendAp();
        startCooldown();
        begin();
    } else {
        startCooldown();
    }
}

ShipController* InteractiveAbilityController::findTarget() const {
    const Vector3 here = ship().transform().position();
    std::vector<ShipController*> enemies = InArea(here, range).hostileTo(ship());
    std::erase_if(enemies, [](const ShipController* unit) { return unit->unitType != UnitType::Ship; });
    auto away = [&](const ShipController* unit) { return distance(unit->transform().position(), here); };
    return enemies.empty() ? nullptr : *std::ranges::min_element(enemies, {}, away);
}

Routine InteractiveAbilityController::aim() {
    {
        Aim click(PointerType::Ability);
        TimeScaleService::halfTime(click);
        if (auto* camera = BattleCameraService::instance()) camera->wideView.hold(click);
        const Prop area(aimArea.get(), Prop::Kind::Shown);
        do {
            if (co_await firstOf(click.onPicked, click.onCancelled) != 0) co_return;
        } while (!ship().isPointOutsideShip(click.point, ownHull));
        attackLocation = click.point;
    }
    onExecute.raise();
    executing = execute();
}

void InteractiveAbilityController::fireAt(Vector3 point) {
    attackLocation = point;
    begin();
}

Routine InteractiveAbilityController::execute() {
    const bool isKnown = !alwaysPlayCutscene && filmsShown > 0;
    if (hasFilm() && !isKnown && !PrefsService::gameSettings().gameplay.skipAbilityCinematics) {
        ++filmsShown;
        co_await watchFilm();
    }
    spendAp();
    startCooldown();
    begin();
}

Routine InteractiveAbilityController::watchFilm() {
    BattleView& view = BattleView::current();
    Hold cut(engine().cameras.blendSeconds, 0);
    {
        Cutscene cutscene(Cutscene::Of::Module);
        cutscene.showLetterBoxMask();
        view.skipOffers.hold(cutscene);
        TimeScaleService::freezeTime(cutscene);
        engine().cameras.realTime.hold(cutscene);
        co_await firstOf(playFilm(), view.onSkip);
    }
    // The camera cuts back at the end of this frame.
    co_await nextFrame();
}

Routine InteractiveAbilityController::playFilm() {
    const Prop film(&scene().instantiate(filmTemplate, {.parent = &ship().object()}));
    auto& director = film.get()->require<TimelineDirector>();
    onFilmReady(*film.get());
    director.timeline = Timeline::Real;
    director.play();
    while (director.playing()) {
        director.paused = BattleView::current().paused.held();
        co_await nextFrame();
    }
}

Routine InteractiveAbilityController::filmSeconds(double left) {
    while (left > Clock::rounding) {
        co_await nextFrame();
        if (!BattleView::current().paused.held()) left -= Clock::frameSeconds;
    }
}
