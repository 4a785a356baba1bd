#pragma once

#include "engine/scene/component.h"
#include "engine/time/game_timer.h"

class ShipController;

/// The flagship listens into the wrecks around it: a button beside those of its modules, as long as a mission offers
/// it. For a moment arrows lead to every wreck that is whole, to the one that matters a very large one, and to the trap
/// a large red one; those nearby light up on the ice. Then it gathers power again.
class FetchScan : public Component {
public:
    std::vector<Handle<ShipController>> wrecks;
    /// The wreck that has what is looked for.
    Handle<ShipController> wanted;
    /// The wreck that is a trap.
    Handle<ShipController> trap;

    bool isOffered = false;
    /// Nothing while it is not offered, while somebody tells a story, and while it gathers power.
    void start();
    bool isScanning() const { return scanning.running(); }

    /// Seconds from one press of the button to the next.
    float scanAbilityCooldown = 10;
    /// Seconds for which the wrecks are shown.
    float scanActiveDuration = 3.5f;
    /// The template of what lights up on the ice.
    std::string worldMarker;

    void fields(Fields& f) override;
    void onStart() override;
    void onFrame(float seconds) override;
    void onDisable() override;

private:
    Routine scan();
    void pointAtWrecks();
    /// The arrows lead to the objectives again.
    static void pointAway();
    std::vector<ShipController*> wholeWrecks() const;

    Routine scanning;
    GameTimer nextScan;
};
