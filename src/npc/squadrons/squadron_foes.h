#pragma once

class FighterGroupController;
class SceneObject;
class TargetScan;

/// Whom a squadron goes for, of all that its guns have in sight. Null when there is nobody.
namespace SquadronFoes {

/// Whomever it was sent at comes first, then missiles for one that defends, then whoever is nearest in its zone. On the
/// way to a point it only minds those who are very near.
SceneObject* choose(const FighterGroupController& squadron, const TargetScan& scan);
/// Whom a squadron that guards a friend has before its guns: missiles and small craft, for which it does not leave him.
SceneObject* nearestThreat(const FighterGroupController& squadron, const TargetScan& scan);

}  // namespace SquadronFoes
