/*
 * The scene is set up once, in onStart(), from the lists of ships and squadrons; after that only
 * the camera is moved here. Ships are spawned first, since a squadron may be told to attack the
 * first of them. The first squadron created is remembered in followed, and onLateFrame() eases the
 * camera after the middle of that group.
 */
#include "combat/player_command.h"
#include "foundation/cameras/skybox.h"
#include "foundation/motion/patrol.h"
#include "npc/squadrons/fighter_group_controller.h"
#include "npc/squadrons/fighter_groups.h"
#include "npc/squadrons/squadron_unit.h"
#include "ships/ship_controller.h"
#include "ships/ship_spawn_service.h"

/// Squadrons to be looked at, in the open or around ships that stay where they are. The camera of the scene goes with
/// the first one.
class SquadronRange : public Component {
public:
    // One entry makes one group. The order of the list matters, as the camera goes with the first.
    struct Squadron {
        std::string kind;
        Faction side = Faction::Friendly;
        bool isPlayers = false, isSelected = false;
        /// Whether the squadron attacks the first ship.
        bool attacks = false;
        Vector3 position;
        /// Where the squadron is sent, when it has no commander.
        std::vector<Vector3> way;
        UnitStance stance = UnitStance::Defensive;
        void fields(Fields& f) {
            f("kind", kind);
            f("side", side);
            f("isPlayers", isPlayers);
            f("isSelected", isSelected);
            f("attacks", attacks);
            f("position", position);
            f("way", way);
            f("stance", stance);
        }
    };
    struct Target {
        std::string name;
        Faction side = Faction::Enemy;
        Vector3 position;
        // Degrees around the vertical axis, from the direction in which an unturned ship points.
        float heading = 90;
        void fields(Fields& f) {
            f("name", name);
            f("side", side);
            f("position", position);
            f("heading", heading);
        }
    };
    std::string sky;
    std::vector<Squadron> squadrons;
    std::vector<Target> ships;
    /// Whether the guns of the ships are manned.
    bool shipsShoot = false;
    Handle<SceneObject> camera;
    Vector3 cameraOffset{0, 30, -45};

    void fields(Fields& f) override {
        f("sky", sky);
        f("squadrons", squadrons);
        f("ships", ships);
        f("shipsShoot", shipsShoot);
        f("camera", camera);
        f("cameraOffset", cameraOffset);
    }

    void onStart() override {
        setSky(*this, sky);
        SceneObject* first = nullptr;
        for (const Target& target : ships) {
            ShipController& ship = ShipSpawnService::spawnUnit(
                target.side, *Ship::named(target.name), {target.position, fromAngles({0, target.heading, 0})}, {});
            // Without her own control the ship keeps to her place. Her guns are a separate matter,
            // which shipsShoot decides.
            ship.setNpcEnabled(*this, false);
            if (!shipsShoot) ship.turretsOff.hold(*this);
            if (!first) first = &ship.object();
        }
        for (const Squadron& squadron : squadrons) {
            FighterGroupController& group = FighterGroupController::create({.kind = squadron.kind,
                                                                            .faction = squadron.side,
                                                                            .isPlayerOwned = squadron.isPlayers,
                                                                            .place = squadron.position});
            FighterGroups::current().add(group);
            group.setCurrentStance(squadron.stance);
            // Both are needed: a group without a Patrol, or an entry with an empty way, gets no
            // route and stays with its stance alone.
            if (auto* patrol = group.get<Patrol>(); patrol && !squadron.way.empty()) patrol->setup(squadron.way, true);
            if (squadron.isSelected) PlayerCommand::current().selectUnit(group.require<SquadronUnit>());
            // The side of the first ship is not looked at, so a squadron can be sent against its
            // own. With no ships in the list, first is null and the flag does nothing.
            if (squadron.attacks && first) group.attack(*first);
            if (!followed) followed = group;
        }
    }

    void onLateFrame(float) override {
        // Once the followed group is gone the camera rests where it last was; no other squadron
        // takes its place.
        if (!followed || !camera) return;
        const Vector3 middle = followed->middle();
        // The first frame takes the middle as it is, so the camera does not glide in from the
        // origin. Later frames only approach it, which smooths the jumps when the middle shifts.
        look = look ? approach(*look, middle, 3, float(Clock::frameSeconds)) : middle;
        // Looking back along the offset keeps the point in the centre of the picture. The usual
        // offset puts the camera 30 units above and 45 behind, about 54 away. An offset of zero
        // would leave no direction to look in.
        camera->transform.jumpTo(*look + cameraOffset, looking(-cameraOffset));
    }

private:
    Handle<FighterGroupController> followed;
    std::optional<Vector3> look;
};
static const RegisterComponent<SquadronRange> registered;
