/*
 * Turns elapsed time into fuel. `step` pays what has come back since the saved timestamp and moves
 * the timestamp on, and `start` does so once before it asks the time service. The answer goes to
 * `correctClock`, which saves in `clockAhead` by how many seconds the device is ahead, and the
 * other methods reckon with the time corrected by it.
 */
#include "hangar/progress/fuel_clock.h"

#include <algorithm>
#include <cmath>

#include "engine/base/log.h"
#include "foundation/network/time_api_service.h"
#include "foundation/records/player_profile.h"
#include "foundation/saves/prefs_service.h"

using Seconds = std::chrono::duration<double>;

static DateTime::Time shifted(DateTime::Time time, double seconds) {
    return time + std::chrono::round<std::chrono::milliseconds>(Seconds(seconds));
}

/// The right time, as far as it is known.
static DateTime::Time now(const Fuel& fuel) { return shifted(FuelClock::deviceTime(), -fuel.clockAhead); }

/// What has come back since the timestamp. Below 0 when the clock was set back.
static double regained(const Fuel& fuel) {
    return Seconds(now(fuel) - fuel.timestamp.time).count() * Fuel::REGEN_PER_SECOND;
}

static void correctClock(DateTime::Time rightTime) {
    Fuel fuel = PrefsService::playableFuel();
    double ahead = Seconds(FuelClock::deviceTime() - rightTime).count();
    // Timestamp and `now` shift by the same amount, so the fuel due stays the same. If the device
    // is found 30 seconds ahead and `clockAhead` was 0, both move back by 30.
    fuel.timestamp.time = shifted(fuel.timestamp.time, fuel.clockAhead - ahead);
    fuel.clockAhead = ahead;
    PrefsService::setPlayableFuel(fuel);
}

void FuelClock::start() {
    // Must be read before `step`, which pays the fuel and moves the timestamp, leaving nothing
    // due.
    bool isDue = PrefsService::playableFuel().balance < Fuel::MAX && regained(PrefsService::playableFuel()) > 0;
    step();
    if (!isDue) return;
    question =
        NetworkingService::runSingleTask(*this, "CurrencyViewControllersetupFuelTimestampUpdate", [](Owner& task) {
            return TimeApiService::getCurrentTimestamp(
                task, [](std::optional<DateTime::Time> rightTime, const std::string& error) {
                    if (!error.empty()) logWarning("fuel clock: getCurrentTimestamp failed! " + error);
                    // Without an answer, the last known correction stays in use.
                    if (rightTime) correctClock(*rightTime);
                });
        });
}

void FuelClock::step() {
    Fuel fuel = PrefsService::playableFuel();
    double units = regained(fuel);
    // Less than a unit waits, so the record is not written in each frame. A negative value goes
    // on: it costs no fuel, but the timestamp must move to the new time.
    if (units >= 0 && units < 1) return;
    // An unset timestamp only gets its start now, or all the time since the epoch would be paid as
    // fuel.
    bool isKnown = fuel.timestamp.time != DateTime::Time{};
    if (isKnown) fuel.balance = std::min(fuel.balance + std::max(units, 0.), Fuel::MAX);
    fuel.timestamp.time = now(fuel);
    PrefsService::setPlayableFuel(fuel);
}

double FuelClock::nextPart() const { return std::clamp(regained(PrefsService::playableFuel()), 0., 1.); }
// With a quarter of a unit there and ten seconds to a unit, 7.5 seconds are left and 8 are shown.
double FuelClock::secondsToNext() const { return std::ceil((1 - nextPart()) / Fuel::REGEN_PER_SECOND); }
double FuelClock::secondsToFull() const {
    // With 3.5 units lacking this is 4: three full waits and the one that is running. Meant for a
    // tank that is not full.
    const double units = std::ceil(Fuel::MAX - PrefsService::playableFuel().balance);
    return (units - 1) / Fuel::REGEN_PER_SECOND + secondsToNext();
}
