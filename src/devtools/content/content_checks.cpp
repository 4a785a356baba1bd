/*
 * Gathers the content checks into one named table, so that a caller of checks() can run them one
 * by one and read back lists of faults. The checks for JSON, effects and pictures are written out
 * here, and the other entries point to functions declared in the header. A loader that throws is
 * run through collect, which turns the exception into a fault and lets the loop go on.
 */
#include "devtools/content/content_checks.h"

#include <algorithm>

#include "engine/data/json.h"
#include "engine/effects/effect.h"
#include "engine/files/resources.h"
#include "foundation/records/campaign_script.h"

bool content::isInEachLanguage(const LocalizedText& text) {
    return std::ranges::all_of(wholeLanguages, [&](DisplayLanguage language) {
        return text.contains(language) && !text.at(language).empty();
    });
}

void content::collect(Faults& faults, const std::function<void()>& check) {
    try {
        check();
    } catch (const std::exception& e) {
        // The message is compared with the whole list, so one broken file that several loads run
        // into is told once.
        if (!std::ranges::count(faults, e.what())) faults.push_back(e.what());
    }
}

static content::Faults checkJson() {
    content::Faults faults;
    for (auto& file : resources::list("", ".json"))
        content::collect(faults, [&] { requireJson(resources::require(file), file); });
    return faults;
}

static content::Faults checkEffects() {
    content::Faults faults;
    for (auto& name : fx::effectNames()) content::collect(faults, [&] { fx::effect(name); });
    return faults;
}

/// Signs are plain shapes, because the game paints them itself at every size, and portraits are as large as their
/// frames want them.
static content::Faults checkPictures() {
    content::Faults faults;
    for (auto& file : resources::list("Images", ".svg")) {
        if (file.find("/ic_") == file.npos) continue;
        std::string text = resources::require(file);
        for (const char* word : {"clipPath", "<mask", "<filter", "<use", "nan"})
            if (text.find(word) != text.npos)
                faults.push_back(file + ": \"" + word + "\" is more than the game can paint");
    }
    // The length is given because the text begins with a zero byte, at which a plain C string
    // would end. A PNG has its width and height in bytes 16 to 23, high byte first, so 0 0 2 0 is
    // 2 * 256 = 512.
    const std::string portrait("\0\0\2\0\0\0\2\0", 8);  // 512 x 512, as a PNG file begins
    for (auto& file : resources::list("Images/Characters", ".png"))
        if (resources::require(file).substr(16, 8) != portrait) faults.push_back(file + ": not 512 x 512");
    return faults;
}

const std::vector<content::Check>& content::checks() {
    static const std::vector<Check> all{
        {"json", checkJson},           {"templates", [] { return checkTemplates(); }},
        {"scenes", checkScenes},       {"screens", checkScreens},
        {"models", checkModels},       {"effects", checkEffects},
        {"pictures", checkPictures},   {"catalogue", checkCatalogue},
        {"missions", checkMissions},   {"dialogues", checkDialogues},
        {"texts", checkAllTexts},      {"script", [] { return checkScript(CampaignScript::instance()); }},
        {"timelines", checkTimelines},
    };
    return all;
}
