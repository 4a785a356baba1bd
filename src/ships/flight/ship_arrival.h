#pragma once

#include <functional>
#include <optional>
#include <span>

#include "engine/scene/component.h"
#include "engine/time/tween.h"

class ShipController;

/// How a unit drops into a battle.
struct ArrivalFlight {
    /// It slows down towards the end.
    bool ease = true;
    /// Seconds of the flight; drawn from 8.5 to 17.5 when left out.
    std::optional<float> duration;
    /// Seconds before the flight; drawn from 0 to 3 when left out.
    std::optional<float> delay;
};

/// How ships come to a battle and leave it: they drop onto the ice from high above its edge, and fly back to the edge
/// before they lift. A unit gets this component with its first such manoeuvre, and does one at a time: a new one ends
/// the old one, whose completion then never runs.
class ShipArrival : public Component {
public:
    /// The unit comes down within 10 units of the point, or beside those who lie there by then, or come down there,
    /// too. Nothing hurts it on the way, and no bounds hold it. `onComplete` runs once, also when the unit is gone by
    /// then, but never after the scene.
    static Routine animateShipSpawn(ShipController& unit, Vector3 spawnPos, const ArrivalFlight& flight = {},
                                    std::function<void()> onComplete = {});
    /// The unit sinks to the ice, flies to the point or anywhere to the edge, and lifts, whoever has stopped its
    /// steering. At that point it leaves the registry and `onExit` runs. A unit without engines stays, and so does one
    /// that is shot down on its way.
    static void moveToExitSequence(ShipController& unit, std::optional<Vector3> exitLocation, bool destroyOnExit,
                                   std::function<void()> onExit = {});
    /// The unit lifts from where it is, and is gone for good.
    static void leaveAtOnce(ShipController& unit);

    /// The point itself, or, coming to it from the edge of the field, the last free place before a ship or a rock.
    static Vector3 getSafeSpawnPoint(Vector3 spawnPos, float safeRadius);
    /// `count` safe points around a place that also keep clear of each other. In a crowd some may not, and the log says
    /// so.
    static std::vector<Vector3> getSafeSpawnPoints(Vector3 spawnPos, int count, float safeRadius);
    /// No ship, no rock and none of the points is within the radius.
    static bool isSafeSpawnPoint(Vector3 spawnPos, std::span<const Vector3> existingPoints, float safeRadius);

    /// How often it has come down. Its sign on the chart flashes each time.
    int landings = 0;

    void onFrame(float seconds) override;

private:
    /// That of the unit, with nothing under way.
    static ShipArrival& begin(ShipController& unit);
    static Routine flyIn(Scene& scene, Handle<ShipArrival> arrival, Course course, float delay,
                         std::function<void()> onComplete);
    Routine flyOut(Vector3 exitPoint, bool destroyOnExit, std::function<void()> onExit);
    void lift(bool destroyOnExit);
    /// From where it is to where it comes down, while it does.
    Vector3 wayDown() const;

    Routine manoeuvre;
    /// Where it comes down, while it does.
    std::optional<Vector3> place;
};
