#pragma once

#include "engine/scene/component.h"

/// Weather and leftovers that lie in many places of the battlefield: clouds, mines, leaking tanks. It scatters its
/// templates when the battle begins, never right beside a ship; fewer of them, unless the battle is hard. What each one
/// is like is decided by those that derive from it.
class ScatteringHazardController : public Component {
public:
    /// Templates, of which each place gets one.
    std::vector<std::string> prefabTemplates;
    int maxCount = 15;
    /// Each has some size between these, as a share of its template's.
    float minSize = 1, maxSize = 1;
    /// The part of the player's field in which they lie.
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
