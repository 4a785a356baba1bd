/*
 * Checks the arithmetic of the buff store, first through direct changes and then through StatBuff
 * handles. Direct changes stay in the store, while a handle owns one amount and takes it back when
 * it is destroyed.
 */
#include <cmath>

#include "tests/ships/battle_fixture.h"

using enum BuffUpdateMethod;

TEST(ShipBuffs, AddAndMultiplyWithinBounds) {
    struct Case {
        BuffType type;
        std::vector<std::pair<BuffUpdateMethod, float>> changes;
        float value;
    };
    const BuffType speed = BuffType::ForwardSpeed, count = BuffType::BomberCount;
    // Speed starts at 1 and the count at 0. The floor of 0.01 applies to reading only, so 0 + 2 +
    // 2 is exactly 4. A direct change that lands on 0 starts over at 1: 1 - 1 reads as 1, and
    // adding 1 then gives 2.
    for (const Case& c : std::vector<Case>{{speed, {}, 1},
                                           {count, {}, 0.01f},
                                           {count, {{Add, 2}, {Add, 2}}, 4},
                                           {count, {{Add, -5}}, 0.01f},
                                           {speed, {{Add, -1}}, 1},
                                           {speed, {{Add, -1}, {Add, 1}}, 2},
                                           {speed, {{Multiply, 0}, {Multiply, 3}}, 3},
                                           {speed, {{Multiply, 2}, {Multiply, 0.5f}}, 1},
                                           {speed, {{Add, -0.5f}, {Multiply, 0.5f}}, 0.25f},
                                           {speed, {{Multiply, -1}}, 0.01f}}) {
        ShipBuffController store;
        for (auto [method, value] : c.changes) store.applyBuff(c.type, value, method);
        EXPECT_NEAR(store.getValue(c.type), c.value, 0.0001f) << c.changes.size() << " changes";
    }
}

TEST(ShipBuffs, PenaltiesThatAddUpToAllOfItLeaveNothingBehind) {
    ShipBuffController store;
    for (float amount : {-0.5f, -0.35f}) {
        StatBuff storm(&store, BuffType::ForwardSpeed), claw(&store, BuffType::ForwardSpeed);
        storm.set(amount);
        claw.set(-0.5f);
        // Here the sum may reach 0 and reads as 0.01, without starting over at 1. The second round
        // gives 0.5 - 0.35 = 0.15.
        EXPECT_FLOAT_EQ(store.getValue(BuffType::ForwardSpeed), std::max(0.01f, 0.5f + amount));
    }
    EXPECT_EQ(store.getValue(BuffType::ForwardSpeed), 1);
}

TEST(ShipBuffs, AHandleTakesBackWhatItGave) {
    ShipBuffController store;
    {
        StatBuff buff(&store, BuffType::Evasion);
        buff.set(0.3f);
        // Replaces the 0.3, so the value is 1.2 and not 1.5.
        buff.set(0.2f);
        // The amount moves along with the handle. If both handles took it back, 0.8 would remain.
        StatBuff moved = std::move(buff);
        EXPECT_NEAR(store.getValue(BuffType::Evasion), 1.2f, 0.0001f);
    }
    EXPECT_NEAR(store.getValue(BuffType::Evasion), 1, 0.0001f);
}
