/*
 * Checks that fuel comes back as the device clock moves on, one unit in ten seconds up to 100,
 * across restarts and whatever a time service answers. A test saves a balance with the moment it
 * was counted up to, starts the game by putting up a currency bar, moves the faked clock and reads
 * the balance back from the saves. The clock and the service address are static, so the fixture
 * takes them over and has to put them back.
 */
#include "foundation/network/time_api_service.h"
#include "hangar/screens/currency_view_controller.h"
#include "tests/foundation/loopback_server.h"
#include "tests/hangar/hangar_fixture.h"
#include "tests/other_threads.h"

using namespace std::chrono_literals;

/// A player whose clock goes as the test says, and a time service that says what the test wants.
struct FuelTest : HangarTest {
    FuelTest() {
        FuelClock::deviceTime = [this] { return device; };
        TimeApiService::baseApiUrl = server.url;
    }
    // The clock's lambda holds this fixture, so it is replaced before the fixture is gone. The
    // usual address was kept in a member before the constructor's body overwrote it.
    ~FuelTest() override {
        FuelClock::deviceTime = DateTime::now;
        TimeApiService::baseApiUrl = usualUrl;
    }
    static void fill(double balance, DateTime::Time upTo) { PrefsService::setPlayableFuel({balance, {upTo}}); }
    static double fuel() { return PrefsService::playableFuel().balance; }
    void serviceSays(const std::string& time) {
        // 2026-12-26T06:48
        auto part = [&](int from, int count) {
            // Going through a number drops leading zeros, which JSON does not allow: "06" becomes
            // 6.
            return std::to_string(std::stoi(time.substr(size_t(from), size_t(count))));
        };
        std::string body = R"({"year":)" + part(0, 4) + R"(,"month":)" + part(5, 2) + R"(,"day":)" + part(8, 2) +
                           R"(,"hour":)" + part(11, 2) + R"(,"minute":)" + part(14, 2) + "}";
        server.answers["Time/current/zone?timeZone=UTC"] = LoopbackServer::response(body);
    }
    /// A start of the game. It goes on until the service has answered, or has heard the question and says nothing.
    void begin() {
        server.forget();
        // Made inactive, so that enableFuel is already set when the controller becomes active.
        bar = game.scene().create("bar", {.active = false});
        bar->add<CurrencyViewController>().model.enableFuel = true;
        bar->setActive(true);
        game.runFrames(1);
        wasChecked = isChecked();
        // Without an answer the flag may stay up, so hearing the question ends the wait too. At a
        // dead address nothing is heard, and the wait ends when the flag falls.
        const bool isSilent = server.answers.empty();
        ASSERT_TRUE(awaitOthers(game, [&] { return !isChecked() || (isSilent && !server.heard().empty()); }));
    }
    bool isChecked() const { return bar->require<CurrencyViewController>().model.isFuelChecked; }
    void quit() {
        bar->destroy();
        game.runFrames(1);
        restart();
    }
    void wait(std::chrono::milliseconds time) {
        device += time;
        game.runFrames(1);
    }

    DateTime::Time device = *DateTime::fromText("2026-12-26T12:00:00.000Z");
    const std::string usualUrl = TimeApiService::baseApiUrl;
    LoopbackServer server;
    Handle<SceneObject> bar;
    /// The player saw that the service was asked.
    bool wasChecked = false;
};

TEST_F(FuelTest, ComesBackWithoutANetwork) {
    TimeApiService::baseApiUrl = "http://127.0.0.1:1/";
    fill(42.5, device - 100s);
    begin();
    // 100 seconds bring 10 units on top of 42.5.
    EXPECT_DOUBLE_EQ(fuel(), 52.5);
    wait(9s);
    EXPECT_DOUBLE_EQ(fuel(), 52.5);
    wait(1s);
    EXPECT_DOUBLE_EQ(fuel(), 53.5);
    // These four seconds and the six after the restart make one unit together.
    wait(4s);
    quit();
    begin();
    EXPECT_DOUBLE_EQ(fuel(), 53.5) << "no second counts twice";
    wait(6s);
    EXPECT_DOUBLE_EQ(fuel(), 54.5) << "and none is lost";
    quit();
    // A day would bring 8640 units, but the balance stops at 100.
    device += 24h;
    begin();
    EXPECT_EQ(fuel(), 100);
}

TEST_F(FuelTest, ATimeServiceThatIsWrongOrSilentChangesNothing) {
    struct Case {
        const char* service;
        std::chrono::hours deviceAhead;
    };
    // The device is right, an hour ahead, an hour behind; the service is right, years off, or says nothing.
    for (auto [service, ahead] : {Case{"2026-12-26T12:00", 0h},
                                  {"2026-12-26T12:00", 1h},
                                  {"2026-12-26T12:00", -1h},
                                  {"1999-01-01T00:00", 0h},
                                  {"2077-01-01T00:00", 0h},
                                  {"", 0h}}) {
        SCOPED_TRACE(std::string(service) + " " + std::to_string(ahead.count()));
        device = *DateTime::fromText("2026-12-26T12:00:00.000Z") + ahead;
        server.answers.clear();
        if (*service) serviceSays(service);
        fill(10, device - 100s);
        begin();
        EXPECT_TRUE(wasChecked);
        EXPECT_EQ(isChecked(), !*service);
        EXPECT_NEAR(fuel(), 20, 1e-6);
        // Three more starts, 100 seconds apart, add 30 to the 20. The service still names the same
        // time as before, which must not cost or give fuel.
        for (int i = 0; i < 3; ++i) {
            quit();
            device += 100s;
            begin();
        }
        EXPECT_NEAR(fuel(), 50, 0.01);
        quit();
    }
}

TEST_F(FuelTest, AClockThatWasSetBackStartsFromThere) {
    // The saved moment lies ahead of the clock. Nothing is gained or lost by it, and counting goes
    // on from the present, so 20 seconds bring 2 units.
    fill(10, device + 5h);
    begin();
    EXPECT_EQ(fuel(), 10);
    EXPECT_EQ(server.heard(), "") << "there is nothing to correct";
    wait(20s);
    EXPECT_DOUBLE_EQ(fuel(), 12);
    fill(100, device - 1h);
    quit();
    begin();
    EXPECT_EQ(server.heard(), "") << "the tank is full";
}

TEST_F(FuelTest, TellsWhenTheTankIsFull) {
    FuelClock clock;
    for (double balance : {90., 90.2}) {  // ten units are missing, as they come back whole
        fill(balance, device);
        EXPECT_EQ(CurrencyViewController::formatSecondsToHHMMSS(clock.secondsToFull()), "00:01:40");
    }
    // Of ten seconds 6.5 are left, shown as 7. The formatter drops fractions, as 3723.9 shows, so
    // the rounding up is done by secondsToNext.
    fill(90.2, device - 3500ms);
    EXPECT_EQ(CurrencyViewController::formatSecondsToHHMMSS(clock.secondsToNext()), "00:00:07");
    EXPECT_EQ(CurrencyViewController::formatSecondsToHHMMSS(3723.9), "01:02:03");
}
