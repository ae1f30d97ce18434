/*
 * Packs the game's event, timing and screen reports into parameter tables and hands them to the
 * analytics client. The static methods all end in Send, which goes through the shared handle
 * `ready`. OnStart sets that handle only after the client's dependency check has succeeded, so a
 * failed check leaves reporting off.
 */
#include "game/services/analytics/AnalyticsWrapper.h"

#include "engine/base/Log.h"
#include "engine/scene/Workers.h"
#include "engine/system/Settings.h"
#include "game/model/GameData.h"
#include "game/services/analytics/AnalyticsClient.h"
#include "game/util/EnumExtensions.h"

using engine::Value;

ENGINE_MEMBERS(AnalyticsWrapper, engine::Component) {
    members.Service(&AnalyticsWrapper::client);
}

void AnalyticsWrapper::OnStart() {
    client->CheckAndFixDependencies([self = engine::Handle(this)](DependencyStatus status) {
        // The component may be destroyed before the check answers, so the handle is tested again
        // once the work runs on the main thread.
        engine::RunOnMainThread([self, status] {
            if (!self) return;
            if (status != DependencyStatus::Available)
                return engine::LogError("Could not resolve the dependencies of the analytics client: {0}",
                                        status);
            engine::LogInfo("Enabling data collection.");
            self->client->SetCollectionEnabled(true);
            // Comes after collection is enabled, because Send starts forwarding as soon as this
            // handle is set.
            ready = self;
        });
    });
}

bool AnalyticsWrapper::StopLog() {
    return engine::Setting("development", 0) != 0 || GameData::IsGame(Game::XiaomiBuild);
}

void AnalyticsWrapper::Send(std::string_view name, const Value& parameters) {
    if (ready && !StopLog()) ready->client->LogEvent(name, parameters);
}

void AnalyticsWrapper::LogEvent(const AnalyticsEventParameters& event) {
    Value parameters = Value::Table();
    for (const AEParameter& parameter : event.Parameters())
        parameters.Set(parameter.name, parameter.param);
    parameters.Set(AnalyticsEventParameters::valueName, event.Value());
    Send("LogEvent", parameters);
}

void AnalyticsWrapper::LogTiming(const AnalyticsTimingParameters& timing) {
    Send("LogTiming", Value::Table({{"timingCategory", timing.GetTimingCategory()},
                                    {"timingInterval", timing.GetTimingInterval()},
                                    {"timingName", timing.GetTimingName()},
                                    {"timingLabel", timing.GetTimingLabel()}}));
}

void AnalyticsWrapper::LogScreen(AnalyticsEnums::Screens screen) {
    LogScreen(EnumExtensions::ToFriendlyString(screen));
}

void AnalyticsWrapper::LogScreen(std::string_view current, std::string_view) {
    // The screen's name is itself the event name, whereas events and timings use a fixed name and
    // differ only in their parameters.
    Send(current, Value::Table());
}
