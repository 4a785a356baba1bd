#pragma once

#include <string>

#include "engine/data/fields.h"

/// A gun, a kind of missile or a module as the lists of the hangar show it: in a slot of the ship, in storage, in the
/// shop.
struct HangarItem {
    /// Which one it is: the `itemId` of an owned thing, else its kind. An empty slot has none.
    std::string key;
    /// Its kind. Its name is the text of this key.
    std::string kind;
    std::string icon = "plus", colour = "line";
    /// What kind of module it is, or the key of the text with its level.
    std::string note;
    int level = 0;
    /// What it takes of the ship's capacity; a missile takes it for each round.
    int load = 0;
    /// The icon of the capacity that it takes.
    std::string roomIcon = "energy";
    /// The number of the ship's slot in which it is, from 1; 0 elsewhere.
    int slot = 0;
    /// Rounds aboard.
    int count = 0;
    /// What it costs in the shop, or what the shop pays for it.
    int64_t price = 0;
    /// It is locked or sold out.
    bool isUnavailable = false;
    /// It stands in a slot only to try it out.
    bool isProposed = false;
    bool isEquipped = false;
    /// The player has not looked at it yet.
    bool isNew = false;
    /// Why it is there and cannot be had or used: the key of a text.
    std::string hindrance;
    /// The number in the text of the hindrance.
    int hindranceNumber = 0;

    void fields(Fields& f);
};

/// Lets the item of a kind that the player cannot have yet say when he will.
void showLock(HangarItem& item);
