/*
 * The open quests are kept in the preferences as a JSON table from slot to expiration time and
 * text. QuestsSync loads that table, reports as failed the entries that a later quest has
 * replaced, and then overwrites it with the present state. Since QuestsSave leaves out rewards
 * already received, an entry that is found again stands for a reward that was still open when it
 * was stored.
 */
#include "game/progression/quests/AnalyticsData.h"

#include "engine/base/Json.h"
#include "engine/system/Preferences.h"
#include "game/model/IProfile.h"
#include "game/progression/quests/QuestsProfileDataModel.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/util/Conversion.h"

using engine::Preferences;
using engine::Value;

namespace AnalyticsData {
namespace {

void ReportFailed(const std::string& quest, const IProfile& profile) {
    using namespace AnalyticsEnums;
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(Category::Quest)
                                   .SetAction(Action::Failed, Subject::Quest, quest)
                                   .SetLabel(Subject::PlayerLevel, profile.Level()));
    AppMetricaWrapper::ReportEvent(AppMetricaWrapper::Events::Completion)
        .Next(AppMetricaWrapper::ParameterLevel1::Quest)
        .Next(quest)
        .Next(Action::Failed)
        .Send();
}

}  // namespace

void QuestsSync(const QuestsProfileDataModel& questsModel, const IProfile& profile) {
    // Returning before the save keeps the stored entries for a later call, when the model has
    // quests to compare with them.
    if (questsModel.Quests().empty()) return;
    const std::map<int, StoredQuest> stored = QuestsLoad();
    const auto check = [&](int slot, std::int64_t expirationTime) {
        const auto old = stored.find(slot);
        // An entry stored with 1000 is reported when its slot now expires at 2000, but not while
        // it still says 1000. That keeps repeated calls on the same day from reporting it.
        if (old != stored.end() && old->second.expirationTime < expirationTime)
            ReportFailed(old->second.text, profile);
    };
    int slot = 0;
    for (const auto& quest : questsModel.Quests())
        check(slot++, quest->ExpirationTime());
    check(kAllQuestsSlot, questsModel.ExpirationTime());
    QuestsSave(questsModel);
}

void QuestsSave(const QuestsProfileDataModel& questsModel) {
    Value state = Value::Table();
    const auto add = [&](int slot, std::int64_t expirationTime, const std::string& text) {
        state.Set(std::to_string(slot), Value::List({std::to_string(expirationTime), text}));
    };
    int slot = 0;
    for (const auto& quest : questsModel.Quests()) {
        // Leaving out a received reward is what prevents QuestsSync from reporting it as failed
        // later.
        if (!quest->IsRewardReceived())
            add(slot, quest->ExpirationTime(),
                engine::Format("{0} {1}", quest->Action(), quest->TaskAmount()));
        // The slot advances for omitted quests too, so keys remain list positions. If quest 0 is
        // claimed and quest 1 is open, the table holds key "1" and no "0".
        ++slot;
    }
    if (!questsModel.IsRewardForAllQuestsReceived()) add(kAllQuestsSlot, questsModel.ExpirationTime(), "All");
    Preferences::Current().SetText(AnalyticsQuestsKey, engine::WriteJson(state));
    Preferences::Current().TryFlush();
}

std::map<int, StoredQuest> QuestsLoad() {
    Value state;
    try {
        // A missing key reads as an empty table, and text that cannot be parsed gives an empty
        // map, so QuestsSync then reports nothing.
        state = engine::ParseJson(Preferences::Current().GetText(AnalyticsQuestsKey, "{}"));
    } catch (const engine::Error&) {
        return {};
    }
    std::map<int, StoredQuest> quests;
    for (const auto& [key, entry] : state.Members()) {
        const auto slot = ConvertTo<int>(key);
        const auto expirationTime = ConvertTo<std::int64_t>(entry[0]);
        // An entry whose slot or time does not convert to a number is skipped, and the others are
        // still loaded.
        if (slot && expirationTime) quests[*slot] = {*expirationTime, ToText(entry[1])};
    }
    return quests;
}

}  // namespace AnalyticsData
