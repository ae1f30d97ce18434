/*
 * Runs the analytics, attribution and crash reporting components against vendor interfaces that
 * only record, and compares the recorded lines. The fixture binds one Vendors object in a
 * container scope and creates an inactive scene object; Start adds the components, activates the
 * object and steps the world. A test then sends events through the Dispatcher or calls the static
 * reporting functions, and takes the lines with Reported or After, which leave the record empty
 * for the next check.
 */
#include "engine/scene/Timer.h"
#include "engine/system/CrashReports.h"
#include "engine/system/Files.h"
#include "game/app/Events.h"
#include "game/model/tests/shared/ModelTest.h"
#include "game/services/analytics/AnalyticsDispatcher.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/services/analytics/CrashlyticsInit.h"
#include "game/services/attribution/AppsFlyerDispatcher.h"
#include "game/services/attribution/VequorAppsFlyerImpl.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// All four vendors' libraries; each call leaves a line.
struct Vendors : IAnalyticsClient, IAttributionClient, ICrashReporterClient {
    // Writes into the lines of the enclosing Vendors, so calls to different vendors stay in one
    // record, in call order. A copied Vendors would still write to the original's lines here.
    struct Metrica : IAppMetricaClient {
        explicit Metrica(std::vector<std::string>& lines) : lines(lines) {}
        // Appends, so that a second activation shows: "key" would become "keyother".
        void Activate(const AppMetricaConfig& config) override { key += config.apiKey; }
        void ResumeSession() override {}
        void ReportError(std::string_view title, std::string_view details) override {
            lines.push_back(Format("{0}|{1}", title, details));
        }
        void ReportEvent(std::string_view name, const Value& tree) override {
            lines.push_back(Format("{0} {1}", name, WriteJson(tree)));
        }
        void ReportUserProfile(const Value& attributes) override { lines.push_back(WriteJson(attributes)); }
        std::vector<std::string>& lines;
        std::string key;
    };

    void CheckAndFixDependencies(std::function<void(DependencyStatus)> done) override {
        // Calls back before it returns, so no test has to wait for the check.
        done(DependencyStatus::Available);
    }
    void SetCollectionEnabled(bool) override {}
    void LogEvent(std::string_view, const Value& event) override {
        // The event is an array of at least four parts; the name is ignored. The parts "Fortune
        // Wheel ", "Rolled ", "Reward cam" and 5 give "Fortune Wheel /Rolled /Reward cam/5".
        lines.push_back(Format("{0}/{1}/{2}/{3}", event[0], event[1], event[2], event[3]));
    }
    // Kept so that a test can deliver conversion data in the library's place.
    void Initialize(std::string_view, Handle<IConversionListener> given) override { listener = given; }
    void Start() override {}
    void SendEvent(std::string_view name, const Value& values) override {
        lines.push_back(Format("{0} {1}", name, WriteJson(values)));
    }
    void SetUserId(std::string_view id) override { lines.emplace_back(id); }
    void SetCustomKey(std::string_view name, std::string_view value) override {
        lines.push_back(Format("{0}={1}", name, value));
    }
    void Log(std::string_view) override {}
    void LogNonFatal(std::string_view) override {}

    std::vector<std::string> lines;
    Metrica metrica{lines};
    Handle<IConversionListener> listener;
};

// The folder member exists before the constructor body takes its path, and is removed only after
// the destructor body has run.
struct OwnProfileFolder {
    OwnProfileFolder() { UseProfileFolder(folder.Path()); }
    ~OwnProfileFolder() { UseProfileFolder(""); }
    TemporaryFolder folder;
};

// The folder is the first base, so it is in use before ModelTest is constructed and until after
// that is destroyed.
class ReportingTest : private OwnProfileFolder, public ModelTest {
protected:
    ReportingTest() {
        LoadAll();
        scope.Bind<IAnalyticsClient>().Instance(vendors);
        scope.Bind<IAttributionClient>().Instance(vendors);
        scope.Bind<ICrashReporterClient>().Instance(vendors);
        scope.Bind<IAppMetricaClient>().Instance(vendors.metrica);
        // Inactive, so that a test can add all components and set fields such as apiKey before any
        // of them starts.
        object.SetActive(false);
    }
    // Runs before the members are destroyed, so the components go while the vendors and the scope
    // still exist.
    ~ReportingTest() override { object.DestroyNow(); }

    // Adds the components in the order given. Without arguments it only activates and steps, for a
    // caller that has added its own.
    template <class... Components>
    void Start() {
        (scope.Add<Components>(object), ...);
        object.SetActive(true);
        world.Step(0.1);
        world.Step(0.1);
    }
    void StartMetrica() {
        scope.Add<AppMetricaWrapper>(object).apiKey = "key";
        Start();
    }
    std::vector<std::string> Reported() { return std::exchange(vendors.lines, {}); }
    // Doesn't clear the record first, so lines left since the last Reported are returned too.
    // IsEmpty therefore also covers the calls in between.
    std::vector<std::string> After(EventId id, auto... event) {
        Dispatcher::Send(id, event...);
        return Reported();
    }
    std::string WithLevel(std::string_view pattern) const { return Format(pattern, profile->Level()); }

    Vendors vendors;
    Container scope{&container};
    SceneObject& object = SceneObject::Create("Reporting");
};

}  // namespace

TEST_F(ReportingTest, BusEventsBecomeAnalyticsEvents) {
    Start<AnalyticsWrapper, AnalyticsDispatcher>();
    EXPECT_THAT(After(EventId::BattleLessonAccomplished, ItemEvent{5}),
                ElementsAre(WithLevel("Battle Lessons /Completed /Battle Lesson Pick Up Bonus/{0}")));
    EXPECT_THAT(After(EventId::BattleEnd, ItemEvent{1}),
                ElementsAre(WithLevel("Leave Battle /Left Battle Unknown Cause /Player Level {0}/0")));
    EXPECT_THAT(After(EventId::ProfileServerChoosed),
                ElementsAre(WithLevel("Choose Server /Region Europe/Player Level {0}/0")));
    EXPECT_THAT(After(EventId::FortuneWheelRolled, ItemEvent{2}),
                ElementsAre(WithLevel("Fortune Wheel /Rolled /Reward cam/{0}")));
    // One purchase gives two lines, one by the installed vehicle and one by the player's level.
    EXPECT_THAT(After(EventId::StickerBought, ItemEvent{4}),
                ElementsAre(Format("Sticker Buying /Bought Sticker ID 4/Vehicle ID {0}/0",
                                   profile->InstalledVehicle()),
                            WithLevel("Sticker Buying /Bought Sticker ID 4/Player Level {0}/0")));
    EXPECT_THAT(After(EventId::ConsumableUsed, ConsumableUsedEvent{9, 1}), IsEmpty()) << "another player's";
    // A payload of another type than the event's own must lead to no line at all.
    EXPECT_THAT(After(EventId::DailyBonusTaken, TextEvent{"wrong payload"}), IsEmpty());
}

TEST_F(ReportingTest, AChainKeepsItsFirstIdAndEndsOnce) {
    Start<AnalyticsWrapper, AnalyticsDispatcher>();
    constexpr auto key = AnalyticsEnums::Category::VIPAccountBoughtAfterVIPConsumableClicked;
    AnalyticsDispatcher::StartEventChain(key, {3});
    // The chain is already open, so this start changes nothing: the purchase below reports 3, not
    // 8.
    AnalyticsDispatcher::StartEventChain(key, {8});
    EXPECT_THAT(After(EventId::VipAccountPurchased),
                ElementsAre(HasSubstr("Bought"), HasSubstr("Consumable ID 3/")));
    // The first purchase closed the chain, so only the purchase's own line is left.
    EXPECT_EQ(After(EventId::VipAccountPurchased).size(), 1u);
    AnalyticsDispatcher::StartEventChain(key, {8});
    AnalyticsDispatcher::BreakEventChain(key);
    // The count covers everything since the last check, so it also shows that starting and
    // breaking a chain report nothing.
    EXPECT_EQ(After(EventId::VipAccountPurchased).size(), 1u);
}

TEST_F(ReportingTest, PathsBecomeTrees) {
    using enum AppMetricaWrapper::ParameterLevel1;
    const auto report = [] { return AppMetricaWrapper::ReportEvent(AppMetricaWrapper::Events::OtherEvent); };
    report().Next(Quest).Send();  // before the start
    StartMetrica();
    // Without a path there is no line: four reports follow the start, but three are expected.
    report().Send();
    report().Next(Quest).Next("").Send();
    report().Next(RateThisGame).Next(true).Send();
    // Each step nests one object deeper, NextId(12) after "Vehicle" becomes the key "Vehicle ID
    // 12", and the level ends up in an array as the innermost value.
    report().Next(InGame).Next("Vehicle").NextId(12).AddLevelInValue().Send();
    EXPECT_THAT(Reported(),
                ElementsAre(R"(Other Event {"Quest":"No Data"})", R"(Other Event {"Rate This Game":"True"})",
                            R"(Other Event {"In Game":{"Vehicle":{"Vehicle ID 12":[")" +
                                WithLevel("Level {0}") + "\"]}}}"));

    SceneObject& second = SceneObject::Create("Second");
    second.SetActive(false);
    scope.Add<AppMetricaWrapper>(second).apiKey = "other";
    // The second wrapper takes its whole object away. The handle turns empty then, while the
    // reference must not be used after the step.
    const Handle<SceneObject> removed = second;
    second.SetActive(true);
    world.Step(0.1);
    EXPECT_FALSE(removed);
    // Still the first key alone, so the second wrapper never activated the library.
    EXPECT_EQ(vendors.metrica.key, "key");
    AppMetricaWrapper::ReportUserProfile();
    EXPECT_THAT(Reported(), ElementsAre(HasSubstr(R"("02. Server":"Europe")")));
}

TEST_F(ReportingTest, CrashesOfEarlierRunsAndExceptionsAreReportedOnce) {
    // The death test runs its statement in a child process, so the abort leaves a stored report
    // without ending this test. StartMetrica then acts as the next run, which finds it. Signal 6
    // is SIGABRT.
    EXPECT_DEATH((WriteReportOnCrash(), std::abort()), "");
    StartMetrica();
    EXPECT_THAT(Reported(),
                ElementsAre(testing::AllOf(HasSubstr("Crash|Time: "), HasSubstr("Text: signal 6"))));
    // Reports that were passed on are gone from the store, or each later run would send them
    // again.
    EXPECT_THAT(StoredCrashReports(), IsEmpty());

    LogError("an ordinary error");
    // Thrown inside a world step, not in the test's own call. The single line expected shows that
    // the logged error isn't reported, and that the second step doesn't repeat the exception.
    Timer::Start(0, [] { throw Error("out of shells"); });
    world.Step(0.1);
    world.Step(0.1);
    EXPECT_THAT(Reported(), ElementsAre(HasSubstr("out of shells")));
}

TEST_F(ReportingTest, AttributionReportsMilestonesOnly) {
    Start<VequorAppsFlyerImpl, AppsFlyerDispatcher>();
    // Vehicle 2 gives a general event and one with the ID in its name; vehicle 7 gives just one
    // event.
    EXPECT_THAT(After(EventId::VehicleBought, ItemEvent{2}),
                ElementsAre(R"(vehicle_bought {"vehicle_id":"2"})", "bought_vehicle_id_2 {}"));
    EXPECT_EQ(After(EventId::VehicleBought, ItemEvent{7}).size(), 1u);
    EXPECT_THAT(After(EventId::BattleEnd, ItemEvent{3}),
                ElementsAre(R"(battle_end {"cause":"LeftBattlePaused"})"));
    // Of these three levels only 10 is a milestone; 1 and 11 leave no line.
    for (const int level : {1, 10, 11})
        AppsFlyerDispatcher::TrackRichEventWithID(AFInAppEventType::LEVEL_UP, level);
    EXPECT_THAT(Reported(), ElementsAre("level_up_10 {}"));
}

TEST_F(ReportingTest, ConversionDataReachesTheServerOncePerInstall) {
    Start<VequorAppsFlyerTrackerCallbacks, VequorAppsFlyerImpl>();
    // Drops what starting up has requested, so that the counts below begin at zero.
    server.requests.clear();
    After(EventId::AfterHangarInit);
    EXPECT_THAT(server.requests, IsEmpty()) << "there is none yet";

    vendors.listener->onConversionDataSuccess(R"({"campaign": 1})");
    After(EventId::AfterHangarInit);
    // A second event while the first request is unanswered must not send the data again.
    After(EventId::ProfileInfoLoadedFromServer);
    ASSERT_EQ(server.requests.size(), 1u);
    EXPECT_EQ((*server.requests[0])["conversionData"], R"({"campaign": 1})");
    // An answer with false doesn't settle the matter: the next event sends again, and the plain
    // Answer below completes it.
    server.Answer("{}", false);
    After(EventId::AfterHangarInit);
    server.Answer();

    // Acts as the next run. It gets data of its own but sends nothing, so the mark of delivery has
    // to be kept outside the component.
    auto& nextRun = scope.Add<VequorAppsFlyerTrackerCallbacks>(object);
    world.Step(0.1);
    nextRun.onConversionDataSuccess("{}");
    After(EventId::AfterHangarInit);
    EXPECT_THAT(server.requests, IsEmpty());
}

TEST_F(ReportingTest, TheCrashReporterLearnsWhoPlaysOnceItIsReady) {
    scope.Add<CrashlyticsInit>(object);
    object.SetActive(true);
    // Nothing has stepped yet, so the component isn't ready and the event passes without a line.
    // The same event after one step sets the user ID first, then the three keys.
    EXPECT_THAT(After(EventId::AfterHangarInit), IsEmpty());
    world.Step(0.1);
    EXPECT_THAT(After(EventId::AfterHangarInit),
                ElementsAre(std::to_string(profile->ID()), "Nickname=" + profile->PlayerName(),
                            "Region=Europe", HasSubstr("Version=")));
}
