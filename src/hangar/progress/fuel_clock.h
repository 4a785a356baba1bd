#pragma once

#include <functional>

#include "engine/base/owner.h"
#include "engine/data/date_time.h"
#include "foundation/timing/routine_task.h"

/// Gives fuel back with time: a unit every ten seconds, whether the game runs or not. The saved timestamp says up to
/// when that was paid, so no moment counts twice and none is lost, with or without a network.
///
/// A public time service tells whether the device's clock is right. What it answers moves the clock and the timestamp
/// alike: it corrects what will come and changes nothing of what was.
class FuelClock : public Scope {
public:
    ~FuelClock() override { end(); }

    /// Pays for the time since the last frame of the game, and asks the service once when the tank is not full.
    void start();
    /// To be called in each frame.
    void step();
    /// The service has not answered yet.
    bool isAsking() const { return question.isRunning(); }

    /// What part of the next unit is there.
    double nextPart() const;
    /// Whole seconds: one that has begun to pass is still there.
    double secondsToNext() const;
    double secondsToFull() const;

    /// The clock of the device. A test has its own.
    static inline std::function<DateTime::Time()> deviceTime = DateTime::now;

private:
    RoutineTask question;
};
