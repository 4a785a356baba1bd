#pragma once

#include <cstdint>
#include <utility>
#include <vector>

/// Where owners belong: mostly a scene. Whatever comes to be belongs to the home whose code is running, and a whole
/// home can sleep. Nobody's home is the number 0, which never sleeps.
class Home {
public:
    /// A new home, in which nobody has lived before.
    static Home found();
    /// The home of the code that is running.
    static Home current() { return here; }

    bool asleep() const { return !sleepers.empty() && isAsleep(); }
    void setAsleep(bool asleep) const;
    bool operator==(const Home&) const = default;

    class Stay;

private:
    bool isAsleep() const;

    uint32_t number = 0;
    static Home here;
    static std::vector<uint32_t> sleepers;
};

/// Until the end of this variable, what is running is code of that home.
class Home::Stay {
public:
    explicit Stay(Home home) : before(std::exchange(here, home)) {}
    Stay(const Stay&) = delete;
    ~Stay() { here = before; }

private:
    Home before;
};
