/*
 * Refits a unit after its side has changed. The caller sets the new side first, since setFaction
 * reads it from the unit. Tags and layers are passed down the whole object tree, then the loadouts
 * are renamed to the new side's make, and onSetup comes last so that its listeners find everything
 * in place.
 */
#include "ships/faction_changer.h"

#include "engine/physics/layers.h"
#include "foundation/constants.h"
#include "foundation/records/projectile.h"
#include "foundation/records/turret.h"
#include "foundation/templates/runtime_prefab_service.h"
#include "ships/ship_controller.h"

using Tag = Constants::Tag;
using Layer = Constants::Layer;

static constexpr const char* defected = "[Defected]";

/// All parts of a unit that had a side take the new one.
static void wear(SceneObject& object, const std::string& tag, int layer) {
    // Parts with a tag or layer of their own, one that names no side, keep it.
    if (object.tag.empty() || object.tag == Tag::Untagged || object.tag == Tag::Enemy || object.tag == Tag::Player)
        object.tag = tag;
    const std::string& worn = layerName(object.layer);
    if (worn == Layer::Default || worn == Layer::EnemyShip || worn == Layer::FriendlyShip) object.layer = layer;
    for (SceneObject* child : object.children()) wear(*child, tag, layer);
}

std::string FactionChanger::getPrefabNameForFaction(const std::string& name, Faction faction) {
    return (faction == Faction::Enemy      ? Constants::PREFIX_ENEMY
            : faction == Faction::Friendly ? Constants::PREFIX_FRIENDLY
                                           : Constants::PREFIX_PLAYER) +
           Constants::withoutPrefix(name);
}

/// The name of a weapon as the side makes it. Whoever is no enemy carries the player's make.
static std::string makeFor(Faction faction, const std::string& name, const auto& findSimilar) {
    // A friendly unit looks for the player's make first; if there is none, the name is built with
    // the friendly prefix instead.
    const auto* kind =
        findSimilar(name, faction == Faction::Enemy ? Constants::PREFIX_ENEMY : Constants::PREFIX_PLAYER);
    return kind ? kind->prefabName : FactionChanger::getPrefabNameForFaction(name, faction);
}

void FactionChanger::setFaction(ShipController& unit) {
    const Faction side = unit.faction();
    SceneObject& object = unit.object();
    // A unit that changes sides twice gets the prefix once.
    if (!object.name.starts_with(defected)) object.name = defected + object.name;
    wear(object, side == Faction::Enemy ? Tag::Enemy : Tag::Untagged, layerOf(side));
    // The root is set again by itself, because a neutral unit carries a tag that its parts do not
    // get.
    object.tag = side == Faction::Enemy ? Tag::Enemy : side == Faction::Neutral ? Tag::Environment : Tag::Untagged;

    // The map is emptied before it is refilled, so no old names remain beside the new ones.
    for (const auto& [name, item] : std::exchange(unit.ship.ammoLoadout, {}))
        unit.ship.ammoLoadout[makeFor(side, name, RuntimePrefabService::findSimilarWeapon)] = item;
    for (TurretInventoryItem& slot : unit.ship.turretLoadout)
        if (!slot.prefabName.empty())
            slot = {.prefabName = makeFor(side, slot.prefabName, RuntimePrefabService::findSimilarTurret)};
    unit.onSetup.raise();
}
