#pragma once

#include "foundation/timing/routine_task.h"

/// The short forms for work that comes later. Delays and durations are in game seconds, or in real ones when they
/// ignore the time scale.
///
/// Routines (`post`, `postDelayed`) end with their owner, and a component's when its object becomes inactive. Tasks
/// outlast that. Inside a routine there is no need for either: `co_await seconds(2)`, `unlessGone` a scope that cancels
/// it.
/// Nothing in the game uses it at present.
namespace TimingExtensions {

using Action = std::function<void()>;

/// At the end of this frame, after it was drawn.
Routine post(Owner& owner, Action action);
/// Without a delay it runs inside this call.
Routine postDelayed(Owner& owner, Action action, float delay = 0, bool ignoreTimescale = false);

/// At the end of the next frame.
RoutineTask postTask(Owner& owner, Action action);
/// The delay begins in the next frame.
RoutineTask postTaskDelayed(Owner& owner, Action action, float delay = 0, bool ignoreTimescale = false);

/// In the next frame, at its end, and at the end of each one after it; also while the game stands still.
RoutineTask updateUnscaled(Owner& owner, Action action);
/// The same with the part of the duration that has passed, up to 1, until that is over; `onComplete` then comes instead
/// of a last update. Either may be left out.
RoutineTask updateOverTime(Owner& owner, std::function<void(float progress)> onUpdate, Action onComplete,
                           float duration, bool ignoreTimeScale = false);

}  // namespace TimingExtensions
