#pragma once

#include "engine/scene/component.h"

/// Weather and leftovers that lie in many places of the battlefield: clouds, mines, leaking tanks. It scatters its
/// templates when the battle begins, never right beside a ship; fewer of them, unless the battle is hard. What each one
/// is like is decided by those that derive from it.
class ScatteringHazardController : public Component {
public:
    /// The templates of which each place gets one.
    std::vector<std::string> prefabTemplates;
    /// How many it scatters in a hard battle.
    int maxCount = 15;
    /// How many times as large as its template each of them is: drawn between these.
    float minSize = 1, maxSize = 1;
    /// The pieces lie within this part of the player's field, from 0 to 1.
    float fieldSize = 0.75f;

    const std::vector<Handle<SceneObject>>& hazardInstances() const { return instances; }

    void fields(Fields& f) override;
    void onStart() override;

protected:
    static bool isHardDifficulty();
    virtual void setup(SceneObject& instance, float size) = 0;

private:
    std::vector<Vector3> findPlaces() const;

    std::vector<Handle<SceneObject>> instances;
};
