#pragma once

class FighterGroupController;
class SceneObject;
class TargetScan;

/// Whom a squadron goes for, of all that its guns have in sight. Null when there is nobody.
namespace SquadronFoes {

/// Whomever it was sent at comes first, then missiles for one that defends, then whoever is nearest in its zone. Craft
/// whose guns do more to missiles than to hulls are hunters: missiles and other craft come before ships for them, or
/// missiles alone while they guard a friend. On the way to a point a squadron only minds those who are very near.
SceneObject* choose(const FighterGroupController& squadron, const TargetScan& scan);
/// Whom a squadron that guards a friend has before its guns: missiles and small craft, for which it does not leave him.
SceneObject* nearestThreat(const FighterGroupController& squadron, const TargetScan& scan);

}  // namespace SquadronFoes
