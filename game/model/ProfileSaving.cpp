// Profile: how it is saved on the server.
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "game/battle/IBattleStatistics.h"
#include "game/model/GameData.h"
#include "game/model/Profile.h"
#include "game/server/IManager.h"
#include "game/services/IAppMetricaWrapper.h"
#include "game/weapons/IConsumableInventoryPanelModel.h"

using namespace engine;

namespace VQ {
namespace {

// Starts from an explicit list, so that no numbers are saved as an empty list.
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

// Takes a snapshot of the profile for SaveToServer. The battle statistics go in as a string that
// itself holds JSON, so a reader has to parse them a second time. The avatar and control options
// are stored by name, the game mode by number: renaming the former or renumbering the latter
// changes what saved data means. battleStatistics and panelModel must be set before the first
// save.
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

// Keeps one request in flight at a time. A call during a running save only sets a flag and queues
// its callback; SaveFinished then sends one more request with the state of that moment. If B and C
// ask while A is being saved, there are two requests in all, and B and C are both told the result
// of the second.
void Profile::SaveToServer(SaveCallback finishCallback) {
    if (isSaveToServerActive) {
        isSaveToServerRequired = true;
        if (finishCallback) awaitedSaveCallbacks.push_back(std::move(finishCallback));
        return;
    }
    const std::string data = WriteJson(PrepareForSave());
    // Fixed before sending and handed on to SaveSucceeded, so the time remembered is the very one
    // the server received, not that of the answer.
    const std::int64_t time = Value(GameData::CurrentTimeStamp()).ToLong();

    const auto request = http->CreateRequest("/player/save");
    request->Form().Add("data", data);
    request->Form().Add("timestamp", std::to_string(time));
    request->Form().Add("lastTimestamp", std::to_string(lastProfileSaveTimestamp));
    // The profile may be gone by the time the answer comes, so both handlers test this handle
    // before they use it.
    const Handle<Profile> self = this;
    // Set before the request starts: if the answer came within that call, setting it afterwards
    // would undo the reset in SaveFinished and leave later saves waiting.
    isSaveToServerActive = true;
    http->StartAsyncRequest(
        request,
        [=](Http::IResponse& answer) {
            if (self) self->SaveSucceeded(answer, data, time, finishCallback);
        },
        [=](Http::IResponse& answer) {
            if (self) self->SaveFailed(answer, data, finishCallback);
        });
}

// An answer without a profile means that the save stands, and its time becomes the next request's
// lastTimestamp. An answer with one replaces the local state through LoadProfile, and the save
// counts as successful only if that loading works.
void Profile::SaveSucceeded(Http::IResponse& answer, const std::string& data, std::int64_t time,
                            const SaveCallback& finished) {
    if (!answer.Data().Has("profile")) {
        lastProfileSaveTimestamp = time;
        SaveFinished(answer, true, finished);
        return;
    }
    LogInfo("Profile data load required");
    bool isLoaded = false;
    // An exception must not leave this method before SaveFinished runs, or isSaveToServerActive
    // would stay set and later saves would only queue up. It counts as a failed load.
    try {
        isLoaded = LoadProfile(answer.Data()["profile"]);
    } catch (...) {
        LogCurrentException("loading the profile");
    }
    if (isLoaded) {
        analytics->ReportUserProfile();
        LogInfo("Profile data load success");
    } else {
        LogError("Can't load the profile that the server returned");
        http->ReportStats("profile", "savingFailed", {{"clientData", data}, {"response", answer.Text()}});
    }
    SaveFinished(answer, isLoaded, finished);
}
// Leaves lastProfileSaveTimestamp as it was, so the next save still names the last accepted one.
// Nothing is sent again unless somebody asked for a save in the meantime.
void Profile::SaveFailed(Http::IResponse& answer, const std::string& data, const SaveCallback& finished) {
    LogWarning("Save profile data fail: {0}", answer.ErrorText());
    http->ReportStats("profile", "savingFailed",
                      {{"clientData", data}, {"response", answer.Text()}, {"error", answer.ErrorText()}});
    SaveFinished(answer, false, finished);
}

// Ends each save, whatever its outcome, and decides whether another follows.
void Profile::SaveFinished(Http::IResponse& answer, bool success, const SaveCallback& finished) {
    const auto tell = [&](const SaveCallback& callback) {
        // A callback that throws must not keep the others from being told or the flags below from
        // being reset.
        try {
            if (callback) callback(&answer, success);
        } catch (...) {
            LogCurrentException("who waited for a save of the profile");
        }
    };
    // Runs while the save still counts as active, so a save requested inside this callback is
    // queued and goes out just below.
    tell(finished);

    // From here on who asks for a save gets one of his own.
    isSaveToServerActive = false;
    // The flag is cleared before the new save starts, so that it can record requests made during
    // that one. The queued callbacks stay in their list until a save ends with no further one
    // required.
    if (std::exchange(isSaveToServerRequired, false)) {
        SaveToServer();
        return;
    }
    // The list is emptied before the calls, since a callback may ask for a save and so lead to new
    // entries while this loop runs.
    for (const SaveCallback& callback : std::exchange(awaitedSaveCallbacks, {}))
        tell(callback);
}

}  // namespace VQ
