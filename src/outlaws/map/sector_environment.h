#pragma once

#include "engine/scene/component.h"
#include "foundation/records/outlaws_session.h"

/// What drifts through a sector: of the objects below this one, one is seen. A fog is another one in each sector.
class SectorEnvironment : public Component {
public:
    /// Shows the sector as it was when the player came to it.
    void restore(const Outlaws::Sector& sector);
    /// Shows another one of the objects, at random. A sector keeps it.
    void draw();
    void storeIn(Outlaws::Sector& sector) const;

private:
    void show(const std::string& name);
};

/// Clouds that drift over the map, and turn around its middle.
class SectorFog : public Component {
public:
    std::string effect;
    Outlaws::EnvParticleParams params{.maxParticles = 70};
    /// Seconds for which each cloud is there.
    float cloudLife = 12;
    /// How far from the middle a cloud can be.
    float reach = 90;

    void fields(Fields& f) override;
    void onFrame(float seconds) override;

private:
    float due = 0;
};
