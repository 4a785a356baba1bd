#pragma once

#include "engine/scene/component.h"

class SparringHull;

/// Ships of one side, as they stand when the battle begins. Who is lost is replaced a little later, so that it never ends.
struct SparringFleet {
    std::string layer;
    /// Of the first ship; the others line up behind and beside it, all turned that way, in degrees.
    Vector3 position;
    float heading = 0;
    std::vector<std::string> ships, names;

    void fields(Fields& f);
};

/// The scene in which the engine is tried out and shown: two fleets that fight by simple rules.
class ProvingGroundController : public Component {
public:
    std::string sky, music;
    std::vector<SparringFleet> fleets;

    void fields(Fields& f) override;
    void onStart() override;

private:
    void launch(const SparringFleet& fleet, size_t place);

    size_t launched = 0;
};
