#pragma once

#include <sstream>

#include "engine/math/random.h"
#include "foundation/records/reward.h"
#include "foundation/timing/routine_task.h"

/// What the whole game does with lists.
namespace ListExtensions {

/// Any item of the list; nothing, so null or 0, from an empty one.
template <class T> T getRandom(const std::vector<T>& list) { return list.empty() ? T{} : Random::pick(list); }
/// `count` different places of the list, in random order; all of them when there are not that many.
template <class T> std::vector<T> getRandom(std::vector<T> list, size_t count) {
    Random::shuffle(list);
    if (count < list.size()) list.erase(list.begin() + long(count), list.end());
    return list;
}

/// About that part of a list, taken at even distances: half of it at 0.5. Too small a part leaves it whole, and of a
/// single item that is left over it is the last one.
template <class T> std::vector<T> filterByGranularity(const std::vector<T>& list, float granularity) {
    int count = int(float(list.size()) * granularity);
    if (count == 0) return list;
    if (count == 1) return {list.back()};
    std::vector<T> thinned;
    size_t step = list.size() / size_t(std::max(count, 1));
    for (int i = 0; i < count; ++i) thinned.push_back(list[size_t(i) * step]);
    return thinned;
}

/// One item after the other, the first in the next frame and each further one after the interval; `onComplete` comes
/// right after the last. It goes over the list as it is now.
template <class T>
RoutineTask iterateTask(Owner& owner, std::vector<T> items, std::function<void(T&)> operation, float interval,
                        std::function<void()> onComplete = {}, bool ignoreTimescale = false) {
    struct Steps {
        static Routine run(Owner&, std::vector<T> items, std::function<void(T&)> operation, Wait pause,
                           std::function<void()> onComplete) {
            for (T& item : items) {
                if (&item != &items.front()) co_await pause;
                operation(item);
            }
            if (onComplete) onComplete();
        }
    };
    Wait pause = ignoreTimescale ? seconds(interval).inRealTime() : seconds(interval);
    return {owner, [=](Owner& task) { return Steps::run(task, items, operation, pause, onComplete); }};
}

/// For the log: "[a, b]".
template <class List> std::string itemsToString(const List& list) {
    std::ostringstream text;
    for (const char* between = "["; auto& item : list) text << std::exchange(between, ", ") << item;
    return list.empty() ? "[]" : text.str() + "]";
}

/// One reward for each currency, after all items.
std::vector<Reward> aggregate(const std::vector<Reward>& rewards);

}  // namespace ListExtensions
