/*
 * Keeps a base value, a multiplier and a lent amount for each type of buff and tells listeners
 * when the resulting value changes. applyBuff changes a value for good, while a StatBuff lends
 * through lend and takes back exactly what it lent.
 */
#include "ships/ship_buff_controller.h"

#include <algorithm>
#include <utility>

static const RegisterComponent<ShipBuffController> registered;

static constexpr float leastValue = 0.01f;

ShipBuffController::ShipBuffController() {
    // Buffs on fighter counts start from 0, and a zero there is a real value.
    for (int type = 0; type < buffTypeCount; ++type)
        if (isFighterCountBuff(BuffType(type))) buffs[type] = {.baseValue = 0, .coerceZeros = false};
}

void ShipBuffController::applyBuff(BuffType type, float value, BuffUpdateMethod method) {
    BuffValue& buff = buffs[size_t(type)];
    float before = getValue(type);
    if (method == BuffUpdateMethod::Add) buff.baseValue = buff.read(buff.baseValue) + value;
    else buff.multiplier = buff.read(buff.multiplier) * value;
    tellChange(type, before);
}

void ShipBuffController::lend(BuffType type, double amount) {
    float before = getValue(type);
    buffs[size_t(type)].lent += amount;
    tellChange(type, before);
}

void ShipBuffController::tellChange(BuffType type, float before) {
    if (getValue(type) != before) changed.raise(type);
}

float ShipBuffController::getValue(BuffType type) const {
    const BuffValue& buff = buffs[size_t(type)];
    // A base of 1 with 0.5 lent and a multiplier of 2 gives 3. The result never falls below 0.01.
    return std::max(leastValue, buff.read(buff.read(buff.baseValue) + float(buff.lent)) * buff.read(buff.multiplier));
}

// The own loan is given back before the store changes. The other's amount becomes 0, so the loan
// has one owner and is not returned twice.
StatBuff& StatBuff::operator=(StatBuff&& other) noexcept {
    set(0);
    store = other.store;
    type = other.type;
    amount = std::exchange(other.amount, 0.f);
    return *this;
}

void StatBuff::set(float wanted) {
    // Lends only the difference: from 0.2 to 0.5 it is 0.3, and back to 0 it is -0.5.
    if (store && wanted != amount) store->lend(type, double(wanted) - amount);
    amount = wanted;
}
