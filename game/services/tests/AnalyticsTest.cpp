/*
 * Pins down the exact text of analytics parameters and the moment from which the wrapper reports.
 * Blanks at the end of names are part of the expected values, so they must survive a change of the
 * formatting. The wrapper is driven through a fake client whose readiness the test grants by hand.
 */
#include <gmock/gmock.h>

#include "engine/base/Json.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "game/services/analytics/AnalyticsClient.h"
#include "game/services/analytics/AnalyticsWrapper.h"

using namespace AnalyticsEnums;
using Parameters = AnalyticsEventParameters;

TEST(AnalyticsParameters, KeepTheirBlanksExactly) {
    EXPECT_EQ(Parameters().SetCategory(Category::Tutorials).GetCategory(), "Tutorials ");
    EXPECT_EQ(Parameters().SetCategory(Category::None, Subject::CamouflageID, 17).GetCategory(),
              "None Camouflage ID 17");
    EXPECT_EQ(Parameters().SetCategory(Subject::QualityLevel).GetCategory(), "Quality Level");
    // Subject::None has an empty name, but the blank before the number stays.
    EXPECT_EQ(Parameters().SetCategory(Subject::None, 0).GetCategory(), " 0");
    EXPECT_EQ(Parameters().SetCategory(Subject::From0To1, Action::NotEnoughMoney).GetCategory(),
              "From 0 To 1 NotEnoughMoney");
    // A blank goes before a capital that follows a small letter or precedes one, so OS stays
    // together in "Ki OS Invitation".
    EXPECT_EQ(
        Parameters().SetAction(Action::GotViaVKiOSInvitation).SetValue(3).ToString(),
        R"(eventCategory=""; eventAction="Got Via V Ki OS Invitation "; eventLabel=""; eventValue="3")");
    EXPECT_EQ(AnalyticsBuyingParameters().SetType(Category::ModuleDeliveryBuying, {}).GetType_(),
              "Module Delivery ");

    AnalyticsCurrencyParameters earned;
    // Zero counts as set: the parameters are not empty until zeros are left out, and a second
    // SetExperience throws.
    earned.SetExperience(0);
    EXPECT_TRUE(earned.IsNotEmpty() && earned.ResultWithoutZero().IsEmpty());
    EXPECT_THROW(earned.SetExperience(1), engine::Error);
}

TEST(AnalyticsWrapper, ReportsOnlyOnceTheClientIsReady) {
    struct Client : IAnalyticsClient {
        void CheckAndFixDependencies(std::function<void(DependencyStatus)> callback) override {
            done = callback;
        }
        void SetCollectionEnabled(bool) override {}
        void LogEvent(std::string_view name, const engine::Value& parameters) override {
            events.push_back(std::string(name) + engine::WriteJson(parameters));
        }
        std::function<void(DependencyStatus)> done;
        std::vector<std::string> events;
    } client;
    engine::Container container;
    engine::World world;
    container.Bind<IAnalyticsClient>().Instance(client);
    container.Bind<AnalyticsWrapper>().AtStart();
    container.Start();
    // Lets the wrapper ask for readiness; until then done is empty and calling it would throw.
    world.Step(0.1);
    // Comes before the client is ready and is dropped, not queued: Eula is absent from the events
    // below.
    AnalyticsWrapper::LogScreen(Screens::Eula);
    client.done(DependencyStatus::Available);
    world.Step(0.1);

    AnalyticsWrapper::LogScreen(Screens::EnterName);
    AnalyticsWrapper::LogEvent(Parameters().SetLabel(Subject::VehicleID, 12).SetValue(7));
    EXPECT_THAT(
        client.events,
        testing::ElementsAre(
            "Enter Name{}",
            R"(LogEvent{"eventCategory":"","eventAction":"","eventLabel":"Vehicle ID 12","eventValue":7})"));
}
