/*
 * Checks a timer that calls its subscribers when the server's clock reaches their second, and the
 * functions that convert and write times. The fixture puts a clock and a battle of its own into a
 * container, whose start creates the timer; from then on the tests reach it through static
 * methods. Pass sets the clock first and then steps the world, in which the timer notices the new
 * time. Handlers note their owner's name in one shared list, which shows who was called and in
 * what order.
 */
#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "engine/scene/tests/Probe.h"
#include "engine/services/Container.h"
#include "game/app/Clock.h"
#include "game/app/Dispatcher.h"
#include "game/app/Events.h"
#include "game/app/VequorTimer.h"
#include "game/model/IServerClock.h"
#include "game/ports/IBattleController.h"
#include "game/ui/localization/Localizer.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct ServerClock : IServerClock {
    double Now() const override { return now; }
    // The half second counts as the next whole one: after one Pass the clock reads 1000.5, and the
    // timer already treats 1001 as passed.
    double now = 999.5;
};

struct Battle : engine::Object, IBattleController {
    bool IsOpen() const override { return true; }
    // The tick event carries whole seconds, so this arrives as 42.
    double TimeRemaining() const override { return 42.9; }
    IVehicleController* MyVehicle() const override { return nullptr; }
    int MyPlayerId() const override { return 1; }
    float TimeInBattleStage() const override { return 0; }
    float TimeInBattleRealtime() const override { return 0; }
    bool IsTeamMode() const override { return false; }
};

struct Owner {
    void Ring() { rung.push_back(name); }
    void Fail() { throw engine::Error("broken"); }
    void RemoveOther() {
        Ring();
        // Without a time, the handler is removed from each second it was subscribed to.
        VequorTimer::Unsubscribe({other, &Owner::Ring});
    }
    static std::vector<std::string> Take() { return std::exchange(rung, {}); }
    // Static, so that the calls of different owners end up in one sequence.
    static inline std::vector<std::string> rung;
    std::string name;
    Owner* other = nullptr;
};

class VequorTimerTest : public testing::Test {
protected:
    VequorTimerTest() {
        // The list outlives a test, so names left by an earlier one are dropped.
        Owner::Take();
        container.Bind<IServerClock>().Instance(clock);
        container.Bind<IBattleController>().Instance(battle);
        // The timer is created by Start, by which time the clock and the battle must be bound.
        container.Bind<VequorTimer>().AtStart();
        container.Start();
    }
    /// One second passes, for the game and on the server's clock.
    std::vector<std::string> Pass(double serverSeconds = 1) {
        clock.now += serverSeconds;
        // The game advances by one second in four frames, even when the server's clock jumps
        // further.
        for (int frame = 0; frame < 4; ++frame)
            world.Step(0.25);
        return Owner::Take();
    }

    // Declared before the container, so both outlive it; it was given these very instances.
    ServerClock clock;
    Battle battle;
    engine::Container container;
    engine::World world;
    Owner a{"a"}, b{"b"}, c{"c"};
};

TEST_F(VequorTimerTest, FiresOnceInOrderAndCatchesUpAfterAPause) {
    Pass();
    VequorTimer::Subscribe(1010, {&c, &Owner::Ring});
    VequorTimer::Subscribe(1003, {&b, &Owner::Ring});
    VequorTimer::Subscribe(1003, {&a, &Owner::Ring});
    // With the flag, a time that lies YEAR_SECONDS back is accepted and rings on the next tick.
    VequorTimer::Subscribe(1002 - Clock::YEAR_SECONDS, {&a, &Owner::Ring}, true);
    EXPECT_THAT(Pass(), ElementsAre("a"));
    // The clock jumps from 1001.5 to 1009.5. The missed seconds are made up in order of time, and
    // b precedes a within 1003 because it subscribed first.
    EXPECT_THAT(Pass(8), ElementsAre("b", "a", "c"));
    EXPECT_THAT(Pass(), IsEmpty());
}

TEST_F(VequorTimerTest, RejectsPastTimesAndDuplicates) {
    Pass();
    engine::LogRecorder log;
    VequorTimer::Subscribe(1001, {&a, &Owner::Ring});  // now
    VequorTimer::Subscribe(1005, {&b, &Owner::Ring});
    // The same time, object and method as before, so b still rings once.
    VequorTimer::Subscribe(1005, {&b, &Owner::Ring});
    EXPECT_THAT(log.Lines(),
                ElementsAre("Can't Subscribe on passed time 1001!", "Ignore second subscribe to Timer!"));
    EXPECT_THAT(Pass(10), ElementsAre("b"));
}

TEST_F(VequorTimerTest, FailingHandlerIsIsolatedAndNotRepeated) {
    VequorTimer::Subscribe(1001, {&a, &Owner::Fail});
    VequorTimer::Subscribe(1001, {&b, &Owner::Ring});
    VequorTimer::Subscribe(1002, {&c, &Owner::Ring});
    engine::LogRecorder log;
    // The exception is logged once. It stops neither the handler of the same second nor later
    // ones, and the failed one isn't tried again.
    EXPECT_THAT(Pass(5), ElementsAre("b", "c"));
    EXPECT_THAT(Pass(), IsEmpty());
    EXPECT_EQ(log.Lines().size(), 1);
}

TEST_F(VequorTimerTest, RemovedHandlersAreNotCalled) {
    a.other = &b;
    // Runs first at 1001 and removes b, whose own call is due in that same second and must still
    // be skipped.
    VequorTimer::Subscribe(1001, {&a, &Owner::RemoveOther});
    for (const int time : {1001, 1002, 1003})
        VequorTimer::Subscribe(time, {&b, &Owner::Ring});
    VequorTimer::Subscribe(1001, {&c, &Owner::Ring});
    VequorTimer::Subscribe(1002, {&c, &Owner::Ring});
    // With a time, only that subscription ends, so c still rings at 1001.
    VequorTimer::Unsubscribe(1002, {&c, &Owner::Ring});
    EXPECT_THAT(Pass(9), ElementsAre("a", "c"));
}

struct TickRecorder {
    TickRecorder() { Dispatcher::Subscribe(EventId::TimerTick, {this, &TickRecorder::Hear}); }
    // The dispatcher was given this object's address, so the subscription must end with it.
    ~TickRecorder() { Dispatcher::Unsubscribe(EventId::TimerTick, {this, &TickRecorder::Hear}); }
    void Hear(EventId, EventInfo* info) { ticks.push_back(info->As<AmountEvent>().amount); }
    std::vector<int> ticks;
};

TEST_F(VequorTimerTest, TickCarriesTheRemainingBattleTime) {
    TickRecorder recorder;
    Pass();
    IBattleController::PlayerInBattle = true;
    Pass();
    // The flag is static and would carry over into other tests. Outside a battle the tick carries
    // 0.
    IBattleController::PlayerInBattle = false;
    Pass();
    EXPECT_THAT(recorder.ticks, ElementsAre(0, 42, 0));
}

struct UnitLocalizer : engine::Object, ILocalizer {
    bool Loaded() const override { return true; }
    std::string GetText(std::string_view key, const std::vector<std::string>&) const override {
        // Needs a key of at least five characters.
        return std::string(1, static_cast<char>(std::tolower(key[4])));  // TimeDays: d
    }
    bool ContainsKey(std::string_view) const override { return true; }
    engine::Task<> LoadServerLocalization() override { return {}; }
    LocalizationLanguage GetDefaultLanguage() const override { return {}; }
    LocalizationLanguage Language() const override { return language; }
    void SetLanguage(LocalizationLanguage now) override { language = now; }
    LocalizationLanguage language = LocalizationLanguage::English;
};

TEST(ClockTest, WritesRemainingTimesInTwoUnits) {
    UnitLocalizer localizer;
    Localizer::TakeTextsFrom(localizer);
    // 90061 seconds are a day, an hour, a minute and a second, of which the two largest units are
    // written. The flag puts spaces before the units and drops a second unit that is zero.
    EXPECT_EQ(Clock::GetTimerString(90061, true), "1 d 1 h");
    EXPECT_EQ(Clock::GetTimerString(90061, false), "1d 1h");
    EXPECT_EQ(Clock::GetTimerString(86399, true), "23 h 59 m");
    EXPECT_EQ(Clock::GetTimerString(3600, true), "1 h");
    EXPECT_EQ(Clock::GetTimerString(3600, false), "1h 0m");
    // Minutes are the largest unit even when there are none, so seconds never stand alone.
    EXPECT_EQ(Clock::GetTimerString(59, true), "0 m 59 s");
    EXPECT_EQ(Clock::GetTimerString(0, true), "0 m");
    EXPECT_EQ(Clock::GetTimerString(0, false), "0m 0s");
    // The language overrides the flag's spacing, here adding spaces and for Japanese removing
    // them, while the flag still decides about the zero unit.
    localizer.language = LocalizationLanguage::Vietnamese;
    EXPECT_EQ(Clock::GetTimerString(3600, false), "1 h 0 m");
    localizer.language = LocalizationLanguage::Japanese;
    EXPECT_EQ(Clock::GetTimerString(3600, true), "1h");
}

TEST(ClockTest, CountsWholeSecondsSince1970) {
    EXPECT_EQ(Clock::UnixTimeStampToDateTime(0), engine::DateTime(1970, 1, 1));
    // The fraction is cut off, not rounded: 1.9 gives 1.
    EXPECT_EQ(Clock::DateTimeToUnixTimeStamp(engine::DateTime::FromUnix(1.9)), 1);
}

}  // namespace
