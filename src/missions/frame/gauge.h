#pragma once

#include <optional>
#include <string>

#include "engine/base/owner.h"

/// Shows the player one thing that the mission measures, for as long as it lives.
///
///     Gauge gauge;
///     gauge.show("Distance 620m");
class Gauge : public Scope {
public:
    Gauge() = default;
    ~Gauge() override;

    /// With a part, from 0 to 1, there is a bar below the words.
    void show(const std::string& text, std::optional<float> part = {});
};
