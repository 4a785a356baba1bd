#pragma once

class FighterGroupController;
class SceneObject;
class TargetScan;

/// Whom a squadron goes for, of all that its guns have in sight. Null when there is nobody.
namespace SquadronFoes {

/// Whom it was sent at comes first, then missiles for one that defends, then whoever is nearest in its zone. On the way
/// to a point it only minds those who are very near.
SceneObject* choose(const FighterGroupController& squadron, const TargetScan& scan);
/// Whoever guards a friend does not leave him for missiles and small craft, but has them before its guns.
SceneObject* nearestThreat(const FighterGroupController& squadron, const TargetScan& scan);

}  // namespace SquadronFoes
