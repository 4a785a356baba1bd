#pragma once

class SceneObject;

/// An explosion or an engine may be several effects, on one object and those below it. These see to all of them that
/// are active, one by one as EffectPlayers. How long they last can also be asked of a template.
/// Nothing in the game uses it at present.
namespace ParticleSystemExtensions {

/// Seconds until it really happens: until the last of them has come to its moment.
float getMaxDelayInChildren(const SceneObject& object);
/// Seconds from its moment until nothing is left of it: the longest of them.
float getMaxDurationInChildren(const SceneObject& object);
/// How long the last particles stay after a stop.
float getMaxLifetimeInChildren(const SceneObject& object);

void play(const SceneObject& object);
/// The effects make nothing new; what flies, flies on.
void stop(const SceneObject& object);
/// All effects are gone at once.
void clear(const SceneObject& object);
/// Whether any of them plays.
bool isPlaying(const SceneObject& object);
/// Whether anything of them may still be seen.
bool isVisible(const SceneObject& object);

}  // namespace ParticleSystemExtensions
