#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/math/random.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_store.h"

/// Some things outlive an engine on purpose: the saves, the language. Each test finds
/// them as a new process would, so that it does not matter which tests ran before it.
class FreshStart : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        logSink = usualSink;
        IOService::setPersistentDataFolder({});
        PrefsService::setOutlawsContext({});
        for (SavedStoreBase* store : SavedStoreBase::all()) store->forget();
        currentLanguage = DisplayLanguage::English;
        Constants::isForceDebugMobile = false;
        Constants::isEditorOrDebug = true;
        Random::script({});
    }
    void OnTestProgramStart(const testing::UnitTest&) override { usualSink = logSink; }

    decltype(logSink) usualSink;
};

static const bool installed = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new FreshStart);
    return true;
}();
