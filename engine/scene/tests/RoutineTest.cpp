// Each kind of code that waits: what resumes it, what ends it, and what its failures do.
#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "engine/scene/Routine.h"
#include "engine/scene/Task.h"
#include "engine/scene/Timer.h"
#include "engine/scene/Workers.h"
#include "engine/scene/tests/Probe.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Notes when a routine's locals are destroyed.
struct Guard {
    // A routine that is stopped while it waits never reaches its last line, so this note is the
    // sign that its frame was really destroyed.
    ~Guard() { Probe::Note("released"); }
};

struct Waiting : testing::Test {
    World world;
    // Declared after the world, because Make needs a current world with an active scene.
    Probe& host = Probe::Make("host");
    SceneObject& object = host.GetObject();

    // Drops the create and enable notes of the host.
    Waiting() { Probe::Take(); }
    ~Waiting() override { Probe::Take(); }

    /// What was noted, without the hooks of the host, in so many frames.
    std::vector<std::string> Step(double seconds = 0.001, int frames = 1) {
        for (int i = 0; i < frames; ++i)
            world.Step(seconds);
        // Includes what was noted before these frames, if the test has not called Take since.
        std::vector<std::string> seen = Probe::Take();
        std::erase_if(seen, [](const std::string& text) { return text.starts_with("host."); });
        return seen;
    }
};

// --- Routines of a component

Routine Chat() {
    Guard guard;
    Probe::Note("hello");
    co_await NextFrame();
    Probe::Note("how are you");
    co_await Seconds(0.2f);
    Probe::Note("bye");
}

TEST_F(Waiting, ARoutineRunsAtOnceUpToItsFirstWait) {
    const RoutineHandle chat = host.StartRoutine(Chat());
    EXPECT_THAT(Probe::Take(), ElementsAre("hello"));
    EXPECT_THAT(Step(0.1), ElementsAre("how are you"));
    // The wait of 0.2 s began in the step before. Steps of 0.1 s bring it to 0.1 here and to 0.2
    // in the next one.
    EXPECT_THAT(Step(0.1), IsEmpty());
    EXPECT_TRUE(chat.IsRunning());
    EXPECT_THAT(Step(0.1), ElementsAre("bye", "released"));
    EXPECT_FALSE(chat.IsRunning());
    // Stopping a routine that has already ended is allowed.
    chat.Stop();
}

TEST_F(Waiting, ARoutineOfAnotherHookWaitsAtLeastAFrame) {
    const auto once = [](Wait wait) -> Routine {
        co_await wait;
        Probe::Note("on");
    };
    // Waits of zero or negative length are over as soon as they begin; even so they must not
    // resume in the frame in which they began.
    for (const Wait wait : {Wait(NextFrame()), Wait(Seconds(0)), Wait(Seconds(-1)), Wait(RealSeconds(0))}) {
        Handle<Probe> starter = Probe::Make("starter", nullptr, {{"frame", [&](Probe& self) {
                                                                      self.StartRoutine(once(wait));
                                                                      // Keeps the frame hook from starting a second
                                                                      // routine. The first goes on, as disabling a
                                                                      // component doesn't end its routines.
                                                                      self.SetEnabled(false);
                                                                  }}});
        Probe::Take();
        EXPECT_THAT(Step(), ElementsAre("starter.start", "starter.frame", "starter.disable"));
        EXPECT_THAT(Step(), ElementsAre("on"));
        starter->GetObject().DestroyNow();
    }
}

TEST_F(Waiting, RoutinesEndWhenTheirObjectIsDeactivatedOrDestroyed) {
    host.SetEnabled(false);
    host.StartRoutine(Chat());
    Probe::Take();
    EXPECT_THAT(Step(), ElementsAre("how are you"));  // a component that is not enabled goes on
    object.SetActive(false);
    // 0.3 s would have been enough for "bye", so the lone "released" shows that the routine was
    // ended and not just delayed.
    EXPECT_THAT(Step(0.3), ElementsAre("released"));

    LogRecorder log;
    // On an inactive object the start is refused with a log line and a handle that isn't running;
    // an empty Routine, tried below, is a misuse and throws.
    EXPECT_FALSE(host.StartRoutine(Chat()).IsRunning());
    EXPECT_THAT(log.Lines(), ElementsAre("/host: Probe can't start engine::Chat, its object is not active"));
    EXPECT_THROW((void)host.StartRoutine(Routine()), Error);

    object.SetActive(true);
    host.StartRoutine(Chat());
    Probe::Take();
    object.DestroyNow();
    EXPECT_THAT(Step(), ElementsAre("released"));
}

TEST_F(Waiting, StoppingIsSafeFromInsideAndFromOtherRoutines) {
    RoutineHandle self, other;
    // A coroutine reaches the captures of its lambda through the closure object, so such lambdas
    // are kept in named locals that outlive each later resumption.
    const auto stops = [&]() -> Routine {
        Guard guard;
        co_await NextFrame();
        other.Stop();
        self.Stop();
        EXPECT_FALSE(self.IsRunning());
        Probe::Note("until its next wait");
        co_await NextFrame();
        Probe::Note("never");
    };
    self = host.StartRoutine(stops());
    other = host.StartRoutine(Chat());
    Probe::Take();
    // This routine started first and so resumes first. Stopping the other releases Chat at once;
    // stopping itself makes IsRunning false, but the body runs on to its next wait and is released
    // there, which gives the second "released".
    EXPECT_THAT(Step(), ElementsAre("released", "until its next wait", "released"));

    const auto stopsAll = [&]() -> Routine {
        co_await Until([&] {
            // The routine is ended while its own condition is being evaluated, so the true that
            // follows must not resume it.
            host.StopAllRoutines();  // while it is asked
            return true;
        });
        Probe::Note("never");
    };
    host.StartRoutine(stopsAll());
    EXPECT_THAT(Step(0.001, 3), IsEmpty());

    const auto destroys = [&]() -> Routine {
        Guard guard;
        // Runs inside StartRoutine, before the routine has waited even once. It still gets as far
        // as its first wait, and its locals are released there. The host is gone afterwards, so
        // this part has to come last.
        object.DestroyNow();
        co_await NextFrame();
        Probe::Note("never");
    };
    host.StartRoutine(destroys());
    EXPECT_THAT(Step(0.001, 3), ElementsAre("released"));
}

TEST_F(Waiting, ConditionsArePolledOnceAFrame) {
    int polls = 0;
    const auto wait = [&]() -> Routine {
        co_await Until([&] { return ++polls == 3; });
        Probe::Note("three");
    };
    host.StartRoutine(wait());
    // Starting doesn't ask the condition; the first poll comes with the next frame, so the third
    // frame is the one that resumes.
    EXPECT_EQ(polls, 0);
    EXPECT_THAT(Step(0.001, 2), IsEmpty());
    EXPECT_THAT(Step(), ElementsAre("three"));
}

TEST_F(Waiting, RealSecondsPassWhileTheGameIsPaused) {
    world.SetTimeScale(0);
    const auto wait = [](Wait wait, const char* text) -> Routine {
        co_await wait;
        Probe::Note(text);
    };
    host.StartRoutine(wait(Seconds(1), "game"));
    host.StartRoutine(wait(RealSeconds(1), "real"));
    // Three steps make 1.5 real seconds, while game time stands still at a scale of 0.
    EXPECT_THAT(Step(0.5, 3), ElementsAre("real"));
    world.SetTimeScale(1);
    // Game time moves again: 0.75 s after three steps, and the full second with the fourth.
    EXPECT_THAT(Step(0.25, 3), IsEmpty());
    EXPECT_THAT(Step(0.25), ElementsAre("game"));
}

Routine Part(const char* text, bool fails) {
    Guard guard;
    co_await NextFrame();
    if (fails) throw Error(text);
    Probe::Note(text);
}

TEST_F(Waiting, RoutinesCanBeNested) {
    const auto whole = [](bool fails) -> Routine {
        co_await Part("one", false);
        try {
            co_await Part("two", fails);
        } catch (const Error& error) {
            Probe::Note(std::string("caught ") + error.what());
        }
    };
    host.StartRoutine(whole(true));
    // When the first part ends, the outer routine goes on in the same frame and starts the second
    // part, which then waits for the next frame.
    EXPECT_THAT(Step(), ElementsAre("one", "released"));
    // Unwinding destroys the locals of the failing part before the outer handler runs, hence
    // "released" before "caught two".
    EXPECT_THAT(Step(), ElementsAre("released", "caught two"));
    const RoutineHandle stopped = host.StartRoutine(whole(false));
    Step();
    // By now the outer routine waits inside its second part. Stopping the outer one ends the inner
    // one too, and "two" is never noted.
    stopped.Stop();
    EXPECT_THAT(Step(), ElementsAre("released"));
}

TEST_F(Waiting, AFailureEndsOnlyItsRoutineAndIsLoggedByName) {
    LogRecorder log;
    host.StartRoutine(Part("broken", true));
    host.StartRoutine(Part("fine", false));
    // The first "released" belongs to the broken part, whose locals go when it throws; the other
    // routine runs normally.
    EXPECT_THAT(Step(), ElementsAre("released", "fine", "released"));
    EXPECT_THAT(log.Lines(), ElementsAre("engine::Part failed: broken"));
}

TEST_F(Waiting, ARoutineCanAwaitAnotherThatFinishesOrIsStopped) {
    const auto wait = [](RoutineHandle other, const char* text) -> Routine {
        co_await other;
        Probe::Note(text);
    };
    const RoutineHandle first = host.StartRoutine(Part("first", false)), second = host.StartRoutine(Chat());
    host.StartRoutine(wait(first, "first has ended"));
    host.StartRoutine(wait(second, "second has ended"));
    Probe::Take();
    // The waiter resumes in the frame in which the first routine ends, but after the routines
    // started before it have had their turn.
    EXPECT_THAT(Step(), ElementsAre("first", "released", "how are you", "first has ended"));
    second.Stop();
    // Being stopped counts as an end for those who wait.
    EXPECT_THAT(Step(), ElementsAre("released", "second has ended"));
    host.StartRoutine(wait(second, "at once"));
    // Awaiting a routine that has already ended doesn't suspend, so the note is there before any
    // frame has run.
    EXPECT_THAT(Probe::Take(), ElementsAre("at once"));
}

/// Holds a routine between two of its steps.
struct Driver {
    Routine routine;
    bool paused = false, finished = false;

    Routine Drive() {
        for (;;) {
            // Looked at between steps only: a pause set during a wait lets that wait run out and
            // holds back the step after it.
            while (paused)
                co_await NextFrame();
            // Awaiting Step runs the routine up to its next wait and lasts until that wait is
            // over. A false result ends the loop.
            if (finished || !co_await routine.Step()) break;
        }
        Probe::Note("driven to the end");
    }
};

TEST_F(Waiting, ARoutineCanBeDrivenStepByStep) {
    const auto steps = []() -> Routine {
        Probe::Note("1");
        co_await NextFrame();
        Probe::Note("2");
        co_await Part("part", false);  // one step for its driver
        Probe::Note("3");
        co_await Seconds(2);
        Probe::Note("4");
    };
    Driver driver{steps()};
    host.StartRoutine(driver.Drive());
    EXPECT_THAT(Probe::Take(), ElementsAre("1"));
    driver.paused = true;
    EXPECT_THAT(Step(0.001, 5), IsEmpty());
    driver.paused = false;
    EXPECT_THAT(Step(), ElementsAre("2"));
    EXPECT_THAT(Step(), ElementsAre("part", "released", "3"));
    driver.finished = true;
    // The driver is inside the step that waits 2 s, so it can't see the flag yet: seven steps make
    // 1.75 s. With the eighth the wait is over, the flag ends the loop, and "4" is never reached.
    EXPECT_THAT(Step(0.25, 7), IsEmpty());
    EXPECT_THAT(Step(0.25), ElementsAre("driven to the end"));

    Driver failing{Part("broken", true)};
    LogRecorder log;
    host.StartRoutine(failing.Drive());
    Step();
    // The exception passes through the awaited step into Drive, which doesn't catch it, so the log
    // names the driver and not Part.
    EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr("Drive failed: broken")));
}

// --- Delayed and repeating calls

}  // namespace

class Clock : public Component {
    ENGINE_CLASS(Clock)
public:
    void Tick() { Probe::Note("tick"); }
    void Tock() {
        Probe::Note("tock");
        // Called from one of the very calls it cancels, so the scheduler must bear its list
        // changing while it runs.
        CancelAllCalls();
    }
};

namespace {

TEST_F(Waiting, ScheduledCallsRunWhileInactiveAndEndWithTheComponent) {
    Clock& clock = object.Add<Clock>();
    // The first number is the delay before the first call, the second the interval between calls.
    clock.CallEvery({&clock, &Clock::Tick}, 0, 1);
    object.SetActive(false);
    EXPECT_THAT(Step(0.25), ElementsAre("tick"));
    EXPECT_THAT(Step(0.25, 2), IsEmpty());
    // Calls are due 0, 1 and 2 s after scheduling, not counted from when the last one ran: the
    // first came at 0.25 s, these come at 1 and 2 s.
    EXPECT_THAT(Step(0.25, 5), ElementsAre("tick", "tick"));
    clock.CallLater({&clock, &Clock::Tick}, 0.3f);
    clock.DestroyNow();
    // Two seconds would have been enough for the delayed call and for more repeats; destroying the
    // component dropped both.
    EXPECT_THAT(Step(0.25, 8), IsEmpty());
}

TEST_F(Waiting, ARepeatingCallComesOnceAfterAPause) {
    Clock& clock = object.Add<Clock>();
    clock.CallEvery({&clock, &Clock::Tick}, 0.1f, 0.1f);
    // The repeats missed during one long step come as a single call. The next is a full interval
    // later: nothing after 0.05 s, a tick after 0.1 s.
    EXPECT_THAT(Step(60), ElementsAre("tick"));
    EXPECT_THAT(Step(0.05), IsEmpty());
    EXPECT_THAT(Step(0.05), ElementsAre("tick"));
}

TEST_F(Waiting, ScheduledCallsCanBeCancelledAlsoFromInside) {
    Clock& clock = object.Add<Clock>();
    const Delegate<void()> tick(&clock, &Clock::Tick), tock(&clock, &Clock::Tock);
    clock.CallLater(tick, 0);
    clock.CallLater(tick, 5);
    EXPECT_TRUE(clock.IsCallScheduled(tick));
    // Removes both pending calls of this target, the one due at once and the one due in 5 s.
    clock.CancelCall(tick);
    EXPECT_FALSE(clock.IsCallScheduled(tick));
    clock.CallEvery(tock, 0, 0);
    clock.CallEvery(tick, 0.1f, 0);
    // Tock cancels everything in its first run, itself included, so neither a second "tock" nor
    // the pending "tick" comes in the later frames.
    EXPECT_THAT(Step(0.1, 3), ElementsAre("tock"));
}

// --- Timers

TEST_F(Waiting, TimersSurviveASceneChange) {
    // Belongs to no component, so replacing the scene below doesn't end it.
    Timer timer = Timer::Start(0.2f, [] { Probe::Note("ring"); });
    Timer::Start(0, [] { throw Error("no bell"); });
    LogRecorder log;
    world.ChangeScene("other", [](Scene&) {});
    EXPECT_THAT(Step(0.1), IsEmpty());
    // The failing callback is logged under the function that started the timer, which in a test is
    // TestBody.
    EXPECT_THAT(log.Lines(), ElementsAre(HasSubstr("TestBody failed: no bell")));
    EXPECT_TRUE(timer.IsRunning());
    EXPECT_THAT(Step(0.1), ElementsAre("ring"));
    EXPECT_FALSE(timer.IsRunning());
    // Cancelling a timer that has already rung is allowed.
    timer.Cancel();
    timer = Timer::Start(0, [] { Probe::Note("ring"); });
    timer.Cancel();
    EXPECT_THAT(Step(0.1), IsEmpty());
}

// --- Tasks

Task<int> Add(int a, int b) {
    co_await NextFrame();
    co_return a + b;
}
Task<> Fail(const char* reason) {
    co_await NextFrame();
    throw Error(reason);
}

TEST_F(Waiting, TasksGiveTheirResultsInTheFrameInWhichTheyEnd) {
    const auto sum = []() -> Task<int> {
        const Task<int> left = Add(1, 2), right = Add(3, 4);
        // Both additions were started above and end in the same frame, so one step is enough. A
        // task can be awaited more than once: 3 + 7 + 3 = 13.
        co_return co_await left + co_await right + co_await left;
    };
    const Task<int> task = sum();
    EXPECT_FALSE(task.IsDone());
    // Asking for the result before the task has ended throws instead of waiting.
    EXPECT_THROW((void)task.Result(), Error);
    Step();
    ASSERT_TRUE(task.IsDone());
    EXPECT_EQ(task.Result(), 13);
}

TEST_F(Waiting, TasksSurviveTheirObject) {
    const auto serve = [](Handle<SceneObject> served) -> Task<> {
        co_await Seconds(0.1f);
        Probe::Note(served ? "still there" : "it has gone");
    };
    // The returned task is dropped at once and the code runs on without it. The handle is a
    // parameter, so it is kept in the coroutine's frame and can tell later that its object has
    // gone.
    serve(object);
    object.DestroyNow();
    EXPECT_THAT(Step(0.1), ElementsAre("it has gone"));
}

TEST_F(Waiting, AFailedTaskRethrowsToItsAwaiterOrIsLogged) {
    LogRecorder log;
    const auto careful = []() -> Task<> {
        try {
            co_await Fail("heard");
        } catch (const Error& error) {
            Probe::Note(error.what());
        }
    };
    careful();
    // Nobody awaits this one, so its error goes to the log. The one inside careful() is rethrown
    // at the co_await and caught there, hence the single log line.
    Fail("unheard");
    EXPECT_THAT(Step(), ElementsAre("heard"));
    EXPECT_THAT(log.Lines(), ElementsAre("engine::Fail failed: unheard"));
}

TEST_F(Waiting, ATaskSourceCompletesOrAbandonsItsTask) {
    const auto wait = [](Task<std::unique_ptr<int>> result) -> Task<> {
        try {
            Probe::Note(std::to_string(*co_await result));
        } catch (const Error& error) {
            Probe::Note(error.what());
        }
    };
    TaskSource<std::unique_ptr<int>> source;
    wait(source.GetTask());
    source.Finish(std::make_unique<int>(7));
    // The first outcome stands; a later one is ignored without an error.
    source.Fail("too late");
    EXPECT_THAT(Step(), ElementsAre("7"));

    source = TaskSource<std::unique_ptr<int>>();
    wait(source.GetTask());
    // Replacing the source gives up the old one, whose task is still open. Its waiter must get an
    // error, or it would wait forever.
    source = TaskSource<std::unique_ptr<int>>();
    EXPECT_THAT(Step(), ElementsAre("the task was abandoned"));

    // The temporary source is gone at the end of this statement, so the task has failed before
    // anyone awaits it.
    const auto dropped = TaskSource<std::unique_ptr<int>>().GetTask();
    wait(dropped);  // only afterwards
    EXPECT_THAT(Step(), ElementsAre("the task was abandoned"));
}

TEST(WithoutAWorld, ATaskIsRefused) {
    // Without a world the call itself throws; no task comes back that would have to be awaited to
    // see the error.
    EXPECT_THROW(Fail("never"), Error);
}

// --- Other threads

TEST_F(Waiting, WorkersBringTheirResultsToTheMainThread) {
    const std::thread::id main = std::this_thread::get_id();
    const auto wait = [main]() -> Task<> {
        const std::thread::id worker = co_await RunOnWorker([] { return std::this_thread::get_id(); });
        EXPECT_TRUE(worker != main && std::this_thread::get_id() == main);
        try {
            co_await RunOnWorker([] { throw Error("worn out"); });
        } catch (const Error& error) {
            Probe::Note(error.what());
        }
    };
    const Task<> task = wait();
    WaitForWorkers();
    // The job is done, but its result is handed over in a world step, so the code that waits never
    // resumes on the worker.
    EXPECT_FALSE(task.IsDone());
    Step();
    // The step above resumed the task, which then started the second job; its error needs another
    // step to arrive.
    WaitForWorkers();
    EXPECT_THAT(Step(), ElementsAre("worn out"));
    EXPECT_TRUE(task.IsDone());
}

TEST_F(Waiting, OtherThreadsQueueActionsForTheMainThread) {
    LogRecorder log;
    std::thread([] {
        RunOnMainThread([] {
            Probe::Note("one");
            RunOnMainThread([] { Probe::Note("three"); });
            throw Error("broken");
        });
        RunOnMainThread([] { Probe::Note("two"); });
    }).join();
    // The thread has been joined, so the actions are queued for certain, and yet none has run.
    EXPECT_THAT(Probe::Take(), IsEmpty());
    // The failure of the first action doesn't hold up the second. An action queued while the queue
    // is being run waits for the next frame.
    EXPECT_THAT(Step(), ElementsAre("one", "two"));
    EXPECT_THAT(log.Lines(), ElementsAre("an action from another thread failed: broken"));
    EXPECT_THAT(Step(), ElementsAre("three"));
}

// --- The end

TEST(EndOfTheWorld, ReleasesAllWaiters) {
    Probe::Take();
    // Each waiter below keeps a copy of this pointer, so a count of 1 proves that all their frames
    // and callbacks have been destroyed.
    auto held = std::make_shared<int>();
    // Outlives the world on purpose, so that it can be finished when its waiter no longer exists.
    TaskSource<int> source;
    LogRecorder log;
    {
        World world;
        Probe& host = Probe::Make("host");
        // The parameter has no name, but the coroutine's frame still holds its copy until the
        // frame is destroyed.
        const auto hold = [](std::shared_ptr<int>) -> Routine { co_await Seconds(100); };
        const auto holdForever = [](std::shared_ptr<int>, Task<int> result) -> Task<> { co_await result; };
        host.StartRoutine(hold(held));
        holdForever(held, source.GetTask());
        Timer::Start(100, [held] {});
        RunOnMainThread([held] {});
        // So many jobs that, when the world ends, some may be waiting, some running and some
        // finished; each kind has to let go of its copy.
        for (int i = 0; i < 50; ++i)
            holdForever(held, RunOnWorker([held, i] { return i; }));
    }
    // Waiters released by the end of the world don't count as failures.
    EXPECT_THAT(log.Lines(), IsEmpty());
    EXPECT_EQ(held.use_count(), 1);
    source.Finish(1);
    // With no world to run it, the action must be dropped and not kept, or the count would stay at
    // 2.
    RunOnMainThread([held] {});
    EXPECT_EQ(held.use_count(), 1);
    Probe::Take();
}

}  // namespace
}  // namespace engine

ENGINE_MEMBERS(engine::Clock, engine::Component) {}
