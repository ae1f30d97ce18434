// Profile: saving to the server.
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/system/Secrets.h"
#include "game/model/GameData.h"
#include "game/model/profile/Profile.h"
#include "game/ports/IAppMetricaWrapper.h"
#include "game/ports/IBattleStatistics.h"
#include "game/ports/IConsumableInventoryPanelModel.h"
#include "game/server/IManager.h"

using namespace engine;

namespace VQ {
namespace {

Value ToList(const std::vector<int>& numbers) {
    Value list = Value::List();
    for (const int number : numbers)
        list.Add(number);
    return list;
}
template <class T>
Value ToTable(const OrderedMap<std::string, T>& map) {
    Value table = Value::Table();
    for (const auto& [key, value] : map)
        table.Set(key, value);
    return table;
}

}  // namespace

// Writes all of these fields anew for each save, without comparing them to the last one. The
// battle statistics go in as JSON text and the two options by name, so avatarOption 2 is sent as
// "ShowNothing", and renaming an enumerator changes what is sent.
Value Profile::PrepareForSave() {
    return Value::Table({
        {"Gold", gold},
        {"Silver", silver},
        {"Fuel", fuel},
        {"MaxFuel", maxFuel},
        {"DoubleExpTanks", ToList(doubleExpVehicles)},
        {"CompletedTutorials", ToTable(accomplishedTutorials)},
        {"InitialAcceleration",
         Value::Table(
             {{"x", initialAcceleration.x}, {"y", initialAcceleration.y}, {"z", initialAcceleration.z}})},
        {"OverallBattleStatisticsJson", WriteJson(ToTable(battleStatistics->OverallBattleStats()))},
        {"LaunchesCount", launchesCount},
        {"TutorialIndex", TutorialIndex()},
        {"Achievements", savedAchievements},
        {"ConsumableInventoryPanelItems", ToList(panelModel->ItemsIds())},
        {"SuperWeaponsInventoryPanelItems", ToList(superWeaponsInventoryPanelItems)},
        {"Invert", isInvert},
        {"SliderControl", isSliderControl},
        {"FireOnDoubleTap", fireOnDoubleTap},
        {"HideMyFlag", isHideMyFlag},
        {"PushForDailyBonus", isPushForDailyBonus},
        {"PushForUpgrade", isPushForUpgrade},
        {"PushForFuel", isPushForFuel},
        {"VoiceDisabled", isVoiceDisabled},
        {"AvatarOption", NameOf(avatarOption)},
        {"ControlOption", NameOf(controlOption)},
        {"AutoAimingType", autoAimingType},
        {"LanguageIndex", languageIndex},
        {"GameMode", static_cast<int>(GameData::Mode())},
        {"LastMapId", lastMapId},
        {"LastSessionVipStatus", isPlayerVIP},
    });
}

/// A save in flight.
struct Profile::Save {
    // The text as it was posted, for the reports when the save or the loading of a returned
    // profile fails.
    std::string data;
    std::int64_t time, basis;  // of this save, and of the stored profile it is based on
    SaveCallback finished;
};

void Profile::SaveToServer(SaveCallback finishCallback) {
    if (isSaveToServerActive) {
        // However many requests come in meanwhile, one more save follows, and their callbacks wait
        // for that one.
        isSaveToServerRequired = true;
        if (finishCallback) awaitedSaveCallbacks.push_back(std::move(finishCallback));
        return;
    }
    // The text and the basis are fixed here; a change made while the request runs is not part of
    // this save.
    const Save save{WriteJson(PrepareForSave()), Value(GameData::CurrentTimeStamp()).ToLong(),
                    lastProfileSaveTimestamp, std::move(finishCallback)};
    const auto request = http->CreateRequest("/player/save");
    request->Form().Add("data", save.data);
    request->Form().Add("timestamp", std::to_string(save.time));
    request->Form().Add("lastTimestamp", std::to_string(save.basis));
    // The response may come when this profile is gone, so both callbacks test the handle first.
    const Handle<Profile> self = this;
    // Set before the request starts, so that SaveFinished has the last word on the flag even if a
    // callback runs at once.
    isSaveToServerActive = true;
    http->StartAsyncRequest(
        request,
        [self, save](Http::IResponse& response) {
            if (self) self->SaveSucceeded(save, response);
        },
        [self, save](Http::IResponse& response) {
            if (self) self->SaveFailed(save, response);
        });
}

void Profile::SaveSucceeded(const Save& save, Http::IResponse& response) {
    // Stays true when there is no profile to load, so the callbacks are then told of success.
    bool isLoaded = true;
    // After a login, the response may still belong to the previous player.
    const bool isAboutThisOne = lastProfileSaveTimestamp == save.basis;
    // A save at time 160 based on 100 moves the timestamp to 160. If the timestamp has become 200
    // meanwhile, nothing is loaded and 200 stays.
    if (isAboutThisOne && response.Data().Has("profile"))
        isLoaded = LoadReturned(save, response);
    else if (isAboutThisOne)
        lastProfileSaveTimestamp = save.time;
    SaveFinished(response, isLoaded, save.finished);
}
bool Profile::LoadReturned(const Save& save, Http::IResponse& response) {
    LogInfo("Profile data load required");
    bool isLoaded = false;
    // An exception counts as a failed load and must end here, since SaveFinished still has to run
    // before another save can start.
    try {
        isLoaded = LoadProfile(response.Data()["profile"]);
    } catch (...) {
        LogCurrentException("loading the profile");
    }
    if (isLoaded) {
        analytics->ReportUserProfile();
        LogInfo("Profile data load success");
    } else {
        LogError("Can't load profile! result: {0}", MaskSecrets(response.Text()));
        http->ReportStats("profile", "savingFailed",
                          {{"clientData", save.data}, {"response", response.Text()}});
    }
    return isLoaded;
}
void Profile::SaveFailed(const Save& save, Http::IResponse& response) {
    // The timestamp keeps its value on a failure, so the save's basis is not moved to something
    // the server has not confirmed.
    LogWarning("Save profile data fail: {0}", response.ErrorText());
    http->ReportStats(
        "profile", "savingFailed",
        {{"clientData", save.data}, {"response", response.Text()}, {"error", response.ErrorText()}});
    SaveFinished(response, false, save.finished);
}

void Profile::SaveFinished(Http::IResponse& response, bool success, const SaveCallback& finished) {
    // A throwing callback is logged and dropped; if the exception got out, the active flag would
    // stay set and later saves would just queue.
    const auto notify = [&](const SaveCallback& callback) {
        try {
            if (callback) callback(&response, success);
        } catch (...) {
            LogCurrentException("who waited for a save of the profile");
        }
    };
    // Called while the flag is still set, so a save requested in this callback is queued and
    // started below.
    notify(finished);

    // From here on, a save request starts a new save.
    isSaveToServerActive = false;
    if (std::exchange(isSaveToServerRequired, false)) {
        SaveToServer();
        return;
    }
    // The list is emptied before the loop, as a callback may request saves and so add to it while
    // the others are being called.
    for (const SaveCallback& callback : std::exchange(awaitedSaveCallbacks, {}))
        notify(callback);
}

}  // namespace VQ
