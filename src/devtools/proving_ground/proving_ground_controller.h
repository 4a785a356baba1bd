#pragma once

#include "engine/scene/component.h"
#include "ships/faction.h"

/// Ships of one side, as they stand when the battle begins. Who is lost is replaced a little later, so that it never
/// ends.
struct ProvingFleet {
    Faction side = Faction::Friendly;
    /// Where the first ship stands; the others line up behind and beside it.
    Vector3 position;
    /// Which way all of them are turned, in degrees.
    float heading = 0;
    /// Ships of the catalogue.
    std::vector<std::string> ships;
    /// What the ships are called in turn.
    std::vector<std::string> names;
    /// For pictures: the ships fly straight on.
    bool holdsCourse = false;
    /// For pictures: the ships go up after so many seconds.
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
