#pragma once

#include <array>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/data/fields.h"
#include "foundation/records/display_language.h"

struct CampaignScript;
class Engine;
class Templates;

/// Is everything that the game loads whole? `tools/content` prints what is not, and the tests run the same checks.
/// To add one, write a function that returns its faults, and give it a line in content_checks.cpp.
namespace content {

/// Languages that have every text. Where another one has none yet, the player reads English.
constexpr std::array wholeLanguages{DisplayLanguage::English, DisplayLanguage::ChineseSimplified};
bool isInEachLanguage(const LocalizedText& text);

/// Each names the file, the place in it and what is wrong there: "orca.json: Fittings/model: there is no model 'orka'".
using Faults = std::vector<std::string>;

struct Check {
    const char* name;
    Faults (*run)();
};
const std::vector<Check>& checks();

/// Each template is read, and what its fields name is there.
Faults checkTemplates();
Faults checkTemplates(Templates& templates);
/// Each scene opens and runs for a second without an error.
Faults checkScenes();
/// Each timeline of each template runs to its end: its signals call what a component of the same template allows.
Faults checkTimelines();
Faults playTimelines(Engine& engine, const std::string& templateName);
/// The screen of each controller can be opened, with a mouse and with fingers.
Faults checkScreens();
/// Models have the places that the game asks them for, and no more triangles than it can draw.
Faults checkModels();

/// The catalogue of what the player can own keeps the rules that the shop, the hangar and the saves rely on.
Faults checkCatalogue();
/// Missions and the lists of the Outlaws mode can be read, and the other sides' ships can be built.
Faults checkMissions();
/// Dialogues lead from block to block, and everything in them is said in both languages.
Faults checkDialogues();
/// What the missions of the campaign say is there, can be read in its time, and their dialogues end where they wait for
/// them.
Faults checkScript(const CampaignScript& script);
/// All texts are there in both languages, fit their places, and fill in the same names.
Faults checkAllTexts();
using TextTable = std::map<std::string, std::string>;
Faults checkTexts(const TextTable& english, const TextTable& translated, DisplayLanguage language);
/// One text that a record carries itself.
void checkText(Faults& faults, const std::string& place, const LocalizedText& text);
float secondsToRead(const std::string& text, DisplayLanguage language);

/// The values of a record or component, however deep they stand: texts are there in each language and fit, each
/// `critChance` or `armorDmgResist` is a part of 1, and no `minAmount` is above its `maxAmount`.
void checkValues(Faults& faults, const std::string& place, const Fields& fields, const void* object);
template <Record T> void checkValues(Faults& faults, const std::string& place, const T& record) {
    checkValues(faults, place, fieldsOf<T>(), &record);
}

/// Runs something that throws when it is wrong. The same fault is told once.
void collect(Faults& faults, const std::function<void()>& check);

}  // namespace content
