/*
 * Takes an ability from the call to its start, by one of two ways. For a player activate() starts
 * aim(), which waits for a valid point; for automatic use it asks findTarget() at once. Both set
 * attackLocation and end in execute(), which may show a film, then pays, starts the cooldown and
 * calls begin(). Aiming and executing are separate routines, so that aiming can be called off
 * alone.
 */
#include "abilities/modules/interactive_ability_controller.h"

#include <algorithm>

#include "abilities/modules/slow_aim.h"
#include "combat/battle_camera_service.h"
#include "combat/battle_view.h"
#include "combat/cutscene.h"
#include "combat/time_scale_service.h"
#include "engine/engine.h"
#include "engine/timelines/timeline_director.h"
#include "foundation/effects/prop.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/prefs_service.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/without_neighbours.h"
#include "weapons/in_area.h"
#include "weapons/player_weapon_controller.h"

void InteractiveAbilityController::fields(Fields& f) {
    AbilityController::fields(f);
    f("range", range);
    f("minRange", minRange);
    f("aimArea", aimArea);
    f("aimMark", aimMark);
    f("filmTemplate", filmTemplate);
    f("alwaysPlayCutscene", alwaysPlayCutscene);
    f("playCutscene", playCutscene);
}

bool InteractiveAbilityController::use() {
    // A second use during aiming calls it off. Nothing is paid by then, as execute() has not run.
    if (!isAiming()) return AbilityController::use();
    aiming.stop();
    return true;
}

void InteractiveAbilityController::onFrame(float seconds) {
    AbilityController::onFrame(seconds);
    if (isAiming() && (isDisabled() || ship().isDeadOrDestroyed())) aiming.stop();
}

void InteractiveAbilityController::activate() {
    if (!isAutoUse) {
        aiming = aim();
        return;
    }
    // Comes before the search, so a ship that finds nobody also has to wait before it tries again.
    startCooldown();
    target = findTarget();
    if (!target) return;
    attackLocation = target->transform().position();
    executing = execute();
}

ShipController* InteractiveAbilityController::findTarget() const {
    const Vector3 here = ship().transform().position();
    std::vector<ShipController*> enemies = InArea(here, range).hostileTo(ship());
    std::erase_if(enemies, [&](const ShipController* unit) { return !isTarget(*unit); });
    auto away = [&](const ShipController* unit) { return distance(unit->transform().position(), here); };
    // min_element() below needs at least one entry. This also means that the flagship is chosen
    // only when some valid enemy is within range.
    if (enemies.empty()) return nullptr;
    ShipController* flagship = isForFlagship() && ship().isEnemyNPC() ? ShipInstanceManager::flagship() : nullptr;
    ShipController* enemy = flagship ? flagship : *std::ranges::min_element(enemies, {}, away);
    // The minimum is tested on the chosen enemy alone: with minRange 50 and ships at 40 and 100,
    // the result is null.
    return away(enemy) < minRange ? nullptr : enemy;
}

Routine InteractiveAbilityController::aim() {
    constexpr double unfoldSeconds = 0.15;
    {
        // The block ends the slow aiming, the wide view and the shown area before execute()
        // starts.
        SlowAim click(PointerType::Ability, aimMark.get());
        if (!aimMark) click.hint = "title_bow_mode";
        if (auto* camera = BattleCameraService::instance()) camera->wideView.hold(click);
        const Prop area(aimArea.get(), Prop::Kind::Shown);
        unfolding.start(click, 0.f, 1.f, {.seconds = unfoldSeconds, .curve = Curve::ExponentialOut},
                        [area = aimArea](float size) {
                            if (area) area->transform.setLocalScale(Vector3(size));
                        });
        do {
            // Event 0 is the pick; a cancel leaves without paying. A point on the ship's own hull
            // makes the loop ask again, except for fighters.
            if (co_await firstOf(click.onPicked, click.onCancelled) != 0) co_return;
        } while (ship().unitType != UnitType::Fighter &&
                 !ship().isPointOutsideShip(click.point, PlayerWeaponController::ownHull));
        attackLocation = click.point;
    }
    onExecute.raise();
    executing = execute();
}

// Goes straight to begin(), with no aiming, film, payment or cooldown here.
void InteractiveAbilityController::fireAt(Vector3 point) {
    attackLocation = point;
    begin();
}

Routine InteractiveAbilityController::execute() {
    if (isFilmDue()) {
        // Counted before the wait, so a skipped film counts as shown too.
        ++filmsShown;
        co_await watchFilm();
    }
    spendAp();
    startCooldown();
    begin();
}

bool InteractiveAbilityController::isFilmDue() const {
    const bool isWanted = !isAutoUse && !PrefsService::gameSettings().gameplay.skipAbilityCinematics;
    // playCutscene overrules both the setting and automatic use, but not the limit of one showing;
    // only alwaysPlayCutscene lifts that.
    return hasFilm() && (isWanted || playCutscene) && (alwaysPlayCutscene || filmsShown == 0);
}

Routine InteractiveAbilityController::watchFilm() {
    BattleView& view = BattleView::current();
    // Stands outside the block below so that it still holds when the view returns to the battle.
    Hold cut(engine().cameras.blendSeconds, 0);
    {
        Cutscene cutscene(Cutscene::Of::Module);
        cutscene.showLetterBoxMask();
        view.skipOffers.hold(cutscene);
        TimeScaleService::setTimeScale(cutscene, 0);
        engine().cameras.realTime.hold(cutscene);
        const WithoutNeighbours alone(ship());
        co_await firstOf(playFilm(), view.onSkip);
    }
    // The camera cuts back at the end of this frame.
    co_await nextFrame();
}

Routine InteractiveAbilityController::playFilm() {
    const Prop film(&scene().instantiate(filmTemplate, {.parent = &ship().object()}));
    auto& director = film.get()->require<TimelineDirector>();
    onFilmReady(*film.get());
    // watchFilm() has set the time scale to 0, so the film must run on real time.
    director.timeline = Timeline::Real;
    director.play();
    while (director.playing()) {
        // Real time does not stop for the pause, so it is passed on each frame.
        director.paused = BattleView::current().paused.held();
        co_await nextFrame();
    }
}

void InteractiveAbilityController::shakeViewAtSalvo() const {
    constexpr float amplitude = 2.5f, frequency = 100, shakeSeconds = 1;
    shakeView(amplitude, frequency, shakeSeconds);
}
