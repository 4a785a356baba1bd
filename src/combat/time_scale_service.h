#pragma once

class Owner;

/// Pause and slow motion. Everybody asks for himself, and the slowest wish wins: so a pause inside a slow motion gives
/// that slow motion back, and nobody can undo a pause that is not his. A wish ends with its owner, and with the scene.
namespace TimeScaleService {

/// How fast the battle runs: 1 is normal, at 0 it stands still.
float timeScale();
void setTimeScale(const Owner& owner, float scale);
inline void halfTime(const Owner& owner) { setTimeScale(owner, 0.5f); }
inline void quarterTime(const Owner& owner) { setTimeScale(owner, 0.25f); }
/// The fight stands still and is silent: else a gun that was firing would be heard until it goes on. A film that has
/// sounds of its own sets a time scale of 0 instead.
void freezeTime(const Owner& owner);
/// Takes this owner's wish back.
void setToLastTime(const Owner& owner);
/// Takes everybody's back.
void setToBaseTime();

}  // namespace TimeScaleService
