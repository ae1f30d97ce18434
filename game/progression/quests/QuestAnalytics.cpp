/*
 * One claim becomes a completion event, an earned currency record and an AppMetrica event, with
 * the text and the price depending on whether the slot picks a quest of the day.
 */
#include "game/progression/quests/QuestAnalytics.h"

#include "game/model/IProfile.h"
#include "game/progression/quests/QuestsOptionsModel.h"
#include "game/progression/quests/QuestsProfileDataModel.h"
#include "game/services/analytics/AnalyticsWrapper.h"

void ReportQuestReward(const QuestsProfileDataModel& day, const QuestsOptionsModel& options,
                       const IProfile& profile, std::optional<int> slotId, AppMetricaWrapper::Events kind) {
    using namespace AnalyticsEnums;
    const QuestsProfileDataModel::List& quests = day.Quests();
    // With three quests, slot 2 picks the last one. Slot 3, or no slot, leaves this null, and the
    // reward for all quests is reported. std::cmp_less compares the signed slot with the unsigned
    // size without converting either.
    const QuestModel* quest = slotId && std::cmp_less(*slotId, quests.size())
                                  ? quests[static_cast<std::size_t>(*slotId)].get()
                                  : nullptr;
    const std::string text =
        quest ? engine::Format("{0} {1}", engine::NameOf(quest->Action()), quest->TaskAmount()) : "All";
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(Category::Quest)
                                   .SetAction(Action::Completed, Subject::Quest, text)
                                   .SetLabel(Subject::PlayerLevel, profile.Level())
                                   .SetValue(profile.IsPlayerVIP() ? 2 : 1));
    // A quest's price depends on the VIP status, while the one for all quests is the same for
    // everybody.
    AnalyticsWrapper::LogCurrencyEarned(AnalyticsCurrencyParameters().SetCurrency(
        quest ? quest->Reward().For(profile.IsPlayerVIP()) : options.Reward()));
    AppMetricaWrapper::ReportEvent(kind)
        .Next(AppMetricaWrapper::ParameterLevel1::Quest)
        .Next(text)
        .Next(Action::Succeed)
        .Send();
}
