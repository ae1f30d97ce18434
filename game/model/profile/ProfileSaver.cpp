/*
 * Saves the player's own choices and carries unsaved ones over onto a document that comes from the
 * server. PlayersChoices turns the live profile into a table, which SaveToServer keeps as `sent`
 * during the request and an accepted save turns into `saved`. What differs between `saved` and the
 * current choices counts as changed. Merge only computes a document, so the profile has to be
 * loaded from it before Merged sets the new baseline.
 */
#include "game/model/profile/ProfileSaver.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/MergePatch.h"
#include "game/model/GameData.h"
#include "game/model/profile/Profile.h"
#include "game/ports/IAppMetricaWrapper.h"
#include "game/ports/IBattleStatistics.h"
#include "game/ports/IConsumableInventoryPanelModel.h"
#include "game/server/IManager.h"
#include "game/util/JsonPrefs.h"

using namespace engine;

namespace VQ {
namespace {

constexpr float kDelaySeconds = 10;
constexpr const char *kStatistics = "OverallBattleStatisticsJson", *kAwardsSeen = "WeeklyAwardsSeen";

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

// The statistics are JSON text within the document and need parsing of their own; an empty text
// counts as 0 battles.
int BattlesIn(const Value& data) {
    const std::string_view statistics = data[kStatistics].ToText();
    return statistics.empty() ? 0 : JsonPrefs(statistics).ValueInt("BattlesCount");
}

}  // namespace

/// What the server stores as it comes from the client.
Value ProfileSaver::PlayersChoices() const {
    Value data = Value::Table({
        {"CompletedTutorials", ToTable(profile.accomplishedTutorials)},
        {"InitialAcceleration", Value::Table({{"x", profile.initialAcceleration.x},
                                              {"y", profile.initialAcceleration.y},
                                              {"z", profile.initialAcceleration.z}})},
        {kStatistics, WriteJson(ToTable(profile.battleStatistics->OverallBattleStats()))},
        {"LaunchesCount", profile.launchesCount},
        {"TutorialIndex", profile.TutorialIndex()},
        {"Achievements", profile.savedAchievements.Copy()},
        {kAwardsSeen, profile.weeklyAwardsSeen},
        {"ConsumableInventoryPanelItems", ToList(profile.panelModel->ItemsIds())},
        {"SuperWeaponsInventoryPanelItems", ToList(profile.superWeaponsInventoryPanelItems)},
        {"LanguageIndex", profile.languageIndex},
        {"GameMode", static_cast<int>(GameData::Mode())},
        {"LastMapId", profile.lastMapId},
        {"LastSessionVipStatus", profile.isPlayerVIP},
    });
    const Value settings = engine::WriteField(profile.settings);
    for (const auto& [key, value] : settings.Members())
        data.Set(key, value);
    return data;
}

/// The player's choices, and what the server has its own figures of.
Value ProfileSaver::PrepareForSave(const Value& choices) const {
    // The figures stay out of `sent` and `saved`, so a change of gold does not count as an unsaved
    // choice.
    const Value figures = Value::Table({{"Gold", profile.gold},
                                        {"Silver", profile.silver},
                                        {"Fuel", profile.fuel},
                                        {"MaxFuel", profile.maxFuel},
                                        {"DoubleExpTanks", ToList(profile.doubleExpVehicles)}});
    return ApplyMergePatch(figures, choices);
}

Value ProfileSaver::Merge(const Value& stored) const {
    // Without a baseline, or with another player's document, no change can be told from old data,
    // so the document stands as it is.
    if (saved.IsNone() || stored["playerId"].ToInt() != profile.id) return stored;
    const Value choices = PlayersChoices();
    // The patch holds what differs from the last save. With LanguageIndex saved as 1, now 2 and
    // stored as 5, the result is 2; were it still 1 here, the stored 5 would hold.
    Value changes = MakeMergePatch(saved, choices);
    // Each device counts the player's battles and seen awards for itself. What the one says that knows of more holds.
    const Value& others = stored["data"];
    // A tie goes to the server: 15 battles here against 15 there drop the statistics from the
    // patch, 16 against 15 leave them in.
    if (BattlesIn(choices) <= BattlesIn(others)) changes.Remove(kStatistics);
    if (choices[kAwardsSeen].ToInt() <= others[kAwardsSeen].ToInt()) changes.Remove(kAwardsSeen);
    return ApplyMergePatch(stored, Value::Table({{"data", changes}}));
}
void ProfileSaver::Merged(const Value& stored, const Value& merged) {
    // The profile now holds `merged`, so the patch from there back to `stored` takes out of
    // `saved` just what Merge put on top. With LanguageIndex merged as 2 and stored as 5, `saved`
    // gets 5 and the 2 still shows as unsaved.
    saved = ApplyMergePatch(PlayersChoices(), MakeMergePatch(merged["data"], stored["data"]));
    // A response still on its way must not replace this baseline with older choices; SaveSucceeded
    // skips an empty `sent`.
    sent = {};
}
bool ProfileSaver::HasUnsavedChanges() const {
    return MakeMergePatch(saved, PlayersChoices()).Size() > 0;
}

/// A save in flight.
struct ProfileSaver::Save {
    std::string data;
    std::int64_t time;
    SaveCallback finished;
};

void ProfileSaver::SaveToServer(SaveCallback finishCallback) {
    if (isSaveToServerActive) {
        isSaveToServerRequired = true;
        if (finishCallback) awaitedSaveCallbacks.push_back(std::move(finishCallback));
        return;
    }
    // Kept apart from the live profile: a choice changed before the response arrives is not in
    // `sent` and so remains unsaved.
    sent = PlayersChoices();
    const Save save{WriteJson(PrepareForSave(sent)), Value(GameData::CurrentTimeStamp()).ToLong(),
                    std::move(finishCallback)};
    const auto request = profile.http->CreateRequest("/player/save");
    request->Form().Add("data", save.data);
    request->Form().Add("timestamp", std::to_string(save.time));
    request->Form().Add("lastTimestamp", std::to_string(profile.lastProfileSaveTimestamp));
    const Handle<ProfileSaver> self = this;
    isSaveToServerActive = true;
    profile.http->StartAsyncRequest(
        request,
        [self, save](Http::IResponse& response) {
            if (self) self->SaveSucceeded(save, response);
        },
        [self, save](Http::IResponse& response) {
            if (self) self->SaveFailed(save, response);
        });
}

void ProfileSaver::SaveSucceeded(const Save& save, Http::IResponse& response) {
    // With a profile in the response, `saved` keeps its value, so the unsaved changes can still be
    // merged.
    if (response.Data().Has("profile")) {
        profile.analytics->ReportUserProfile();
    } else {
        profile.lastProfileSaveTimestamp = save.time;
        if (!sent.IsNone()) saved = sent;
    }
    SaveFinished(response, true, save.finished);
}
void ProfileSaver::SaveFailed(const Save& save, Http::IResponse& response) {
    LogWarning("Save profile data fail: {0}", response.ErrorText());
    profile.http->ReportStats(
        "profile", "savingFailed",
        {{"clientData", save.data}, {"response", response.Text()}, {"error", response.ErrorText()}});
    SaveFinished(response, false, save.finished);
}

void ProfileSaver::SaveSoon() {
    if (profile.revision == 0) return;
    // Each call restarts the wait: calls at 0 and 6 seconds lead to one save at 16.
    profile.CancelCall({this, &ProfileSaver::SaveNow});
    profile.CallLater({this, &ProfileSaver::SaveNow}, kDelaySeconds);
}

void ProfileSaver::SaveFinished(Http::IResponse& response, bool success, const SaveCallback& finished) {
    const auto notify = [&](const SaveCallback& callback) {
        try {
            if (callback) callback(&response, success);
        } catch (...) {
            LogCurrentException("who waited for a save of the profile");
        }
    };
    notify(finished);

    // From here on, a save request starts a new save.
    isSaveToServerActive = false;
    // The waiting callbacks stay in the list and get the response of the follow-up save, since
    // that one carries their changes.
    if (std::exchange(isSaveToServerRequired, false)) {
        SaveToServer();
        return;
    }
    for (const SaveCallback& callback : std::exchange(awaitedSaveCallbacks, {}))
        notify(callback);
}

}  // namespace VQ
