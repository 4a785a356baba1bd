#pragma once

#include "engine/base/owner.h"

class Engine;
class ShipController;
struct MissileLaunch;

/// Two fleets of the catalogue that fight by the rules of the game, with eight guns on each ship, among drifting rocks.
/// Only this is arranged, so that the crowd stays as large as it is asked for: no ship goes down, and missiles are
/// fired on top of the gunners' own until so many are in flight.
class CrowdedBattle {
public:
    struct Crowd {
        int ships, missiles = 0, rocks = 0;
        /// All ships are on the player's side.
        bool isAtPeace = false;

        /// Craft of squadrons.
        int fighters = 0;
        /// The ships have modules and use them, and clouds of static drift over the field.
        bool isWhole = false;

        /// 60 ships come with 400 missiles and 200 rocks.
        static Crowd of(int ships) { return {ships, ships * 400 / 60, ships * 200 / 60}; }
        /// Such a crowd that has 120 fighters, modules and a hazard, too.
        static Crowd whole(int ships);
    };

    /// When it returns, the fleets have met.
    CrowdedBattle(Engine& game, const std::string& scene, Crowd crowd);

    void step();
    /// Sends each ship that has arrived somewhere else. Gives how many have speed.
    int keepMoving();

private:
    /// The field grows with the crowd. Gives its radius.
    float widenField() const;
    void addShip(int number, float field);
    /// Adds craft that all fight, and of which none ever dies or runs out of rounds.
    void addSquadron(int number, float field);
    void addRock(float field);
    /// A missile from any ship, at the nearest of the other side.
    MissileLaunch launch() const;

    Engine& game;
    Crowd crowd;
    Scope owner;
    std::vector<Handle<ShipController>> ships;
};
