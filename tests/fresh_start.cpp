#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/records/display_language.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"

/// What a program is told at its start outlives every engine: where the saves lie, which language and mode it has.
/// Each test finds it as a new process would, so that it does not matter which tests ran before it, but with dice that
/// always fall alike, or, with --gtest_shuffle, as --gtest_random_seed says.
class FreshStart : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        Random::seed(GTEST_FLAG_GET(shuffle) ? uint64_t(testing::UnitTest::GetInstance()->random_seed()) : 1);
    }
    void OnTestEnd(const testing::TestInfo&) override {
        logSink = usualSink;
        IOService::setPersistentDataFolder({});
        PrefsService::setOutlawsContext({});
        currentLanguage = DisplayLanguage::English;
        Constants::isForceDebugMobile = false;
        Constants::isEditorOrDebug = true;
    }
    void OnTestProgramStart(const testing::UnitTest&) override { usualSink = logSink; }

    decltype(logSink) usualSink;
};

static const bool installed = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new FreshStart);
    return true;
}();
