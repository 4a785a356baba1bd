#pragma once

#include "engine/base/holds.h"
#include "engine/scene/component.h"

/// How its object stands on the chart of move mode. Units have one there by themselves, in the colour of their side;
/// this is for everything else, such as a zone, and for units that are to look another way.
class MapSign : public Component {
public:
    /// One of the images "Units/ic_map_indicator_…": misc, ship, fighter, structure, escapePod, danger.
    std::string icon = "misc";
    /// A colour of the theme, or "#0FAD51". Empty is that of a unit's side.
    std::string colour;
    std::string label;
    /// What a bar below the sign shows, from 0 to 1; less than 0 hides the bar.
    float progress = -1;
    /// Both sides want it: its frame pulses.
    bool isFoughtOver = false;
    /// Seen also when the camera is low, and while the player shoots.
    bool isAlwaysShown = false;
    /// While anybody holds this, it is not on the chart.
    Holds hidden;

    void fields(Fields& f) override;
};
