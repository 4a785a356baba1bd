#pragma once

#include <cstdint>
#include <stdexcept>
#include <utility>
#include <vector>

#include "engine/math/vector.h"

/// The dice of the game: everything that happens by chance is drawn here. Each draw gets a part of its range from 0 to
/// 1, at random, or as a test has laid it out.
class Random {
public:
    /// A number from `first` on, without `end`; equal bounds give that bound, reversed ones draw downwards: (1, 7) is a
    /// die.
    static int whole(int first, int end);
    /// A number from one end to the other. Both can come.
    static float real(float from, float to);
    /// True in so many of 1 cases: never at 0, always at 1.
    static bool chance(float probability);
    /// Throws when there is nothing in the list.
    template <class List> static auto& pick(List& list) {
        if (list.empty()) throw std::runtime_error("there is nothing to pick from");
        return list[size_t(whole(0, int(list.size())))];
    }
    /// One of different things, but not the last one while there are others. What it gives is the new last one.
    template <class T> static T another(std::vector<T> list, T& last) {
        if (list.size() > 1) std::erase(list, last);
        return last = pick(list);
    }
    template <class List> static void shuffle(List& list) {
        for (int left = int(list.size()); left > 1; --left) std::swap(list[left - 1], list[whole(0, left)]);
    }

    static Vector2 inCircle(float radius);
    static Vector2 onCircle(float radius);
    static Vector3 inSphere(float radius);
    static Vector3 onSphere(float radius);

    /// From here on the draws are the same in every run.
    static void seed(uint64_t seed);
    /// What the next draws get. After them it goes on at random.
    static void script(std::vector<double> parts);

private:
    static double part();
};
