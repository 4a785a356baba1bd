/*
 * Takes the game from the command line to the exit code. main reads the options, checks the
 * resources, opens the folder of the saves and stops if that is already taken. play() then makes
 * the application, hands over the first scene or mission, and runs until the game ends or, for a
 * check, until it is ready. Trouble on the way travels as an exception to the handler of main,
 * which rolls back the files, shows a message and returns 1.
 */
#include <cctype>
#include <clocale>

#include "devtools/mission_list.h"
#include "engine/application/application.h"
#include "engine/application/device.h"
#include "engine/base/log.h"
#include "engine/files/file_queue.h"
#include "engine/files/platform_files.h"
#include "engine/files/resources.h"
#include "foundation/build_commit.h"
#include "foundation/constants.h"
#include "foundation/defaults_service.h"
#include "foundation/records/game_settings.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/startup/orvik_application.h"
#include "whole_resources.h"

/// What the command line says: orvik --debug --scene proving_ground, or orvik --debug --mission Fetch --with Merchant
struct Options {
    std::string scene = "MenuScene";
    /// Begins with this one, of those that `tools/bot --list` names, and then goes to the menu.
    std::string mission;
    /// Starts, and quits when the first scene stands. The exit code tells whether the game is fit to be played.
    bool isCheck = false;

    // An option that needs a value takes the next word and skips it. As the last word it has no
    // value and falls through to the error, so `--scene` alone ends with "there is no option
    // --scene".
    Options(int count, char** words) {
        Constants::isEditorOrDebug = false;
        for (int i = 1; i < count; ++i) {
            std::string word = words[i];
            if (word == "--scene" && i + 1 < count) scene = words[++i];
            else if (word == "--mission" && i + 1 < count) mission = words[++i];
            else if (word == "--with" && i + 1 < count) MissionList::invite(words[++i]);
            else if (word == "--debug") Constants::isEditorOrDebug = true;
            else if (word == "--phone") Constants::isForceDebugMobile = true;
            else if (word == "--check") isCheck = true;
            else
                throw std::runtime_error("there is no option " + word +
                                         ", only --scene, --mission, --with, --debug, --phone and --check");
        }
    }
};

static Routine addWhatEverySceneHas() {
    if (co_await until(OrvikApplication::isReady)) Engine::current().scenes.lasting().instantiate("EveryScene");
}

static void play(const Options& options) {
    const bool fullScreen = PrefsService::gameSettings().graphics.enableFullscreen;
    Application application(
        {.title = "Orvik", .icon = resources::find("Images/Logo/mark.png"), .fullScreen = fullScreen},
        resources::templateFolders());
    Engine& engine = application.engine;
    OrvikApplication::BeforeSceneLoad(engine, {{"the first scene", [&] {
                                                    // A mission goes before a scene: when both are
                                                    // given, the scene is not used here.
                                                    if (options.mission.empty()) engine.scenes.change(options.scene);
                                                    else MissionList::launchOf(options.mission).start();
                                                }}});
    addWhatEverySceneHas();
    bool hasCome = true;
    // Quitting ends the wait as well, so that a check does not sit out its limit when the start
    // has already failed.
    if (options.isCheck) hasCome = engine.runUntil([&] { return OrvikApplication::isReady() || engine.quitting; }, 60);
    else application.run();
    // Asked before hasCome, because the problem names the cause, while the other message only says
    // that nothing came.
    if (!OrvikApplication::problem().empty()) throw std::runtime_error(OrvikApplication::problem());
    if (!hasCome) throw std::runtime_error("the first scene does not come");
}

/// In the player's language, if the game's texts can be read.
static std::string explained(std::string problem) {
    // toupper is defined only for values of unsigned char, and a plain char may be negative. An
    // empty text does no harm: its first character is the closing null, which stays as it is.
    problem[0] = char(std::toupper(static_cast<unsigned char>(problem[0])));
    try {
        // This can throw too, when the texts themselves are what cannot be read. The fixed English
        // message then takes its place.
        return DefaultsService::getDefaultString("msg_start_failed", {problem});
    } catch (const std::exception&) {
        return "The game cannot start. Your progress is as it was.\n"
               "If a file is missing or damaged, install the game again.\n\n" +
               problem;
    }
}

int main(int count, char** words) try {
    Options options(count, words);
    std::setlocale(LC_COLLATE, "");  // for lists of names
    if (!Constants::isEditorOrDebug) logOnlyErrors();
    logInfo(std::string("built from commit ") + buildCommit);
    requireWholeResources();  // before anybody touches the saves
    DefaultsService::init();
    // The folder has to be known before files() is asked whether it is taken, and before play()
    // reads the settings.
    IOService::setPersistentDataFolder(userFolder("Orvik"));
    if (IOService::files().isTaken()) {
        PrefsService::gameSettings();  // for the language
        device::showMessage("Orvik", DefaultsService::getDefaultString("msg_already_running"));
        return 1;
    }
    play(options);
    return 0;
} catch (const std::exception& problem) {
    // By now the stack is unwound, so an Application made in play() is already gone when the
    // message appears.
    IOService::files().rollBack();
    device::showMessage("Orvik", explained(problem.what()));
    return 1;
}
