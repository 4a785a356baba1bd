#pragma once

#include <map>
#include <set>
#include <string>

#include "engine/base/owner.h"
#include "engine/math/vector.h"

class Engine;
class PlayerUnit;

/// What a BotPlayer notices while its hands are free, and no result would tell: the guns win most battles by
/// themselves. An enemy who fights can be aimed at, an order that was taken comes to something, and a button that is
/// shown as ready does something. Whatever is refused for too long is an error in the log, with the mission, the moment
/// and the name.
///
/// A script that wants just that says so in the state of the battle: it disguises the enemy, lets the unit refuse
/// orders, or holds PlayerCommand::othersFight.
class BotWatch : public Scope {
public:
    /// Every error begins with this.
    static constexpr const char* subject = "refused without a word";

    /// Looks around. For twice a second.
    void look();
    /// Presses a button like BotHands, and sees whether that does anything.
    bool press(Engine& engine, const char* button, int number = 0);

private:
    /// Somebody, and what is the matter with him.
    using Refusal = std::pair<Number, std::string>;
    std::vector<Refusal> hiddenEnemies() const;
    std::vector<Refusal> idleUnits();

    /// At how many looks in a row each was found.
    std::map<Refusal, int> refusals;
    /// Where the bows of the player's units were at the last look.
    std::map<Number, Vector3> bows;
    /// The units that have taken an order, and have not been seen to follow it.
    std::set<Number> ordered;
    /// How many times in a row each button has done nothing.
    std::map<std::string, int> idlePresses;
};
