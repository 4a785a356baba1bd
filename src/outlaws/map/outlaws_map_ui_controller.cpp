/*
 * Fills the model of the sector map screen and turns what the player does there into events for
 * whoever runs the map. bind() builds the whole picture from a session; after that focus() picks a
 * node, move() asks to travel to it, and onLateFrame keeps the marks on their places as the camera
 * moves. Nothing here changes the run itself: move() compares the fuel and raises one of two
 * events.
 */
#include "outlaws/map/outlaws_map_ui_controller.h"

#include <algorithm>

#include "battle_ui/dialogue/scenario_ui_controller.h"
#include "battle_ui/overlays/alert_ui_controller.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/helpers/list_extensions.h"
#include "foundation/records/player_profile.h"
#include "foundation/saves/prefs_service.h"
#include "outlaws/outlaws_run.h"

static const RegisterComponent<OutlawsMapUIController> registered;

using Outlaws::MissionType, Outlaws::Modifier;

/// The sign of a modifier on a node. Some can be told from afar only with a module that reads maps better.
struct NodeSign {
    Modifier modifier;
    const char* name;
    bool needsAdvancedMap;
};
// The order is that in which a node's signs are listed, and the first one found becomes its main
// sign. With Hazard and SOS on a node, the advanced module shows hazard and adds sos; without it
// sos is the main sign.
static constexpr NodeSign nodeSigns[]{{Modifier::HighRisk, "high_risk", true}, {Modifier::Hazard, "hazard", true},
                                      {Modifier::SOS, "sos", false},           {Modifier::Freeport, "freeport", false},
                                      {Modifier::Merchant, "merchant", true},  {Modifier::Intel, "intel", false}};
static constexpr const char* advancedMapModule = "ability_adv_map_info";

void SectorNode::fields(Fields& f) {
    f("name", name);
    f("at", at);
    f("state", state);
    f("signs", signs);
    f("cost", cost);
    f("sign", sign);
    f("moreSigns", moreSigns);
    f("isBoss", isBoss);
    f("isFocused", isFocused);
    f("light", light);
    f("content", content);
}

void OutlawsMapModel::fields(Fields& f) {
    f("title", title);
    f("sector", sector);
    f("threatStars", threatStars);
    f("threatFlickers", threatFlickers);
    f("bountyName", bountyName);
    f("bountyImage", bountyImage);
    f("bountyReward", bountyReward);
    f("hull", hull);
    f("bounties", bounties);
    f("kills", kills);
    f("earnings", earnings);
    f("legend", legend);
    f("nodes", nodes);
    f("focused", focused);
    f("isTalkedTo", isTalkedTo);
}

OutlawsMapUIController::OutlawsMapUIController() : UIController("OutlawsMap") {
    // The stars stand there empty until a run is bound.
    setThreatStarLevel(0);
    screen.on("back", [this] { onBackPressed.raise(); });
    screen.on("pressNode", [this](const SectorNode& node) { onNodePressed.raise(node.name); });
    screen.on("explain", [this](const std::string& sign) { explain(sign); });
    screen.on("comingSoon", [] { AlertUIController::instance()->presentQuickAlert("outlaws_map_coming_soon", 1); });
    on("move", &OutlawsMapUIController::move);
}

void OutlawsMapUIController::setTitle(OutlawsGameMode mode) {
    model.title = DefaultsService::getDefaultString(
        mode == OutlawsGameMode::Unknown ? "main_menu_title_outlaws"
                                         : "outlaws_map_" + OutlawsGameModeExtensions::keyOf(mode) + "_title");
}

static std::vector<std::string> signsOf(const Outlaws::MapNode& node) {
    const bool hasAdvancedMap =
        std::ranges::count(PrefsService::currentPlayerShip().abilityLoadout, std::string(advancedMapModule),
                           &AbilityInventoryItem::prefabName) > 0;
    std::vector<std::string> signs;
    for (const NodeSign& sign : nodeSigns)
        if (std::ranges::count(node.modifiers, sign.modifier) && (hasAdvancedMap || !sign.needsAdvancedMap))
            signs.push_back(sign.name);
    return signs;
}

static std::string contentOf(const Outlaws::MapNode& node) {
    // A node may be without a mission, and a mission without a type; both are told as None.
    const auto type = node.mission && node.mission->outlawsMission ? *node.mission->outlawsMission : MissionType::None;
    const auto hazard = node.mission ? node.mission->getHazardType() : Outlaws::HazardType::None;
    std::vector<std::string> modifiers;
    for (Modifier modifier : node.modifiers) modifiers.push_back(nameOf(modifier));
    std::string text = node.nodeName + " (" + nameOf(type) + ")";
    if (!modifiers.empty()) text += "\nModifiers: " + ListExtensions::itemsToString(modifiers);
    if (hazard != Outlaws::HazardType::None) text += "\nHazard: " + nameOf(hazard);
    return text + "\nCost: " + std::to_string(node.cost);
}

static SectorNode markOf(const Outlaws::MapNode& node, const Outlaws::Sector& sector) {
    constexpr float passedLight = 0.35f;
    const Outlaws::MapNode& here = OutlawsRun::here(sector);
    SectorNode mark{.name = node.nodeName, .place = node.nodePos, .cost = node.cost};
    // The first match counts. A node that is neither here nor open is gone if it lies no farther
    // along x than the ship, and keeps its default state if it lies ahead but out of reach.
    if (&node == &here) mark.state = NodeState::Here;
    else if (OutlawsRun::canMoveTo(sector, node.nodeName)) mark.state = NodeState::Open;
    else if (node.nodePos.x <= here.nodePos.x) mark.state = NodeState::Gone;
    mark.light = mark.state == NodeState::Gone ? passedLight : 1;
    mark.signs = signsOf(node);
    // A node without a mission is marked as visited even if it has signs, which then still stand
    // in signs and moreSigns.
    mark.sign = !node.mission ? "visited" : mark.signs.empty() ? "battle" : mark.signs.front();
    // The check is needed because begin() + 1 does not exist in an empty list.
    if (!mark.signs.empty()) mark.moreSigns = {mark.signs.begin() + 1, mark.signs.end()};
    mark.isBoss = &node == &sector.map.back();
    if (Constants::isEditorOrDebug) mark.content = contentOf(node);
    return mark;
}

void OutlawsMapUIController::bind(const Outlaws::Session& run) {
    const Outlaws::Sector& sector = *run.currentSector;
    setTitle(run.gameMode);
    model.sector = sector.displayName();
    setThreatStarLevel(sector.threatLevel);
    model.hull = run.currentShipHp / PrefsService::currentPlayerShip().getMaxHp();
    model.bounties = run.totalSectors;
    model.kills = run.shipKills;
    model.earnings = run.totalMoney;

    const Mission& boss = *sector.bossMission();
    model.bountyName = boss.display.names.current();
    model.bountyImage = boss.display.imagePath;
    // The first money reward counts, with its upper amount; a boss without one shows 0.
    auto money = std::ranges::find(boss.rewards, ResourceType::Money, &Reward::type);
    model.bountyReward = money == boss.rewards.end() ? 0 : money->maxAmount;

    // The focus belongs to the old nodes, so it goes before they are replaced.
    model.focused.reset();
    model.nodes.clear();
    for (const Outlaws::MapNode& node : sector.map) model.nodes.push_back(markOf(node, sector));
}

void OutlawsMapUIController::setThreatStarLevel(int level) {
    constexpr int stars = Outlaws::Sector::MAX_THREAT / 2;
    // A level out of range leaves the stars as they were.
    if (level < 0 || level > Outlaws::Sector::MAX_THREAT) return;
    model.threatStars.clear();
    // Each star stands for two levels: at level 3 the first is full (3 >= 2), the second half (3
    // == 3) and the others empty.
    for (int star = 0; star < stars; ++star)
        model.threatStars.push_back(level >= 2 * star + 2   ? "star"
                                    : level == 2 * star + 1 ? "star_half"
                                                            : "star_empty");
}

/// The threat flickers at the end of the frame: only what the screen has shown before is seen to change, and the map
/// has just been opened.
void OutlawsMapUIController::flickerThreat() {
    atEndOfFrame(*this, [this] { ++model.threatFlickers; });
}

void OutlawsMapUIController::focus(const std::string& name) {
    model.focused.reset();
    for (SectorNode& node : model.nodes) {
        // A node that is not open takes no focus, so a press on it just clears the earlier one,
        // and move() has nothing to go to.
        node.isFocused = node.name == name && node.state == NodeState::Open;
        if (node.isFocused) model.focused = node;
    }
}

void OutlawsMapUIController::onLateFrame(float) {
    model.isTalkedTo = ScenarioUIController::instance()->isUIVisible();
    if (!engine().interface) return;
    const View& view = engine().cameras.view();
    // The camera may have moved, so the place on the map is turned into pixels of this frame and
    // then into units of the interface.
    for (SectorNode& node : model.nodes) node.at = view.placeOf(node.place).pixel / engine().interface->pixelsPerUnit();
}

void OutlawsMapUIController::move() {
    if (!model.focused) return;
    // A balance equal to the cost is enough. The fuel is only compared here and not spent.
    if (PrefsService::playableFuel().balance >= model.focused->cost) onNodeMoveConfirmed.raise(model.focused->name);
    else onNodeMoveInsufficientFuel.raise();
}

void OutlawsMapUIController::explain(const std::string& sign) {
    // For hazard the title is outlaws_map_legend_hazard, and the text has _description after it.
    const std::string key = "outlaws_map_legend_" + sign;
    engine().interface->ask(*this, {.title = key, .text = key + "_description", .answers = {"btn_close"}});
}
