/*
 * Answers the interface's questions for texts. provide() hooks find() in as the source, and find()
 * looks first among the default strings and then in a table of item names. That table is built
 * once and keeps every language, so a change of language needs no new one.
 */
#include "foundation/interface_texts.h"

#include <unordered_map>

#include "engine/interface/interface.h"
#include "foundation/defaults_service.h"
#include "foundation/records/ability.h"
#include "foundation/records/fighter.h"
#include "foundation/records/projectile.h"
#include "foundation/records/ship.h"
#include "foundation/records/support_power.h"
#include "foundation/records/turret.h"
#include "foundation/text_injector.h"

using Names = std::unordered_map<std::string, LocalizedText>;

static Names namesOfItems() {
    Names names;
    auto addAll = [&](const auto& items) {
        for (auto& item : items) {
            // Of items with the same prefabName, the one added last wins.
            names[item.prefabName] = item.display.names;
            if constexpr (requires { item.display.descriptions; })
                names[item.prefabName + "_description"] = item.display.descriptions;
        }
    };
    addAll(DefaultsService::defaultShips());
    addAll(DefaultsService::defaultProjectiles());
    addAll(DefaultsService::defaultTurrets());
    addAll(DefaultsService::defaultAbilities());
    addAll(DefaultsService::defaultFighters());

    addAll(DefaultsService::defaultSupportPowers());
    for (const Ship& ship : DefaultsService::defaultShips()) names[ship.prefabName + "_class"] = ship.display.shipClass;
    // Abilities have two sets of descriptions under one key: the active one is used, and the
    // passive one only where that is empty.
    for (const Ability& ability : DefaultsService::defaultAbilities()) {
        auto& display = ability.display;
        names[ability.prefabName + "_description"] =
            display.activeDescriptions.empty() ? display.passiveDescriptions : display.activeDescriptions;
    }
    // Without its empty entries, the table makes find() report "no such text" instead of a blank
    // one.
    std::erase_if(names, [](auto& entry) { return entry.second.empty(); });
    return names;
}

void InterfaceTexts::provide(ui::Interface& interface) {
    interface.texts.source = find;
    interface.texts.language = DisplayLanguageExtensions::getLanguageCode(currentLanguage);
    interface.texts.change();
    interface.explainedLinks = "lore_";
}

std::optional<std::string> InterfaceTexts::find(const std::string& key) {
    if (DefaultsService::isDefaultString(key)) return DefaultsService::getDefaultString(key);
    // Built at the first key that is no default string, so the item data must be there by then.
    // Language and injected words are settled at each lookup.
    static const Names names = namesOfItems();
    auto name = names.find(key);
    return name == names.end() ? std::nullopt : std::optional(TextInjector::getInjectedText(name->second.current()));
}
