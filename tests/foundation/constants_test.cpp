/*
 * Checks the small shared helpers that turn numbers, codes, dates and keys into what the game
 * uses, above all at the edges of what they accept. Much of this is static state: the platform
 * switches, the log sink and the service keys belong to the whole process and not to a test. The
 * dates and keys are checked by round trips, through text or through a temporary file.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/base/log.h"
#include "engine/data/date_time.h"
#include "foundation/constants.h"
#include "foundation/debug_utils.h"
#include "foundation/records/display_language.h"
#include "foundation/records/item_rarity.h"
#include "foundation/service_keys.h"

TEST(Constants, NameScenesAndKinds) {
    EXPECT_EQ(Constants::Scene::toString(6), "OutlawsMapScene");
    // Numbers without a scene, here one above and one below the known ones, give a name instead of
    // an error.
    EXPECT_EQ(Constants::Scene::toString(7), "Unknown");
    EXPECT_EQ(Constants::Scene::toString(-1), "Unknown");
    EXPECT_EQ(Constants::withoutPrefix("friendly_missile_fast"), "missile_fast");
    // A rarity that does not exist multiplies by 1 and so leaves a stat as it is.
    EXPECT_EQ(ItemRarityExtensions::getStatMutiplier(ItemRarity(-1)), 1);
    EXPECT_EQ(ItemRarityExtensions::getColorHex(ItemRarity(4)), "#FFFFFF");
}

TEST(Constants, ADesktopCanPlayThePhone) {
    EXPECT_TRUE(Constants::isPC());
    Constants::isForceDebugMobile = true;
    EXPECT_FALSE(Constants::isPC());
    EXPECT_TRUE(Constants::isMobilePlatform());
    // The switch is static, so it is turned back before other tests ask for the platform.
    Constants::isForceDebugMobile = false;
}

TEST(Constants, OnlyDevelopersSeeTheLog) {
    std::string log;
    logSink = [&](LogLevel, const std::string& line) { log += line; };
    // The pass for players prints "b" twice and the one for developers "a" twice, so "aa" shows
    // that just the latter arrived.
    for (bool isForDevelopers : {false, true}) {
        Constants::isEditorOrDebug = isForDevelopers;
        DebugUtils::print(isForDevelopers ? "a" : "b");
        DebugUtils::printWarning(isForDevelopers ? "a" : "b");
    }
    EXPECT_EQ(log, "aa");
}

TEST(DisplayLanguages, AreFoundInAnyCase) {
    using namespace DisplayLanguageExtensions;
    EXPECT_EQ(fromLanguageCode("ZH_CN"), DisplayLanguage::ChineseSimplified);
    EXPECT_EQ(fromLanguageCode("fr"), std::nullopt);
    EXPECT_EQ(fromLabel("english"), DisplayLanguage::English);
    EXPECT_EQ(getLanguageCode(DisplayLanguage::English), "en");
}

TEST(DateTimes, SurviveAsText) {
    DateTime::Time now = DateTime::now();
    // Equal only if now() is no finer than the thousandths that the text keeps.
    EXPECT_EQ(DateTime::fromText(DateTime::toText(now)), now);
    auto leapDay = *DateTime::fromText("2024-02-29T23:59:59.9Z");
    // One second after 23:59:59.9 on a leap day crosses into March and keeps its fraction.
    EXPECT_EQ(DateTime::toText(leapDay + std::chrono::seconds(1)), "2024-03-01T00:00:00.900Z");
    for (const char* edge : {"0001-01-01T00:00:00.000Z", "9999-12-31T23:59:59.999Z"})
        EXPECT_EQ(DateTime::toText(*DateTime::fromText(edge)), edge);
    // Finer digits are cut off. Rounding up would lead into the year 10000, which four digits
    // cannot hold.
    EXPECT_EQ(DateTime::toText(*DateTime::fromText("9999-12-31T23:59:59.9999Z")), "9999-12-31T23:59:59.999Z");
    // Among these are a leap day in an ordinary year, a year 0, and "nan" and "-1", which a
    // general number reader would accept as seconds.
    for (const char* wrong : {"", "yesterday", "2023-02-29T00:00:00Z", "0000-01-01T00:00:00Z", "2023-02-28T24:00:00Z",
                              "2023-02-28T23:60:00Z", "2023-02-28T23:59:60Z", "2023-02-28T23:59:nanZ",
                              "2023-02-28T23:59:-1Z", "2023-02-28T23:59:59", "2023-02-28T23:59:59Z."})
        EXPECT_EQ(DateTime::fromText(wrong), std::nullopt) << wrong;
}

TEST(ServiceKeys, AreOffWithoutAFileAndNeverLogged) {
    std::string log;
    auto before = std::exchange(logSink, [&](LogLevel, const std::string& line) { log += line; });
    // The process number keeps test runs at the same time from writing the same file.
    auto file = std::filesystem::temp_directory_path() / ("keys" + std::to_string(getpid()));
    auto keyIn = [&](const char* text) {
        // The stream is a temporary that closes at the end of this statement, so the file is
        // complete before it is read.
        std::ofstream(file) << text;
        ServiceKeys::readFrom(file);
        return ServiceKeys::get("github_api_token");
    };
    EXPECT_EQ(keyIn(R"({"github_api_token": "secret"})"), "secret");
    // Without its quotes the value is no JSON. The key read before must not survive, and the error
    // must not repeat the text of the file in the log.
    EXPECT_EQ(keyIn(R"({"github_api_token": secret})"), "");
    EXPECT_EQ(log.find("secret"), log.npos);
    std::filesystem::remove(file);
    ServiceKeys::readFrom(file);
    EXPECT_EQ(ServiceKeys::get("github_api_token"), "");
    logSink = before;
}
