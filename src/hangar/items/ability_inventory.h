/*
 * Fills in the shared inventory of owned things for modules. The store gives the base template
 * static access to the owned modules, the catalogue and a ship's loadout, so that the base never
 * names `PrefsService` for modules itself. The class then overrides the questions whose answers
 * differ for modules: what a slot accepts, what is for sale and which type the shop lists.
 */
#pragma once

#include "foundation/records/ability.h"
#include "hangar/items/owned_inventory.h"

struct AbilityStore {
    using Item = Ability;
    static constexpr const char* overloaded = "";
    static const std::vector<Ability>& owned() { return PrefsService::playableAbilitiesOwned(); }
    static const std::vector<Ability>& kinds() { return PrefsService::playableAbilities(); }
    // The parameter and the result both deduce `const`, so one function serves reading a ship as
    // well as editing it.
    static auto& loadout(auto& ship) { return ship.abilityLoadout; }
    static void update(const std::vector<Ability>& modules) { PrefsService::updateInOwnedAbilities(modules); }
    static void add(const Ability& module) { PrefsService::addToOwnedAbilities(module); }
    static void remove(const Ability& module) { PrefsService::removeFromOwnedAbilities(module); }
    // Kinds and owned pieces share one type, so the kind is simply copied.
    static Ability asSold(const Ability& kind) { return kind; }
};

/// The player's modules. Each slot of a ship takes one type of them, a hybrid one takes all; what is built into a ship
/// stays there.
class AbilityInventory : public OwnedInventory<AbilityStore> {
public:
    using OwnedInventory::OwnedInventory;

    /// The type that the shop shows; all without one.
    std::optional<AbilityModuleType> wantedType;

    std::vector<HangarItem> slots(const Proposal& proposal = {}) const override;
    std::vector<HangarItem> storage(int slot) const override;
    bool isBuiltIn(int slot) const override;
    // `at` checks the index: -1 turns into a huge `size_t` and throws instead of reading in front
    // of the loadout.
    AbilityModuleType typeOf(int slot) const { return session.ship().abilityLoadout.at(size_t(slot)).type; }
    ItemCard card(const std::string& key, int comparedWith = -1) const override;

protected:
    HangarItem row(const Ability& module) const override;
    int buyPrice(const Ability& kind) const override { return kind.buyPrice; }
    bool isSold(const Ability& kind) const override { return !kind.isUnique; }
    // The test for an empty `wantedType` comes first, so that it is never dereferenced without a
    // value.
    bool isWanted(const Ability& module) const override { return !wantedType || module.type == *wantedType; }
    bool fits(const Ability& module, int slot) const override;
    int slotCount() const override { return int(session.ship().abilityLoadout.size()); }
};
