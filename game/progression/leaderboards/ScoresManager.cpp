/*
 * Sends the player's name and experience to the server and hands the leaderboards in the reply to
 * ScoresController. A request goes out once the hangar is initialised, after settings are
 * submitted with a changed language, or on a direct call of SaveScoresToServer. Success and
 * failure both end in OnResponse, which sorts them with FaultOf and then either reports the
 * failure or starts the routine that builds the window.
 */
#include "game/progression/leaderboards/ScoresManager.h"

#include "engine/base/Log.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/progression/leaderboards/ScoresController.h"
#include "game/server/IManager.h"
#include "game/util/JsonPrefs.h"

ENGINE_MEMBERS(ScoresManager, engine::Component) {
    members.Service(&ScoresManager::profile);
    members.Service(&ScoresManager::http);
}

namespace {

/// Empty for a response that holds the leaderboards.
std::string FaultOf(Http::IResponse& response) {
    // The order counts: the data is looked into only once errors are ruled out, and 'stats' is
    // read only once it is known to be there.
    if (response.HaveErrors())
        return engine::Format("Can't send score to our server. Error: {0}", response.ErrorText());
    if (!response.Data().Has("stats")) return "Not found 'stats' key in Statistics result";
    if (!response.Data()["stats"].IsTable()) return "Can't convert 'stats' object to Dictionary";
    return "";
}

}  // namespace

void ScoresManager::OnCreate() {
    subscriptions.Add(EventId::AfterHangarInit, {this, &ScoresManager::AfterHangarInit},
                      Dispatcher::HIGHEST_PRIORITY);
    subscriptions.Add(EventId::SettingsSubmited, {this, &ScoresManager::OnSettingsSubmitted});
}

/// The server names the countries in the player's language, which it knows once the profile is saved.
void ScoresManager::OnSettingsSubmitted(EventId, EventInfo*) {
    // SaveScoresToServer records the language with each request, so submitting settings in the
    // same language sends nothing.
    if (language == profile->LanguageIndex()) return;
    // The score is sent from the callback, since the save has to come first. The handle covers the
    // component being destroyed in the meantime.
    profile->SaveToServer([self = engine::Handle(this)](Http::IResponse*, bool) {
        if (self) self->SaveScoresToServer();
    });
}

void ScoresManager::SaveScoresToServer() {
    language = profile->LanguageIndex();
    auto request = http->CreateRequest("/statistics/setScore");
    request->Form().Add("nickName", profile->PlayerName());
    request->Form().Add("score", std::to_string(profile->Experience()));
    const engine::Delegate<void(Http::IResponse&)> finish(this, &ScoresManager::OnResponse);
    http->StartAsyncRequest(request, finish, finish);
}

void ScoresManager::OnResponse(Http::IResponse& response) {
    if (const std::string fault = FaultOf(response); !fault.empty()) {
        if (ScoresController::Instance) ScoresController::Instance->ScoresFailed();
        return engine::LogWarning("{0}", fault);
    }
    // The present value is the default, so a response without 'endTime' leaves it as it was.
    GameData::weeklyTournamentEndTime =
        response.Prefs().ValueLong("endTime", GameData::weeklyTournamentEndTime);
    // An earlier build may still be running, and two of them must not fill the window together.
    building.Stop();
    if (ScoresController::Instance)
        building = StartRoutine(ScoresController::Instance->ScoresReceived(response.Data()["stats"]));
}
