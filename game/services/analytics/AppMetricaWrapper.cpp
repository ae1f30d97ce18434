/*
 * Builds nested event trees and player attribute tables and sends them, with exceptions and stored
 * crash reports, through one activated client. OnCreate chooses the component that owns the client
 * and stores it in `wrapperInstance`, which the static methods test before they use its services.
 * An event is collected by chained calls on a ReportEventData and leaves only with Send.
 * Attributes go out either as a full set or one at a time.
 */
#include "game/services/analytics/AppMetricaWrapper.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Workers.h"
#include "engine/system/CrashReports.h"
#include "engine/system/Settings.h"
#include "game/model/IProfile.h"
#include "game/server/IManager.h"
#include "game/services/analytics/ReportingClients.h"

using engine::Format;
using engine::Value;
using Event = AppMetricaWrapper::ReportEventData;

ENGINE_MEMBERS(AppMetricaWrapper, engine::Component) {
    members.Field("apiKey", &AppMetricaWrapper::apiKey);
    members.Field("exceptionsReporting", &AppMetricaWrapper::ExceptionsReporting);
    members.Field("sessionTimeoutSec", &AppMetricaWrapper::SessionTimeoutSec);
    members.Field("logs", &AppMetricaWrapper::Logs);
    members.Field("handleFirstActivationAsUpdate", &AppMetricaWrapper::HandleFirstActivationAsUpdate);
    members.Field("statisticsSending", &AppMetricaWrapper::StatisticsSending);
    members.Service(&AppMetricaWrapper::client);
    members.Service(&AppMetricaWrapper::profile);
    members.Service(&AppMetricaWrapper::http);
}

namespace {

// Full reports and single-attribute reports share these names, so that both update the same
// attribute.
constexpr std::string_view UP_ID = "01. Game Profile ID", UP_SERVER = "02. Server", UP_LEVEL = "03. Level",
                           UP_VIP = "04. Is VIP", UP_CURRENT_VEHICLE = "05. Current Vehicle ID",
                           UP_CURRENT_CREW = "06. Current Crew ID";

std::string NoData() {
    return EnumExtensions::ToFriendlyString(AppMetricaWrapper::ParameterLevel1::NoData);
}

}  // namespace

// --- Start-up and errors

void AppMetricaWrapper::OnCreate() {
    const std::string key = engine::Setting("appmetrica_api_key", apiKey);
    // Without a key, or when another component already owns the client, the whole scene object is
    // destroyed, not just this component.
    if (key.empty() || wrapperInstance) return GetObject().Destroy();
    wrapperInstance = this;
    client->Activate({.apiKey = key,
                      .sessionTimeoutSeconds = SessionTimeoutSec,
                      .logs = Logs,
                      .handleFirstActivationAsUpdate = HandleFirstActivationAsUpdate,
                      .statisticsSending = StatisticsSending});
    // Must follow Activate, since the stored crashes are sent through the same client.
    if (ExceptionsReporting) ReportEarlierCrashes();
}

void AppMetricaWrapper::ReportEarlierCrashes() {
    for (const engine::CrashReport& crash : engine::StoredCrashReports()) {
        client->ReportError("Crash", Format("Time: {0}\nText: {1}", crash.time.ToText(), crash.text));
        // Deleted once handed over, so that the next launch does not report the same crash again.
        crash.Delete();
    }
}

void AppMetricaWrapper::OnStart() {
    if (wrapperInstance == this) client->ResumeSession();
}

void AppMetricaWrapper::OnEnable() {
    // A component that lost out in OnCreate must not listen, or each exception would be reported
    // twice.
    if (wrapperInstance == this && ExceptionsReporting)
        engine::AddLogListener({this, &AppMetricaWrapper::OnLog});
}

void AppMetricaWrapper::OnDisable() {
    engine::RemoveLogListener({this, &AppMetricaWrapper::OnLog});
}

/// Any thread may log.
void AppMetricaWrapper::OnLog(engine::LogLevel, std::string_view text) {
    if (!engine::IsLoggingException()) return;
    // The text is copied because the view may not outlive the logging call. The work uses
    // `wrapperInstance` instead of `this`, as the component may be gone by the time it runs.
    engine::RunOnMainThread([message = std::string(text)] {
        if (wrapperInstance) wrapperInstance->client->ReportError(message, {});
    });
}

// --- Events

Event& Event::Next(std::string_view text) {
    if (!text.empty()) path.emplace_back(text);
    return *this;
}

Event& Event::NextId(int id) {
    // The last item stays in the path and the new one is added below it: "Fuel" followed by
    // NextId(3) gives "Fuel", "Fuel ID 3". With an empty path there is nothing to name the id
    // after, so the call does nothing.
    return path.empty() ? *this : Next(Format("{0} ID {1}", path.back(), id));
}

Event& Event::AddLevelInValue() {
    if (wrapperInstance) values.push_back(Format("Level {0}", wrapperInstance->profile->Level()));
    return *this;
}

Event& Event::AddVehicleIdInValue() {
    if (wrapperInstance)
        values.push_back(Format("Vehicle ID {0}", wrapperInstance->profile->InstalledVehicle()));
    return *this;
}

Event& Event::AddValues(const std::vector<std::string>& texts) {
    values.insert(values.end(), texts.begin(), texts.end());
    return *this;
}

// Builds the tree from the innermost item outwards, walking the path backwards. For A, B, C
// without values, the tree starts as C, becomes {B: C} and then {A: {B: C}}. An empty path sends
// nothing, even if values were added.
void Event::Send() const {
    if (!wrapperInstance || path.empty()) return;
    auto item = path.rbegin();
    Value tree = Value::List();
    for (const std::string& value : values)
        tree.Add(value);
    // Without values the last item becomes the leaf and is stepped over. A path of one item keeps
    // it as the key and takes the no-data text as its leaf, so the result is still a table.
    if (values.empty()) tree = path.size() == 1 ? NoData() : *item++;
    for (; item != path.rend(); ++item)
        tree = Value::Table({{*item, tree}});
    wrapperInstance->client->ReportEvent(eventName, tree);
}

// --- The player's attributes

void AppMetricaWrapper::ReportUserProfile(Value update) {
    // The callers send their own `update` after this returns, so they rely on the copied Value
    // sharing its table with theirs.
    if (!wrapperInstance) return;
    const IProfile& player = *wrapperInstance->profile;
    update.Set(UP_ID, player.ID());
    update.Set(UP_SERVER, engine::NameOf(wrapperInstance->http->Region()));
    update.Set(UP_LEVEL, player.Level());
    update.Set(UP_VIP, player.IsPlayerVIP());
    update.Set(UP_CURRENT_VEHICLE, player.InstalledVehicle());
    update.Set(UP_CURRENT_CREW, player.InstalledCrewID());
}

void AppMetricaWrapper::ReportUserProfile() {
    if (!wrapperInstance) return;
    const Value update = Value::Table();
    ReportUserProfile(update);
    wrapperInstance->client->ReportUserProfile(update);
}

void AppMetricaWrapper::ReportUserProfileDefault() {
    if (!wrapperInstance) return;
    Value update = Value::Table();
    ReportUserProfile(update);
    update.Set(UP_BATTLE_LESSON, NoData());
    update.Set(UP_SKIP_BATTLE_LESSON, false);
    update.Set(UP_TUTORIAL, NoData());
    wrapperInstance->client->ReportUserProfile(update);
}

void AppMetricaWrapper::ReportUserProfileVehicle() {
    if (wrapperInstance) ReportAttribute(UP_CURRENT_VEHICLE, wrapperInstance->profile->InstalledVehicle());
}

void AppMetricaWrapper::ReportUserProfileCrew() {
    if (wrapperInstance) ReportAttribute(UP_CURRENT_CREW, wrapperInstance->profile->InstalledCrewID());
}

void AppMetricaWrapper::ReportAttribute(std::string_view name, Value value) {
    // Tested here as well because the lesson and tutorial reports in the header call this without
    // a test of their own.
    if (wrapperInstance)
        wrapperInstance->client->ReportUserProfile(Value::Table({{std::string(name), value}}));
}
