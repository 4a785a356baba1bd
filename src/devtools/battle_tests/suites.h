#pragma once

#include <vector>

struct BattleTest;

// Each file beside this one has some.

std::vector<BattleTest> unitTests();
std::vector<BattleTest> missileTests();
std::vector<BattleTest> turretTests();
std::vector<BattleTest> abilityTests();
std::vector<BattleTest> supportPowerTests();
