#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "engine/time/game_timer.h"

/// Lets things drift into a battle from beside the picture, kind by kind as the mission lists them. Its own are the
/// objects below it, also those that a script has put there.
///
/// It works while the battle is fought. Scripts switch it off and on; each time it begins, it waits for its start delay
/// again.
class DriftSpawner : public Component {
public:
    /// The templates of what drifts in.
    std::vector<std::string> availablePrefabNames;
    /// Seconds before the first comes.
    float startDelay = 0;
    /// Seconds from one to the next: drawn between these.
    float minSpawnDelay = 0, maxSpawnDelay = 0;
    /// Nothing comes while so many of its own are there.
    int maxCount;

    void fields(Fields& f) override;
    void onEnable() override { wait(); }
    void onFrame(float seconds) override;

protected:
    /// `things` is what it spawns, for developers.
    DriftSpawner(const char* things, int maxCount) : maxCount(maxCount), things(things) {}
    /// Nothing comes until its start delay is over, which begins now.
    void wait();
    /// Takes over the delays and names of a mission's record, and begins to wait.
    template <class Settings> void take(const Settings& settings) {
        availablePrefabNames = settings.prefabNames;
        startDelay = settings.startDelay;
        minSpawnDelay = settings.minSpawnDelay;
        maxSpawnDelay = settings.maxSpawnDelay;
        wait();
    }
    /// It is time for something new.
    virtual void onSpawnDue() = 0;
    /// Draws one of the kinds that there are templates for; null when there is none.
    const SceneObject* drawKind() const;
    /// A place so many pixels outside of one edge of the picture. None where that is no point of the ice.
    std::optional<Vector3> placeBesidePicture(float pixels) const;
    SceneObject& spawn(const SceneObject& kind, Vector3 place);

private:
    void startSpawning();

    const char* things;
    GameTimer nextSpawn;
    bool spawningEnabled = false;
};
