/*
 * Tells a duel that goes on from the loss of the player's ship and not from a victory over Maxim.
 * story() plays the meeting, starts fight(), stops it once isPlayerLost() is true, and lets
 * endMission() show the boats and report success. fight() moves on as bossPart() falls past fixed
 * marks, and starts routines beside itself that strengthen Maxim, bring help and drop repairs.
 * They share silence: while it is held, taunt() says nothing. onStart has to prepare the loss
 * beforehand, by holding off the usual end and by subscribing launchBoats, which fills survivors
 * for the last scene.
 */
#include "campaign/e1m6/e1m6_controller.h"

#include "abilities/modules/aimed_turret_fire_ability_controller.h"
#include "battle/background_music_service.h"
#include "battle/battle_end_service.h"
#include "battle/battle_state_service.h"
#include "battle/field/escape_pod_controller.h"
#include "battle/field/pickup_controller.h"
#include "battle/field/ship_escape_pod_controller.h"
#include "battle_ui/dialogue/conversation.h"
#include "battle_ui/displays/escape_timer_ui_controller.h"
#include "campaign/e1m6/end_card_ui_controller.h"
#include "combat/battle_chatter_service.h"
#include "combat/battle_news.h"
#include "combat/battle_tracking_service.h"
#include "combat/player_command.h"
#include "engine/drawing/model_renderer.h"
#include "engine/engine.h"
#include "missions/frame/countdown.h"
#include "missions/frame/speaker_shots.h"
#include "ships/flight/ship_arrival.h"
#include "ships/ship_controller.h"
#include "ships/ship_instance_manager.h"
#include "ships/ship_spawn_service.h"
#include "weapons/missiles/projectile_controller.h"
#include "weapons/missiles/weapon_spawn_controller.h"
#include "weapons/turrets/turret_controller.h"

static const RegisterComponent<E1M6Controller> registered;

static constexpr const char* scenario = "Levels/Scenarios/e1m6";

void E1M6Controller::fields(Fields& f) {
    MissionHelperController::fields(f);
    f("bossSpawn", bossSpawn);
    f("shuttle", shuttle);
    f("cutsceneMine", cutsceneMine);
    f("lamp", lamp);
    f("lamphouse", lamphouse);
    f("vigil", vigil);
    f("minefield", minefield);
    f("nukeCountdown", nukeCountdown);
    f("nuke", nuke);
    f("antiEscapeMissile", antiEscapeMissile);
    f("repairPickup", repairPickup);
}

/// The story needs the loss of the player's ship. Three boats leave it, whatever ship it is.
void E1M6Controller::onStart() {
    if (auto* music = BackgroundMusicService::instance()) music->ignoreIntensity = true;
    toggleDrift(false);
    if (auto* radio = BattleChatterService::instance()) radio->setEnabled(false);
    // Without this hold the loss of the flagship could end the battle before endMission has told
    // the rest.
    if (auto* end = BattleEndService::instance()) end->flagshipLossOff.hold(*this);
    if (ShipController* ship = playerInstance()) {
        // A chance of 1 makes the boats certain. The count of 3 fits launchBoats, whose angles are
        // centred for three.
        ship->ship.escapePodChance = 1;
        ship->ship.escapePodCount = 3;
        if (auto* boats = ship->get<ShipEscapePodController>())
            boats->onEscapePodsLaunched.subscribe(*this, &E1M6Controller::launchBoats);
    }
}

/// The boats leave side by side and away from the lamp: all three are to be counted.
void E1M6Controller::launchBoats(const std::vector<ShipController*>& pods) {
    // For three boats the angles are -50, 0 and 50 degrees from the line that leads away from the
    // lamp. Each boat starts 12 units from the common point and makes for a haven 40 units out.
    // The list must not be empty, since its first boat is read at once.
    constexpr float degreesBetween = 50, apart = 12, far = 40;
    // The point is copied before the loop moves the first boat, so all of them fan out from the
    // same place.
    const Vector3 here = pods.front()->transform().position(), fromLamp = here - lamp->transform.position();
    float degrees = -degreesBetween;
    for (ShipController* pod : pods) {
        const Vector3 way = aroundAxis(upward, degrees) * normalized({fromLamp.x, 0, fromLamp.z});
        degrees += degreesBetween;
        pod->transform().jumpTo(here + way * apart, looking(way));
        pod->damageOff.hold(*this);
        auto& boat = pod->require<EscapePodController>();
        boat.haven = here + way * far;
        // A boat that could be picked up might be gone before endMission shows it, so its pickup
        // is switched off as soon as it becomes collectable.
        boat.onCollectable.subscribe(*this,
                                     [pod = Handle(*pod)] { pod->require<PickupController>().setEnabled(false); });
        survivors.push_back(*pod);
    }
}

// Without Maxim this is 0, so that a wait for his hull to fall below some mark ends instead of
// hanging. Whoever waits on it and then uses Maxim has to check that he is still there.
float E1M6Controller::bossPart() const { return maxim ? maxim->currentHitPoints() / maxim->ship.getMaxHp() : 0; }

bool E1M6Controller::isPlayerLost() const { return !playerInstance() || playerInstance()->isDeadOrDestroyed(); }

// The story.

Routine E1M6Controller::story() {
    // The meeting has to be over first, because it spawns Maxim and the enemies that fight() uses.
    co_await meet();
    Routine fighting = fight();
    co_await until([this] { return isPlayerLost(); });
    // The fight is stopped at whatever stage it has reached, so that its next steps do not play
    // into the ending.
    fighting.stop();
    co_await endMission();
}

// Ships that are null are left out, so callers pass nullptr to show just one. If both are null the
// list is empty.
static std::vector<BattleCameraService::CutsceneTarget> shotOf(const ShipController* one, const ShipController* other,
                                                               float room) {
    std::vector<BattleCameraService::CutsceneTarget> targets;
    for (const ShipController* unit : {one, other})
        if (unit) targets.push_back(wholeShip(*unit, room));
    return targets;
}

static constexpr float roomAroundHost = 12, roomAroundGuest = 24, roomAroundBoth = 15;

/// The player may send a boat to Maxim instead of going himself. It does not end well.
Routine E1M6Controller::meet() {
    // The one cutscene spans the whole meeting and is handed to the steps, which only change its
    // shot.
    Cutscene cutscene;
    co_await awaitHim(cutscene);
    co_await parley(cutscene);
    if (isBoatSent) co_await sendTheBoat();
    cutscene.show(shotOf(maxim.get(), playerInstance(), roomAroundBoth));
    if (isBoatSent)
        for (const char* line : {"4", "3", "maxim_taunt_intro_1"}) co_await say(line);
    else co_await say("5");
}

Routine E1M6Controller::awaitHim(Handle<Cutscene> cutscene) {
    cutscene->show(shotOf(playerInstance(), nullptr, roomAroundHost));
    cutscene->lookFrom({32, 35, 0}, {0, -1.5f, 0});
    co_await titleCardDismissed();
    {
        Conversation talk(scenario);
        co_await talk.play();
    }
    co_await lightTheLamp();
    co_await letHimIn();
}

/// First Maxim asks for the count, and then for the hand.
Routine E1M6Controller::parley(Handle<Cutscene> cutscene) {
    constexpr double lookAtBoth = 1.5;
    cutscene->lookFrom({20, 12, 0}, {0, 0.5f, 0});
    // These shots are put together after letHimIn has spawned Maxim; earlier he would be left out
    // of them.
    const auto guests = shotOf(maxim.get(), nullptr, roomAroundGuest);
    const SpeakerShots speakers{
        {"lily", shotOf(playerInstance(), nullptr, roomAroundHost)}, {"maxim", guests}, {"mars", guests}};
    {
        Conversation talk(scenario);
        showSpeakers(talk, *cutscene, speakers);
        co_await talk.play("3");
    }
    cutscene->show(shotOf(maxim.get(), playerInstance(), roomAroundBoth));
    co_await seconds(lookAtBoth);
    Conversation talk(scenario);
    showSpeakers(talk, *cutscene, speakers);
    co_await talk.play("11");
    isBoatSent = talk.passed("15.1");
}

Routine E1M6Controller::lightTheLamp() {
    constexpr float room = 12;
    constexpr double untilLit = 1, looking = 2;
    Cutscene cutscene;
    cutscene.show({{lamp, room}}, {.isStiff = true});
    co_await seconds(untilLit);
    lamp->setActive(true);
    // The light and the lamp on the model are two objects, and both have to be switched on.
    lamphouse->require<ModelRenderer>().lamps = 1;
    engine().sound.play("Sound/lamp_lit", {.position = lamp->transform.position()});
    co_await seconds(looking);
}

/// Maxim comes. The camera watches him land, and then comes closer.
Routine E1M6Controller::letHimIn() {
    constexpr double landing = 7.5, looking = 3;
    // This sets maxim, which every shot below needs.
    spawnEnemies();
    Cutscene cutscene;
    cutscene.show({{maxim->object(), 30}});
    cutscene.lookFrom({30, -20, 0}, {-1, 3, 0});
    ShipArrival::animateShipSpawn(*maxim, bossSpawn->transform.position(), {.duration = landing, .delay = 0});
    // The wait is as long as the landing animation, so the closer shot begins when he is down.
    co_await seconds(landing);
    cutscene.show({{maxim->object(), 22}});
    co_await seconds(looking);
}

/// Maxim, and one who comes with him. The last of the mission's enemies comes later.
void E1M6Controller::spawnEnemies() {
    // The first record is Maxim's and must exist, since at(0) throws on an empty list. The second
    // is optional. worsen() takes the last, so of three records the third is the one who comes
    // later.
    const std::vector<Ship>& records = mission().enemies;
    maxim =
        ShipSpawnService::spawnUnit(Faction::Enemy, records.at(0), {.position = bossSpawn->transform.position()}, {});
    enemies = {maxim};
    if (records.size() > 1)
        enemies.push_back(ShipSpawnService::spawnUnit(Faction::Enemy, records[1], placesIn(enemyShipSpawns).at(0), {}));
    for (auto unit : enemies) {
        // They are neutral and idle during the talk. fight() undoes both with the same key.
        unit->setFaction(Faction::Neutral);
        unit->toggleAllShipBehaviors(*this, false);
    }
}

Routine E1M6Controller::sendTheBoat() {
    constexpr double crossing = 12;
    constexpr float room = 10, nearMine = 0.7f;
    Cutscene cutscene;
    // Both ends of the crossing are copied up front: the shuttle moves, and the mine's place is
    // still needed for the blast.
    const Vector3 start = maxim->transform().position() + Vector3(0, -20, 0), end = cutsceneMine->transform.position();
    shuttle->transform.setPosition(start);
    shuttle->transform.lookAt(end);
    shuttle->setActive(true);
    cutsceneMine->setActive(true);
    cutscene.show({{shuttle, room}, {cutsceneMine, room / 2}});
    say("1");
    bool isWarned = false;
    co_await over(*this, crossing, [&, start, end](float part) {
        shuttle->transform.setPosition(mix(start, end, part));
        // The exchange lets the warning sound once, although this runs on every step after 70% of
        // the way. If the part grows evenly, that is 8.4 of the 12 seconds.
        if (part > nearMine && !std::exchange(isWarned, true)) say("2");
    });
    engine().effects.play("mine_blast", {.position = end});
    engine().sound.play("Sound/mine_explosion_1", {.position = end});
    cutscene.shake(0.5f, 100, 1.5f);
    shuttle->destroy();
    cutsceneMine->destroy();
    co_await seconds(2);
}

// The fight.

Routine E1M6Controller::fight() {
    // These are parts of Maxim's hull. The marks are waited for in falling order, so one heavy
    // blow from full hull to 20% still goes through each stage in turn.
    constexpr float hurt = 0.99f, leaking = 0.35f, decided = 0.3f, immune = 0.1f;
    PlayerCommand::current().setMovementMode(false);
    say("6");
    minefield->setActive(true);
    co_await presentRedAlert();
    toggleBattleMusic(true);
    toggleDrift(true);
    if (auto* radio = BattleChatterService::instance()) radio->setEnabled(true);
    for (auto unit : enemies) {
        if (!unit) continue;
        unit->setFaction(Faction::Enemy);
        unit->toggleAllShipBehaviors(*this, true);
    }
    presentObjectives({primary("objective_1")});
    mission().canEscape = true;
    punishEscape(maxim, "maxim_taunt_escape", antiEscapeMissile);
    if (auto* wayOut = EscapeTimerUIController::instance()) wayOut->setUIVisible(true);
    // The great gun waits for knock(), which sets its damage for each charge.
    if (auto* module = greatGun()) module->isAutoUse = false;
    maxim->sinkingOff.hold(*this);
    // Looking again on each call lets the protection end if his hull is mended above a tenth.
    // Together with the hold on sinking it keeps him alive until the story is done with him.
    every(*this, 0, [this] {
        if (maxim) maxim->damageOff.set(*this, bossPart() <= immune);
    });
    // Help depends on damage levels and not on the marks below, so this watches beside them.
    worsen();

    co_await until([this] { return bossPart() < hurt; });
    buffEnemyBoss();
    buffEnemyBossAttack();
    co_await until([this] { return bossPart() < leaking; });
    buffEnemyBossDefense();
    leak();
    {
        // No taunt may break into this line. The hold ends with the block, and Maxim may speak
        // again.
        const Hold explanation(silence);
        co_await say("shutters");
    }
    co_await until([this] { return bossPart() < decided; });
    co_await dropTheBigOne();
}

/// Maxim taunts the player. There are moments in which nobody interrupts what is said, not even he himself.
Wait E1M6Controller::taunt(const std::string& line) { return silence.held() ? seconds(0) : say(oneOf(line)); }

/// The stronger the player's hull has become, the harder Maxim hits.
Routine E1M6Controller::buffEnemyBoss() {
    // Half of the hull's growth over the usual record counts, and never less than 1. A hull of
    // 3000 against a usual 1000 gives 0.5 * 3000 / 1000 = 1.5; up to twice the usual hull it stays
    // at 1, as it does when no record is found.
    constexpr float half = 0.5f;
    const Ship& ship = playerInstance()->ship;
    const Ship* usual = Ship::named(ship.prefabName);
    const float match = std::max(1.f, usual ? half * ship.getMaxHp() / usual->maxHitPoints : 1);
    strengthen(*maxim, {{BuffType::ApRegen, 5},
                        {BuffType::WeaponSpeed, 2},
                        {BuffType::WeaponDamage, match},
                        {BuffType::TurretDamage, match}});
    co_await taunt("maxim_taunt_intro_2");
    knock();
}

// Null when Maxim is gone or carries no such module, so callers check it.
AimedTurretFireAbilityController* E1M6Controller::greatGun() const {
    return maxim ? maxim->object().getInChildren<AimedTurretFireAbilityController>(Which::All) : nullptr;
}

/// Whenever Maxim's great gun charges, he tells what stood there. A whole hull bears two of its shots, and none bears
/// three.
Routine E1M6Controller::knock() {
    constexpr float partOfHull = 0.45f;
    constexpr double beforeTheFirst = 25;
    Handle<AimedTurretFireAbilityController> module = greatGun();
    co_await seconds(beforeTheFirst);
    if (module) module->isAutoUse = true;
    while (module) {
        co_await until([module] { return !module || module->isActive(); });
        if (!module || isPlayerLost()) co_return;
        Turret& gun = module->gun->turret;
        // The division takes out Maxim's turret buff, which would otherwise raise the blow. With
        // an effective hull of 1000 the aim is 450; at a buff of 1.5 the gun is set to 300. It is
        // worked out anew for each charge, because the buff and the player's hull may have
        // changed.
        gun.shipMinDamage = gun.shipMaxDamage =
            partOfHull * playerInstance()->ship.getEffectiveMaxHp() / maxim->buff(BuffType::TurretDamage);
        taunt("maxim_taunt");
        // Waiting for the module to go idle again gives one taunt for each charge, not one after
        // another while it is active.
        co_await until([module] { return !module || !module->isActive(); });
    }
}

void E1M6Controller::buffEnemyBossDefense() {
    strengthen(*maxim, {{BuffType::ArmorDmgResist, 3.5f},
                        {BuffType::BaseDamageReceived, 0.1f},
                        {BuffType::CollisionDamageReceived, 0.01f}});
}

Routine E1M6Controller::buffEnemyBossAttack() {
    constexpr double patience = 120;
    // The two minutes count from Maxim's first real damage, when fight() starts this routine. He
    // may be gone by then, hence the check.
    co_await seconds(patience);
    if (!maxim) co_return;
    strengthen(*maxim, {{BuffType::TurretDamage, 1.5f},
                        {BuffType::TurretAccuracy, 1.5f},
                        {BuffType::WeaponDamage, 1.5f},
                        {BuffType::WeaponCritChance, 1.5f}});
    // His abilities rest while he speaks. If silence is held, taunt() returns at once and the hold
    // ends with it.
    const Hold speaking(maxim->abilitiesOff);
    co_await taunt("maxim_taunt_intro_3");
}

/// Maxim shrugs off each level of damage, and at the first one somebody comes to help him.
Routine E1M6Controller::worsen() {
    // Without Maxim this is false, so nobody is called to help one who is gone. A jump straight to
    // the high level still passes the first wait, and the help still comes.
    auto isAt = [this](PersistentDamageLevel level) { return maxim && maxim->currentDamageLevel() >= level; };
    co_await until([=] { return isAt(PersistentDamageLevel::Low); });
    for (ShipController* unit : land(Faction::Enemy, {mission().enemies.back()}, placesIn(enemyShipSpawns))) {
        enemies.push_back(*unit);
        callIn(*unit);
    }
    co_await taunt("maxim_low_hp");
    taunt("enemy_reinforcement");
    co_await until([=] { return isAt(PersistentDamageLevel::High); });
    taunt("maxim_low_hp");
}

/// Lily has only just found her brother again. Before anybody sinks him, he is called in.
Routine E1M6Controller::callIn(Handle<ShipController> mars) {
    co_await spare(mars);
    taunt("mars_home");
}

/// From a quarter of his hull on Maxim loses what can mend the player's.
Routine E1M6Controller::leak() {
    constexpr float leaking = 0.25f, clearOfHull = 6;
    constexpr double interval = 12;
    for (; maxim; co_await seconds(interval)) {
        // fight() starts this routine at 35%, but nothing falls out until the hull is below 25%.
        // The wait is repeated for every pickup, so the drops pause if he is mended; otherwise one
        // follows about every 12 seconds.
        co_await until([this] { return bossPart() < leaking; });
        if (!maxim) co_return;
        // The pickup falls out astern, or Maxim would take it up again himself.
        const Transform& hull = maxim->transform();
        // His own radius is added so that the distance holds for a hull of any size: with a radius
        // of 20 the pickup lies 26 units behind his centre.
        const float away = maxim->radius() + clearOfHull;
        scene().instantiate(repairPickup, {.position = hull.position() - hull.forward() * away});
    }
}

Routine E1M6Controller::dropTheBigOne() {
    constexpr double latest = 20;
    closeChapter();
    {
        Cutscene cutscene;
        // This hold covers only the two lines of the decision. During the countdown taunts are
        // possible again, until silence is held for good below.
        const Hold decision(silence);
        cutscene.show(shotOf(maxim.get(), nullptr, roomAroundGuest));
        co_await say("7");
        co_await say("8");
    }
    {
        vigil->setActive(true);
        presentObjectives({primary("objective_1", {vigil->transform.position()})});
        // The line isn't awaited, so the countdown starts while it is spoken.
        say("stand");
        if (auto* wayOut = EscapeTimerUIController::instance()) wayOut->barred.hold(*this);
        Countdown countdown(getMissionStringRes("nuke_incoming"), nukeCountdown);
        co_await countdown.reaches(0);
    }
    silence.hold(*this);
    say("9");
    launchNuke();
    // Somebody may have shot the missile down. It makes no difference.
    co_await seconds(latest);
    // story() goes on only when the player's ship is lost. If the missile has not done it within
    // the wait, the hull is set to zero here, and holds on damage are cleared first so that none
    // stands in the way.
    if (isPlayerLost()) co_return;
    playerInstance()->damageOff.clear();
    playerInstance()->setHitPoints(0);
}

/// The missile that ends the fight comes from straight above, and nothing turns faster.
void E1M6Controller::launchNuke() {
    constexpr float height = 250, sirenVolume = 0.5f;
    // The hull is noted before the missile exists. endMission passes it on as what the story took,
    // apart from what the fight took.
    hullBeforeBlow = playerInstance()->currentHitPoints();
    // The missile starts 250 units above the ship. The small sideways part of its heading keeps it
    // from being exactly parallel to the upward axis, which would leave its roll undefined.
    ProjectileController& blow = WeaponSpawnController::current().spawnProjectile(
        {.projectile = nuke,
         .owner = MissileOwner(Faction::Enemy, object().number()),
         .from = playerInstance()->transform().position() + upward * height,
         .heading = looking({0, -1, 0.01f}),
         .targetTransform = playerInstance()->object()});
    engine().sound.play("Sound/nuke_siren_loop", {.volume = sirenVolume, .loop = true, .owner = blow});
    // The reference to the missile is good here because the missile itself raises the event.
    blow.onSpawnExplosionEffect.subscribe(*this, [this, &blow] {
        engine().effects.play("nuke", {.position = blow.transform().position()});
        engine().sound.play("Sound/nuke_explosion");
        BattleNews::current().onGreatBlast.raise();
    });
}

// What comes after the fight.

Routine E1M6Controller::endMission() {
    constexpr double explosion = 6, lookAtCard = 5;
    constexpr float roomAroundPod = 9;
    closeChapter();
    BattleTrackingService::current().session.hullTakenByStory = hullBeforeBlow;
    silence.hold(*this);
    vigil->setActive(false);
    // The explosion is left to be seen before the objectives go and the camera moves to the boats.
    co_await seconds(explosion);
    presentObjectives({});
    if (auto* music = BackgroundMusicService::instance()) {
        music->ignoreIntensity = true;
        music->playMusic(BattleMusicMode::Ambience);
    }
    // The enemies stop fighting, so that no shots fall into the closing talk.
    for (auto unit : enemies)
        if (unit) unit->toggleAllShipBehaviors(*this, false);
    Cutscene cutscene;
    clearStage(survivors);
    std::vector<BattleCameraService::CutsceneTarget> lamps;
    for (auto pod : survivors) {
        if (!pod) continue;
        lamps.push_back({pod->object(), roomAroundPod});
        // The people in the boats are asked aboard Maxim's ship. He counts as much as all of them, so that the middle
        // lies between.
        if (maxim) lamps.push_back({maxim->object(), maxim->radius()});
    }
    // If no boat is left there is nothing to aim at, and the talk plays without a new shot.
    if (!lamps.empty()) cutscene.show(lamps);
    {
        Conversation talk(scenario);
        co_await talk.play("20");
    }
    if (auto* card = get<EndCardUIController>()) {
        card->setEnabled(true);
        co_await seconds(lookAtCard);
        // The card is marked as read only after it has stood for 5 seconds.
        card->model.isRead = true;
    }
    // The end is reported as a success, although the player's ship is lost: getting here is the
    // aim of the mission.
    BattleStateService::instance()->notifyGameDidEnd(BattleEndReason::PlayerObjectiveSuccess);
}
