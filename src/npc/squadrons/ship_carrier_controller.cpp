/*
 * Sends squadrons out of a ship's hangars and takes them back, and keeps count of those still
 * aboard. Launching and landing are routines that run over many frames: one for the whole
 * squadron, which starts another for each craft. Craft, squadron and carrier can be lost at any
 * wait, so the routines hold handles and test them again afterwards. Whatever they switch off or
 * change on a craft is bound to objects in the routine, whose destructors undo it, whether the
 * routine ends by itself or is stopped when the ship breaks apart.
 */
#include "npc/squadrons/ship_carrier_controller.h"

#include <algorithm>

#include "combat/battle_chatter_service.h"
#include "combat/battle_news.h"
#include "engine/drawing/model_renderer.h"
#include "engine/math/random.h"
#include "engine/models/model.h"
#include "engine/time/clock.h"
#include "engine/time/game_timer.h"
#include "foundation/defaults_service.h"
#include "foundation/helpers/string_extensions.h"
#include "npc/squadrons/fighter_controller.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "ships/ship_controller.h"
#include "weapons/turrets/turret_controller.h"

static const RegisterComponent<ShipCarrierController> registered;

using namespace ChatterInfo;

/// How far a craft is thrown out of its hangar, within a second, and how far up.
static constexpr float launchDistance = 50, launchHeight = 5;
/// How far before the hangar a craft lines up, at more than its usual speed, before it is pulled in.
static constexpr float approachDistance = 7, approachMargin = 3, approachHaste = 2;
static constexpr double pullSeconds = 0.8;
/// How loud craft are that start and land.
static constexpr float deckVolume = 0.5f;
/// A carrier without a level counts as one of this level.
static constexpr int usualLevel = 4;
/// Seconds for which the player reads why no squadron starts.
static constexpr double errorSeconds = 2;

void ShipCarrierController::fields(Fields& f) {
    f("maxActiveSquadronCount", maxActiveSquadronCount);
    f("fighterStatBuffMultiplier", fighterStatBuffMultiplier);
    f("fighterLaunchInterval", fighterLaunchInterval);
    f("fighterDockInterval", fighterDockInterval);
    f("dockingTimeout", dockingTimeout);
}

ShipCarrierController* ShipCarrierController::of(const ShipController& ship) {
    return ship.object().getInChildren<ShipCarrierController>(Which::All);
}
ShipController* ShipCarrierController::ship() const { return object().getInParents<ShipController>(Which::All); }

void ShipCarrierController::onCreate() {
    if (auto* model = ship()->get<ModelRenderer>(); model && !model->model.empty())
        for (int node : model->shape().numbered("hangar_"))
            hangars.push_back(model->shape().nodes[size_t(node)].inModel);
    // A model without hangar nodes still gets one default pose, so that a random choice among the
    // hangars has something to choose.
    if (hangars.empty()) hangars.emplace_back();
    ship()->onSetup.subscribe(*this, &ShipCarrierController::fillHangars);
}

void ShipCarrierController::onStart() {
    fillHangars();
    // Stopping the routines destroys their local objects, and it is those destructors that free
    // the craft and clear the landing state.
    ship()->onBreakingApart.subscribe(*this, [this] { stopRoutines(); });
}

/// A carrier that is fitted out anew, also by another side, has no more squadrons than before, unless it has more room.
void ShipCarrierController::fillHangars() {
    // Only the change in room is added. The first call turns 0 into the full capacity, and a
    // repeated call with the same room adds nothing. With room for 3 and 2 still aboard, a refit
    // to 5 gives 4. A smaller room can bring the count below 0, which launchError treats like 0.
    const int room = ship()->ship.maxSquadronCapacity;
    squadronsRemaining += room - std::exchange(capacity, room);
}

// Worked out from the ship's present pose, so whoever follows a moving carrier has to ask again at
// each step. The number must be below hangarCount(), or at() throws.
Pose ShipCarrierController::hangar(int number) const { return ship()->transform().pose() * hangars.at(size_t(number)); }

std::vector<FighterGroupController*> ShipCarrierController::launchedSquadrons() const {
    auto found = FighterGroups::current().ofPlayer();
    std::erase_if(found, [&](auto* group) { return group->carrierController != *this || group->currentHp() <= 0; });
    return found;
}

// The limit on squadrons in flight holds for the player's ships alone; for others only the stock
// counts here, and NPCShipCarrierController keeps their limit itself.
std::optional<CarrierLaunchError> ShipCarrierController::launchError() const {
    if (ship()->isPlayerOwned() && std::ssize(launchedSquadrons()) >= maxActiveSquadronCount)
        return CarrierLaunchError::MaxActiveSquadrons;
    if (squadronsRemaining <= 0) return CarrierLaunchError::ZeroSquadronsRemaining;
    return {};
}

void ShipCarrierController::presentError(CarrierLaunchError error) const {
    const std::string text = DefaultsService::getDefaultString(error == CarrierLaunchError::MaxActiveSquadrons
                                                                   ? "ability_launch_fighters_limit_error"
                                                                   : "ability_launch_fighters_insufficient_error");
    BattleNews::current().onNotice.raise(
        StringExtensions::fillIn(text, {{"maxConcurrentFighterSquads", std::to_string(maxActiveSquadronCount)}}),
        errorSeconds);
}

int ShipCarrierController::getFighterBuffTotalCount(const Fighter& kind) const {
    static constexpr std::pair<const char*, BuffType> kinds[]{{"interceptor", BuffType::InterceptorCount},
                                                              {"bomber", BuffType::BomberCount},
                                                              {"shuttle", BuffType::ShuttleCount},
                                                              {"basic_drone", BuffType::DroneCount},
                                                              {"adv_drone", BuffType::AdvDroneCount}};
    std::optional<BuffType> buff;
    // The kind is recognised by a part of its prefab name. One that matches none of these keeps
    // its plain count, as does one whose ship has no buff controller.
    for (auto [name, type] : kinds)
        if (kind.prefabName.find(name) != std::string::npos) buff = type;
    const ShipBuffController* store = ship()->buffController();
    return kind.count + (buff && store ? int(rounded(store->getValue(*buff))) : 0);
}

FighterGroupController* ShipCarrierController::launchSquadron(const std::string& kind, const Launch& wanted) {
    if (launchError() || ship()->isDeadOrDestroyed()) return nullptr;
    const Fighter* record = Fighter::findPlayableFighter(kind);
    if (!record) {
        logWarning(ship()->object().name + " has no fighter group '" + kind + "' to launch!");
        return nullptr;
    }
    // Chosen once for the whole squadron, so all its craft leave through the same hangar.
    const int number = wanted.hangar.value_or(Random::whole(0, hangarCount()));
    const Pose mouth = hangar(number);
    FighterGroupController& group = FighterGroupController::create(
        {.kind = kind,
         .faction = ship()->faction(),
         .isPlayerOwned = ship()->isPlayerOwned(),
         .place = mouth.position + mouth.rotation * forward * launchDistance + upward * launchHeight,
         .rotation = mouth.rotation,
         .count = wanted.count > 0 ? wanted.count : getFighterBuffTotalCount(*record)});
    group.carrierController = *this;
    // Taken from the stock before the first craft flies, so a second launch during the takeoff
    // cannot use the same squadron. It comes back only when dock has finished.
    --squadronsRemaining;
    FighterGroups::current().add(group);
    launch(group, number, wanted.interval);
    return &group;
}

namespace {
/// Craft in the hands of the deck crew: nobody hurts them, and they do not shoot. However the launch or the landing
/// ends, they are free then.
struct DeckCrew : Scope {
    explicit DeckCrew(const std::vector<FighterController*>& squadron) {
        for (FighterController* one : squadron) {
            craft.emplace_back(*one);
            one->unit().damageOff.hold(*this);
            one->unit().turretsOff.hold(*this);
        }
    }
    ~DeckCrew() override {
        // Craft that still wait for their turn are inactive. Without this they would stay so when
        // the launch is stopped halfway.
        for (auto& one : craft)
            if (one) one->object().setActive(true);
    }
    std::vector<Handle<FighterController>> craft;
};

/// A craft that somebody guides to a place. Afterwards it flies by itself again, in its full size.
struct Guided {
    explicit Guided(Handle<FighterController> craft) : craft(craft) {}
    // A copy would end the guidance and reset the size when it is destroyed, while the craft is
    // still on its way.
    Guided(const Guided&) = delete;
    ~Guided() {
        if (!craft) return;
        craft->guidance.reset();
        craft->transform().setLocalScale({1, 1, 1});
    }
    Handle<FighterController> craft;
};
}  // namespace

Routine ShipCarrierController::launch(Handle<FighterGroupController> group, int number, float interval) {
    // Declared before the scope of the subscription that writes to it, and therefore destroyed
    // after it.
    bool hasOrders = false;
    Scope takeoff;
    group->onMoveStart.subscribe(takeoff, [&hasOrders] { hasOrders = true; });
    {
        DeckCrew crew(group->fighters());
        for (auto& craft : crew.craft) craft->object().setActive(false);
        for (size_t i = 0; i < crew.craft.size(); ++i) {
            // Not awaited, so that craft follow each other at the interval while earlier ones are
            // still flying out. One that is gone is skipped, but its pause stays.
            if (crew.craft[i]) flyOut(crew.craft[i], number, launchDistance);
            co_await seconds(interval);
        }
        // Gives the last craft time to get clear before the protection ends. Four craft at 0.5
        // seconds start within 1.5 seconds; the loop ends at 2, and this adds 0.5, just when the
        // last flight of one second is over.
        co_await seconds(interval * float(crew.craft.size()) * 0.25);
    }
    if (!group || group->fighters().empty()) co_return;
    for (FighterController* craft : group->fighters()) scaleStatsByShipLevel(*craft);
    if (ship()->isPlayerOwned()) {
        // An order given during the takeoff, or guarding and docking already under way, takes
        // precedence. Only a squadron of the player's without any of these is set to guard its
        // carrier.
        hasOrders |= group->guarded() || group->docking.isDocking();
        if (!hasOrders) group->guard(ship()->object());
        BattleChatterService::play({group->speaker(), Situation::LaunchFightersComplete});
    }
    onSquadronLaunched.raise(*group);
}

Routine ShipCarrierController::flyOut(Handle<FighterController> craft, int number, float distance) {
    // The craft must exist when this is called, since it is used before the first test. Its own
    // flight stays off until the routine ends.
    Hold hands(craft->flightOff);
    Guided whole(craft);
    const Pose start = hangar(number);
    craft->transform().jumpTo(start.position, start.rotation);
    craft->object().setActive(true);
    engine().sound.play("Sound/fighter_launch", {.volume = deckVolume, .position = start.position});
    co_await over(*this, 1, [this, craft, number, distance](float part) {
        if (!craft) return;
        // The craft is fast at first, and in the end as fast as it flies by itself.
        const float way = part * (1.6f - 0.6f * part);
        // The hangar is looked up at each step, so the path moves and turns with the ship. Halfway
        // through, way is 0.5 * 1.3 = 0.65: with a distance of 50 the craft is 32.5 units out and
        // 1.25 up, and has just reached its full size.
        const Pose mouth = hangar(number);
        craft->transform().setPosition(mouth.position + mouth.rotation * forward * distance * way +
                                       upward * launchHeight * part * part);
        craft->transform().setRotation(mouth.rotation);
        craft->transform().setLocalScale(Vector3(std::lerp(0.5f, 1.f, std::min(1.f, part * 2))));
    });
}

void ShipCarrierController::scaleStatsByShipLevel(FighterController& craft) const {
    const int level = ship()->ship.display.level;
    // At level 10 and a multiplier of 0.02 the factor is 0.2: damage is multiplied by 0.2, and the
    // hit points of the player's craft by 0.1. Both are changed in place, so a second call would
    // multiply them again.
    const float factor = fighterStatBuffMultiplier * float(level > 0 ? level : usualLevel);
    craft.gun().dmgMultiplier *= factor;
    if (ship()->isPlayerOwned()) craft.unit().ship.maxHitPoints *= factor / 2;
}

void ShipCarrierController::dockSquadron(FighterGroupController& group) {
    // A squadron that is already landing is left alone; a second routine would guide the same
    // craft and count the squadron twice.
    if (std::exchange(group.docking.isLanding, true)) return;
    onSquadronDock.raise(group);
    dock(group);
}

Routine ShipCarrierController::dock(Handle<FighterGroupController> group) {
    // When nobody is left who could take a squadron aboard, it is out there, and free.
    struct Landing {
        Handle<FighterGroupController> group;
        ~Landing() {
            if (group) group->docking.isLanding = group->docking.isOrdered = false;
        }
    } landing{group};
    DeckCrew crew(group->fighters());
    std::vector<Routine> ways;
    for (auto& craft : crew.craft) {
        // Each craft picks its own hangar and comes in on its own routine. These are kept so that
        // the squadron is only put back into stock when none of them is running.
        if (craft) ways.push_back(comeIn(craft, Random::whole(0, hangarCount())));
        co_await seconds(fighterDockInterval);
    }
    while (std::ranges::any_of(ways, &Routine::running)) co_await nextFrame();
    if (!group) co_return;
    group->object().destroy();
    ++squadronsRemaining;
    if (ship()->isPlayerOwned()) BattleChatterService::playAny(Situation::DockFightersComplete);
}

/// A craft that was shot down falls by itself, and may have been the last of its squadron.
static bool canLand(const Handle<FighterController>& craft) {
    return craft && craft->group() && !craft->unit().isDeadOrDestroyed();
}

Routine ShipCarrierController::comeIn(Handle<FighterController> craft, int number) {
    Guided way(craft);
    // Running out of time does not give up the landing: the loop ends, and the craft is pulled in
    // from wherever it is.
    const GameTimer latest(clock(), dockingTimeout);
    Vector3 before = hangar(number).position;
    while (canLand(craft) && !latest.isDue(clock())) {
        const Pose mouth = hangar(number);
        const Vector3 out = mouth.rotation * forward;
        const Vector3 place = craft->group()->flock.clearOfHulls(mouth.position + out * approachDistance);
        craft->guidance = {.place = place,
                           .velocity = (mouth.position - before) / float(Clock::frameSeconds),
                           .heading = -out,
                           .haste = approachHaste};
        before = mouth.position;
        if (distance(craft->transform().position(), place) < approachMargin) break;
        co_await physicsStep();
    }
    // The loop also ends when the craft is shot down or loses its squadron, and then it must not
    // be pulled in.
    if (!canLand(craft)) co_return;
    Hold hands(craft->flightOff);
    // Kept relative to the hangar, so that the pull follows the ship while it moves and turns.
    const Pose from = hangar(number).toLocal(craft->transform().pose());
    engine().sound.play("Sound/fighter_dock", {.volume = deckVolume, .position = hangar(number).position});
    co_await over(*this, pullSeconds, [this, craft, number, from](float part) {
        if (!craft) return;
        const Pose inside{.position = {0, 0, -1}, .rotation = aroundAxis(upward, 180)};
        // Position takes the whole time, the turn only the first half. A craft that begins at z 7
        // is at z 3 halfway, already turned to its final heading, and ends at -1, behind the
        // mouth, at half its size.
        const Pose place = hangar(number) * Pose{glm::mix(from.position, inside.position, part),
                                                 slerp(from.rotation, inside.rotation, std::min(1.f, part * 2))};
        craft->transform().setPosition(place.position);
        craft->transform().setRotation(place.rotation);
        craft->transform().setLocalScale(Vector3(std::lerp(1.f, 0.5f, part)));
    });
    if (craft) craft->object().destroy();
}
