#pragma once

#include <functional>
#include <string>

#include "engine/time/event.h"

struct Ship;

/// The player's work on one ship. It keeps nothing but the ship's name: whatever a screen shows is the saved record of
/// this moment, and whatever it changes are single fields of that record. So no screen can undo the work of another.
class ShipEditingSession {
public:
    /// Begins with another ship. What no longer fits aboard is put right and saved first; an unknown name stands for
    /// the ship that the player flies.
    void show(const std::string& prefabName);
    const Ship& ship() const;
    void change(const std::function<void(Ship&)>& edit);

    /// The ship, or what the player has for it, is not as before.
    Event<> changed;

private:
    std::string shown;
};
