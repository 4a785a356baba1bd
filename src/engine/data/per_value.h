#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <string_view>

/// One thing for each value of a named enum, so that nobody has to count these:
///
///     PerValue<SoundChannel, Channel> channels;
///     channels[SoundChannel::Music].volume = 0.5f;
///
/// A table has all of them, in the order of the enum, or it does not compile:
///
///     static constexpr PerValue<TransformAxis, Vector3> axes{rightward, upward, forward, Vector3(1)};
template <class Enum, class Thing> class PerValue {
    static constexpr std::string_view names = enumText(Enum());
    static_assert(names.find('=') == names.npos, "the values have to count from 0");

public:
    static constexpr size_t count = 1 + std::ranges::count(names, ',');

    constexpr PerValue() = default;
    template <std::convertible_to<Thing>... Things> requires(sizeof...(Things) > 0)
    constexpr PerValue(Things... all) : things{Thing(all)...} {
        static_assert(sizeof...(Things) == count, "each value has one");
    }

    constexpr Thing& operator[](Enum value) { return things[size_t(value)]; }
    constexpr const Thing& operator[](Enum value) const { return things[size_t(value)]; }

    constexpr auto begin() { return things.begin(); }
    constexpr auto end() { return things.end(); }
    constexpr auto begin() const { return things.begin(); }
    constexpr auto end() const { return things.end(); }

private:
    std::array<Thing, count> things{};
};
