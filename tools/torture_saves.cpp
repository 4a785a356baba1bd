#include <algorithm>
#include <csignal>
#include <cstdio>
#include <fstream>
#include <functional>
#include <random>

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/files/file_queue.h"
#include "foundation/constants.h"
#include "foundation/records/player_profile.h"
#include "foundation/records/turret.h"
#include "foundation/saves/io_service.h"
#include "foundation/saves/prefs_service.h"
#include "foundation/saves/saved_store.h"
#include "hangar/items/turret_inventory.h"
#include "hangar/ship_editing_session.h"

namespace fs = std::filesystem;

/// Does to a player's saves what the world does to them, and counts what is lost.
///
/// The player changes one gun of his ship, again and again: he buys another one in the hangar, fits it, and from time
/// to time sells those that are left. Three files tell how often he has done that: his purse, his guns, and his ship.
/// So a purchase that reached the disk by half is found out.

static fs::path folder;
static int faults = 0;

static void say(bool right, const std::string& what) {
    std::printf("  %s %s\n", right ? "ok  " : "LOST", what.c_str());
    faults += !right;
}

static void start() {
    IOService::setPersistentDataFolder(folder);
    for (SavedStoreBase* store : SavedStoreBase::all()) store->forget();
    PrefsService::init();
}

static constexpr const char* const gunKind = "player_turret_gatling";
static constexpr double purse = 1e9;
/// How many guns are bought before the player sells what is left.
static constexpr int cleansAfter = 40;

static double money() { return PrefsService::playerCurrencies()[ResourceType::Money]; }
static int price() { return Turret::named(gunKind)->lvl1BuyPrice(); }
static int gain() { return Turret::named(gunKind)->sellPrice(); }

static std::vector<HangarItem> leftOf(const TurretInventory& guns) {
    std::vector<HangarItem> left = guns.sellable();
    std::erase_if(left, [](const HangarItem& gun) { return gun.kind != gunKind; });
    return left;
}

static void makeChange() {
    ShipEditingSession session;
    session.show("player_orca");
    TurretInventory guns(session);
    if (money() < purse / 2) PrefsService::updateCurrency(ResourceType::Money, purse - money());
    if (auto left = leftOf(guns); left.size() == cleansAfter)
        for (const HangarItem& gun : left) guns.sell(gun.key);
    guns.buy(gunKind);
    guns.equip({PrefsService::playableTurretsOwned().back().itemId, 0});
}

/// How many changes there were; none when the files do not agree.
static std::optional<int> lastChange() {
    ShipEditingSession session;
    const int left = int(leftOf(TurretInventory(session)).size());
    // What he has spent on those that are sold again, and on those that are left.
    const double spent = purse - money(), sold = spent - left * price();
    const int eachTime = cleansAfter * (price() - gain());
    const Turret& newest = PrefsService::playableTurretsOwned().back();
    const bool isAboard = PrefsService::playableShips()[0].turretLoadout[0].itemId == newest.itemId;
    if (!isAboard || newest.shipPrefabName != "player_orca" || std::fmod(sold, eachTime) != 0) return {};
    return int(sold / eachTime) * cleansAfter + left;
}

static std::optional<int> lastSavedChange() {
    start();
    auto number = lastChange();
    IOService::setPersistentDataFolder({});  // so that no thread is left when the next game begins
    return number;
}

/// The game, in a process of its own.
static pid_t run(const std::function<void()>& game) {
    std::fflush(stdout);
    pid_t process = fork();
    if (process == 0) {
        {
            Engine engine;
            start();
            game();
        }
        std::exit(0);  // as a player quits
    }
    return process;
}

static std::string contentOf(const fs::path& file) {
    std::ifstream in(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

/// A game that runs saves by itself: this only waits until the last change counts on the disk.
static void awaitDisk() {
    const std::string profile = Constants::isEditorOrDebug ? "PlayerData/PlayerProfileData.json" : "PlayerData/0.orvik";
    while (contentOf(folder / profile) != IOService::files().read(profile)) usleep(100);
}

static void killWhileSaving(int times) {
    std::mt19937 chance(1);
    int saved = 1, underWay = 0, halves = 0, forgotten = 0;
    for (int i = 0; i < times; ++i) {
        int report[2];
        if (pipe(report) != 0) std::abort();
        pid_t game = run([&] {
            for (int number = saved; write(report[1], &number, sizeof number) == sizeof number;) {
                makeChange();
                ++number;
                Engine::current().runFrames(1);
                awaitDisk();
            }
        });
        close(report[1]);
        const bool duringStart = chance() % 4 == 0;
        // It tells that it has started, and then of each change. So there is one however slow the machine is.
        for (int told = 0; !duringStart && told < 2; ++told)
            if (read(report[0], &saved, sizeof saved) != sizeof saved) std::abort();
        usleep(chance() % 150'000);
        kill(game, SIGKILL);
        waitpid(game, nullptr, 0);
        for (int number; read(report[0], &number, sizeof number) == sizeof number;) saved = number;
        close(report[0]);

        auto found = lastSavedChange();
        halves += !found;
        forgotten += found && *found < saved;
        underWay += found && *found > saved;
        saved = found.value_or(saved);
    }
    say(saved > 1 && !halves && !forgotten, "killed " + std::to_string(times) + " times during " +
                                                std::to_string(saved) + " changes: " + std::to_string(forgotten) +
                                                " finished ones lost, " + std::to_string(halves) + " half done; " +
                                                std::to_string(underWay) + " times the one under way was saved, too");
}

static void quitAfterChange() {
    int next = lastSavedChange().value_or(0) + 1;
    waitpid(run([&] { makeChange(); }), nullptr, 0);
    say(lastSavedChange() == next, "quit right after a purchase");
}

static void fillDisk() {
    int last = lastSavedChange().value_or(0), status = 0;
    waitpid(run([&] {
                std::signal(SIGXFSZ, SIG_IGN);
                rlimit usual{}, full{};
                getrlimit(RLIMIT_FSIZE, &usual);
                full = {100, usual.rlim_max};
                IOService::files().finish();
                setrlimit(RLIMIT_FSIZE, &full);
                makeChange();
                bool wasRefused = !IOService::files().finish() && PrefsData::takeNotice().text == "msg_save_failed" &&
                                  PrefsData::takeNotice().text.empty();
                makeChange();
                setrlimit(RLIMIT_FSIZE, &usual);
                std::_Exit(wasRefused && IOService::files().finish() ? 0 : 1);
            }),
            &status, 0);
    say(status == 0 && lastSavedChange() == last + 2,
        "the disk was full for a while; the player was told once, and the changes came later");
}

/// All files at once, straight after a change. Each has its version before beside it, so that change is the price.
static void damage(const std::string& how, const std::function<void(const fs::path&)>& change) {
    int last = lastSavedChange().value_or(0), told = 0;
    waitpid(run([&] { makeChange(); }), nullptr, 0);
    std::vector<fs::path> files;
    for (auto& entry : fs::directory_iterator(folder / "PlayerData"))
        if (std::string ending = entry.path().extension(); ending == ".json" || ending == ".orvik")
            files.push_back(entry.path());
    std::ranges::for_each(files, change);
    start();
    bool isThere = lastChange() == last;
    IOService::files().finish();
    bool areKept = std::ranges::all_of(files, [](auto& file) { return fs::exists(file.string() + ".damaged"); });
    while (!PrefsData::takeNotice().text.empty()) ++told;
    IOService::setPersistentDataFolder({});
    say(isThere && areKept && told == 1,
        std::to_string(files.size()) + " files " + how + " cost the last change alone; the player was told once");
}

int main(int count, char** arguments) {
    logSink = [](LogLevel, const std::string&) {};  // there is much to complain about
    int kills = count > 1 ? std::atoi(arguments[1]) : 100;
    folder = fs::temp_directory_path() / ("torture_saves_" + std::to_string(getpid()));
    for (JsonStyle format : {JsonStyle::Readable, JsonStyle::Compact}) {
        std::printf("%s files\n", format == JsonStyle::Readable ? "readable" : "compact");
        fs::remove_all(folder);
        Constants::isEditorOrDebug = format == JsonStyle::Readable;
        waitpid(run([] { makeChange(); }), nullptr, 0);
        killWhileSaving(kills);
        quitAfterChange();
        fillDisk();
        damage("emptied", [](auto& file) { fs::resize_file(file, 0); });
        damage("cut in half", [](auto& file) { fs::resize_file(file, fs::file_size(file) / 2); });
        damage("filled with nonsense", [](auto& file) { std::ofstream(file) << "nonsense"; });
    }
    fs::remove_all(folder);
    return faults ? 1 : 0;
}
