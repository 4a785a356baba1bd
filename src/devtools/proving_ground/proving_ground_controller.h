#pragma once

#include "engine/scene/component.h"
#include "ships/faction.h"

/// Ships of one side, as they stand when the battle begins. Who is lost is replaced a little later, so that it never
/// ends.
struct ProvingFleet {
    Faction side = Faction::Friendly;
    /// Of the first ship; the others line up behind and beside it, all turned that way, in degrees.
    Vector3 position;
    float heading = 0;
    /// Of the catalogue, and what they are called in turn.
    std::vector<std::string> ships, names;
    /// For pictures: they fly straight on, and go up after so many seconds.
    bool holdsCourse = false;
    std::optional<float> lostAfter;

    void fields(Fields& f);
};

/// A battle to watch: fleets that fight each other without a player and without an end.
class ProvingGroundController : public Component {
public:
    std::string sky, music;
    std::vector<ProvingFleet> fleets;

    void fields(Fields& f) override;
    void onStart() override;

private:
    void launch(const ProvingFleet& fleet, size_t place, bool isReplacement);

    size_t launched = 0;
};
