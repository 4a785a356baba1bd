#pragma once

#include "engine/scene/component.h"

class EffectPlayer;

/// A ship of the proving ground, as one sees it: its engines glow as it flies, it burns when it is hurt, and it ends in
/// stages: fires along the hull, the blast, wreckage, and a lamp if somebody got out.
class SparringShip : public Component {
public:
    std::string deathEffect, deathSound;
    /// What drifts away from the blast.
    std::vector<std::string> debrisTemplates;

    void fields(Fields& f) override;
    void onCreate() override;
    void onStart() override;
    void onFrame(float seconds) override;

private:
    void showDamage();
    Routine breakApart();
    void scatter(const std::string& templateName);
    /// Half its size.
    Vector3 extent() const;

    std::vector<Handle<EffectPlayer>> flames;
    int fire = 0;
};
