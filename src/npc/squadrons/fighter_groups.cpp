/*
 * Keeps the squadrons of a battle as handles and finds them by side, by owner or by distance. Each
 * query filters the list afresh, skipping handles whose squadron is gone. add() and remove() also
 * keep the units of PlayerCommand in step for squadrons that the player owns.
 */
#include "npc/squadrons/fighter_groups.h"

#include <algorithm>

#include "combat/player_command.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/squadron_unit.h"

static const RegisterComponent<FighterGroups> registered;

void FighterGroups::add(FighterGroupController& group) {
    if (std::ranges::count(groups, Handle(group))) return;
    groups.emplace_back(group);
    if (!group.isPlayerOwned()) return;
    auto& unit = group.require<SquadronUnit>();
    // The group is already in the list, so without the first test it would clash with itself
    // forever. If the names with numbers 1 and 2 are taken, a newcomer that starts at 1 ends at 3.
    auto hasItsName = [&](const FighterGroupController* other) {
        return other != &group && other->require<SquadronUnit>().shownName() == unit.shownName();
    };
    while (std::ranges::any_of(ofPlayer(), hasItsName)) ++unit.numberOfKind;
    PlayerCommand::current().addUnit(unit);
}

void FighterGroups::remove(const FighterGroupController& group) {
    // PlayerCommand hears of it only if an entry was really erased, so a second removal does
    // nothing.
    const bool wasThere = std::erase_if(groups, [&](auto& known) { return known.number() == group.number(); }) > 0;
    if (wasThere && group.isPlayerOwned()) PlayerCommand::current().removeUnit(group.require<SquadronUnit>());
}

FighterGroups::Groups FighterGroups::of(Faction side) const {
    Groups found;
    for (auto& group : groups)
        if (group && group->faction() == side) found.push_back(group.get());
    return found;
}

FighterGroups::Groups FighterGroups::ofPlayer() const {
    Groups found = of(Faction::Friendly);
    std::erase_if(found, [](auto* group) { return !group->isPlayerOwned(); });
    return found;
}

FighterGroupController* FighterGroups::closest(Faction side, Vector3 point, float range) const {
    Groups found = of(side);
    auto away = [&](const FighterGroupController* group) { return distance(group->middle(), point); };
    std::erase_if(found, [&](auto* group) {
        return group->currentHp() <= 0 || group->docking.isDocking() || (range > 0 && away(group) > range);
    });
    // Of two equally near squadrons, the one added earlier wins.
    return found.empty() ? nullptr : *std::ranges::min_element(found, {}, away);
}
