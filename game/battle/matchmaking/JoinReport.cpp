/*
 * Turns one battle entry into analytics records: several events and a screen view for one service
 * and, in the fuller report, one chained event for a second. Both functions read the profile and
 * the current game mode at the moment of the call, so the report shows the state in which the
 * player enters.
 */
#include "game/battle/matchmaking/JoinReport.h"

#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/render/RenderQuality.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/analytics/AppMetricaWrapper.h"

using namespace AnalyticsEnums;

void LogJoinBattle(const IProfile& profile, int mapId) {
    AnalyticsEventParameters event;
    // Category and action are set once; the calls below change only label and value on this same
    // object before each send.
    event.SetCategory(Category::JoinBattle)
        .SetAction(Subject::MapName, engine::NameOf(static_cast<MapId>(mapId)));
    AnalyticsWrapper::LogEvent(
        event.SetLabel(Subject::VehicleID, profile.InstalledVehicle()).SetValue(profile.Level()));
    AnalyticsWrapper::LogEvent(
        event.SetLabel(Subject::PlayerLevel, profile.Level()).SetValue(engine::RoundToInt(profile.Fuel())));
    AnalyticsWrapper::LogEvent(event.SetLabel(Subject::GameMode, GameData::Mode()).SetValue(profile.Level()));
    AnalyticsWrapper::LogEvent(event.SetLabel(Subject::QualityLevel).SetValue(RenderQualityLevel()));
    AnalyticsWrapper::LogScreen(Screens::Battle);
}

void ReportJoinBattle(const IProfile& profile, int mapId) {
    LogJoinBattle(profile, mapId);
    AppMetricaWrapper::ReportEvent(AppMetricaWrapper::Events::BattleEvent)
        .Next(GameData::Mode())
        .Next(AppMetricaWrapper::ParameterLevel2::JoinBattle)
        .Next(engine::NameOf(static_cast<MapId>(mapId)))
        .Send();
}
