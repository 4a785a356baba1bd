/*
 * Works out a unit's statistics from separate stores: lasting changes, what StatBuffs have lent,
 * and the newest impairment. Every change compares getValue before and after, and raises the event
 * if the result differs. StatBuff lends differences, so it can take back its own share whatever
 * else has changed.
 */
#include "ships/conditions/ship_buff_controller.h"

#include <algorithm>
#include <utility>

#include "engine/data/enum_values.h"

static const RegisterComponent<ShipBuffController> registered;

static constexpr float leastValue = 0.01f;

ShipBuffController::ShipBuffController() {
    // Squadron counts start from 0 instead of 1, and a 0 there is a real value.
    for (BuffType type : valuesOf<BuffType>())
        if (isFighterCountBuff(type)) buffs[type] = {.baseValue = 0, .coerceZeros = false};
}

void ShipBuffController::applyBuff(BuffType type, float value, BuffUpdateMethod method) {
    BuffValue& buff = buffs[type];
    float before = getValue(type);
    if (method == BuffUpdateMethod::Add) buff.baseValue = buff.read(buff.baseValue) + value;
    else buff.multiplier = buff.read(buff.multiplier) * value;
    tellChange(type, before);
}

void ShipBuffController::lend(BuffType type, double amount, double factor) {
    float before = getValue(type);
    buffs[type].lent += amount;
    buffs[type].lentFactor *= factor;
    tellChange(type, before);
}

void ShipBuffController::impair(const Owner& cause, BuffType type, float amount) {
    impairments.push_back({cause.number(), type, amount});
    followNewest(type);
}

void ShipBuffController::relieve(const Owner& cause) {
    // The copy remembers which statistics to work out again once the entries are gone.
    const std::vector<Impairment> before = impairments;
    std::erase_if(impairments, [&](const Impairment& one) { return one.cause == cause.number(); });
    for (const Impairment& one : before)
        if (one.cause == cause.number()) followNewest(one.type);
}

void ShipBuffController::followNewest(BuffType type) {
    const float before = getValue(type);
    const auto newest = std::ranges::find(impairments.rbegin(), impairments.rend(), type, &Impairment::type);
    buffs[type].impairment = newest == impairments.rend() ? 0 : newest->amount;
    tellChange(type, before);
}

void ShipBuffController::tellChange(BuffType type, float before) {
    if (getValue(type) != before) changed.raise(type);
}

float ShipBuffController::getValue(BuffType type) const {
    const BuffValue& buff = buffs[type];
    // A base of 1, 0.2 lent and an impairment of -0.35 make 0.85; a multiplier of 2 turns that
    // into 1.7.
    const float sum = buff.read(buff.baseValue) + float(buff.lent) + buff.impairment;
    return std::max(leastValue, sum * buff.read(buff.multiplier) * float(buff.lentFactor));
}

StatBuff& StatBuff::operator=(StatBuff&& other) noexcept {
    takeBack();
    store = other.store;
    type = other.type;
    // The source is left with nothing lent, so its destructor takes nothing back from the store.
    amount = std::exchange(other.amount, 0.f);
    factor = std::exchange(other.factor, 1.f);
    return *this;
}

void StatBuff::takeBack() {
    set(0);
    multiply(1);
}

void StatBuff::set(float wanted) {
    // Lends the difference: going from 0.2 to 0.5 adds 0.3.
    if (store && wanted != amount) store->lend(type, double(wanted) - amount);
    amount = wanted;
}

void StatBuff::multiply(float wanted) {
    // Dividing by the old factor replaces it, so that must never be 0: from 2 to 3 lends 1.5.
    if (store && wanted != factor) store->lend(type, 0, double(wanted) / factor);
    factor = wanted;
}
