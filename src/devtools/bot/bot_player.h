#pragma once

#include "devtools/bot/bot_hands.h"
#include "devtools/bot/bot_watch.h"
#include "engine/scene/component.h"

class LongGunUIController;
class ShipController;
struct Objective;

/// Plays whatever battle is on, from its first word to its end, with nothing but a player's hands: see BotHands. It is
/// a plain player: it reads or skips what it is told, keeps moving around the nearest enemy, fires every second or two
/// at where that will be, as well as one can by eye, fetches what floats nearby, goes where its objectives send it,
/// hails a guest once, and leaves when nothing is left to do. It uses its modules and its support now and then, and on
/// a carrier it leads the squadrons. The game needs an interface. Put it on any object:
///
///     game.scenes.lasting().create("bot").add<BotPlayer>();
class BotPlayer : public Component {
public:
    /// With neither it leaves the fighting to the guns.
    bool moves = true, fires = true;
    /// It skips all that can be skipped, instead of reading it.
    bool skips = false;

    void fields(Fields& f) override {
        f("moves", moves);
        f("fires", fires);
        f("skips", skips);
    }
    void onFrame(float seconds) override;

private:
    /// Something that it does with its ship while it has the helm. Each gives the seconds until it thinks of it again.
    /// Whoever gives the player something new to command adds a skill for it.
    struct Skill {
        double (BotPlayer::*use)(ShipController& flagship);
        /// When it thinks of this again, on the game's clock.
        double next = 0;
    };
    double search(ShipController& flagship);
    double steer(ShipController& flagship);
    double fire(ShipController& flagship);
    double leave(ShipController& flagship);
    double pressInWorld(ShipController& flagship);
    double lookAround(ShipController& flagship);
    double leadOthers(ShipController& flagship);
    // See bot_support.cpp.
    double placeAimed(ShipController& flagship);
    double layLongGun(const LongGunUIController& gun);
    double useModules(ShipController& flagship);
    double callSupport(ShipController& flagship);
    // See bot_squadrons.cpp.
    double launchSquadrons(ShipController& flagship);
    double leadSquadrons(ShipController& flagship);
    bool chooseSquadron();
    std::vector<Skill> skills{{&BotPlayer::placeAimed},      {&BotPlayer::pressInWorld}, {&BotPlayer::leadOthers},
                              {&BotPlayer::search},          {&BotPlayer::steer},        {&BotPlayer::fire},
                              {&BotPlayer::leave},           {&BotPlayer::useModules},   {&BotPlayer::callSupport},
                              {&BotPlayer::launchSquadrons}, {&BotPlayer::lookAround}};

    void answer();
    /// Whether its clicks are for its own ship, and not for another unit.
    static bool isAtHelm();
    static const ShipController* preyOfSquadrons(const ShipController& flagship);
    std::optional<Vector3> errandOf(const ShipController& flagship) const;
    Vector3 nextPointAround(const ShipController& flagship, const ShipController& enemy) const;
    void chooseMissile(const std::vector<int>& ready);

    BotHands hands;
    BotWatch watch;
    /// On the real clock: people also talk while the battle stands still.
    double nextAnswer = 0;
    /// Moments on the game's clock.
    double lastOrder = 0, lastBusy = 0, lastFight = 0;
    /// Orders that the selected unit has got since the last one that it has followed.
    int ordersGiven = 0;
    /// Where the last scan has pointed.
    std::optional<Vector3> find;
    bool hasHailed = false;
};
