/*
 * Numbers new homes from 1 and keeps those asleep in one list, where setAsleep erases before
 * adding, so none stands twice.
 */
#include "engine/base/home.h"

#include <algorithm>

constinit Home Home::here;
constinit std::vector<uint32_t> Home::sleepers;

Home Home::found() {
    static uint32_t last = 0;
    Home home;
    home.number = ++last;
    return home;
}

bool Home::isAsleep() const { return std::ranges::count(sleepers, number); }

void Home::setAsleep(bool asleep) const {
    std::erase(sleepers, number);
    if (asleep) sleepers.push_back(number);
}
