/*
 * Copies the day's quests into widgets by hand and sends claims to the server. Rebuild takes the
 * models to the rows, the reward for all quests and the badge; it runs on creation, on a change of
 * language and after a claim has succeeded or failed. The rows and the button for all quests both
 * go through Claim, which leaves the outcome to be read from the models again. The badge number
 * sits in static members of QuestsPage, so a QuestsButton can show it without holding the page.
 */
#include "game/progression/quests/QuestsPage.h"

#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/services/Container.h"
#include "game/model/IProfile.h"
#include "game/progression/quests/AnalyticsData.h"
#include "game/progression/quests/IQuestsController.h"
#include "game/progression/quests/QuestAnalytics.h"
#include "game/progression/quests/QuestsViewModel.h"
#include "game/server/IManager.h"
#include "game/ui/widgets/PriceRenderer.h"
#include "game/ui/widgets/SimpleProgressBar.h"
#include "game/ui/widgets/state/Indicator.h"
#include "game/util/MiscTools.h"

ENGINE_MEMBERS(QuestsItemQuest, engine::Component) {
    members.Required("lblDescription", &QuestsItemQuest::lblDescription);
    members.Required("background", &QuestsItemQuest::background);
    members.Required("reward", &QuestsItemQuest::reward);
    members.Required("progressBar", &QuestsItemQuest::progressBar);
    members.Required("btnClaim", &QuestsItemQuest::btnClaim);
    members.Field("activeColor", &QuestsItemQuest::activeColor);
    members.Field("inactiveColor", &QuestsItemQuest::inactiveColor);
}

void QuestsItemQuest::Init(QuestsPage& owner, const QuestModel& quest, const IProfile& profile) {
    page = &owner;
    slotId = quest.SlotId();
    lblDescription->SetText(quest.Description());
    reward->SetPrice(quest.Reward().For(profile.IsPlayerVIP()));
    // The guard prevents a division by zero; an amount of 0 leaves the bar as the template has it.
    // 2 of 5 gives 0.4.
    if (quest.TaskAmount() > 0)
        progressBar->SetProgress(quest.Progress() / static_cast<float>(quest.TaskAmount()));
    btnClaim->SetInteractable(quest.IsClaimable());
    btnClaim->onClick.Add(this, &QuestsItemQuest::OnClaim);

    // The label takes the whole colour, but the reward's graphics and the background take only its
    // alpha, so they keep their own tint while an unfinished row fades, by default to 0.4.
    const engine::Color color = quest.IsComplete() ? activeColor : inactiveColor;
    lblDescription->SetColor(color);
    std::vector<engine::Graphic*> faded = reward->GetObject().GetAllInChildren<engine::Graphic>(true);
    faded.push_back(background.Get());
    for (engine::Graphic* graphic : faded) {
        engine::Color own = graphic->GetColor();
        own.a = color.a;
        graphic->SetColor(own);
    }
}

void QuestsItemQuest::OnClaim() {
    page->Claim(slotId, *btnClaim);
}

ENGINE_MEMBERS(QuestsPage, engine::Component) {
    members.Required("itemTemplate", &QuestsPage::itemTemplate);
    members.Required("itemsContainer", &QuestsPage::itemsContainer);
    members.Required("allQuestsReward", &QuestsPage::allQuestsReward);
    members.Required("btnClaimAll", &QuestsPage::btnClaimAll);
    members.Required("lblTimer", &QuestsPage::lblTimer);
    members.Field("vipObjects", &QuestsPage::vipObjects);
    members.Service(&QuestsPage::quests);
    members.Service(&QuestsPage::options);
    members.Service(&QuestsPage::controller);
    members.Service(&QuestsPage::profile);
    members.Service(&QuestsPage::http);
    members.Service(&QuestsPage::container);
}

void QuestsPage::OnCreate() {
    // Comes before Rebuild, whose badge counts the new quests through the same controller.
    controller->LoadQuestHashes();
    btnClaimAll->onClick.Add(this, &QuestsPage::OnClaimAll);
    MiscTools::SetObjectsActivity(vipObjects, profile->IsPlayerVIP());
    Rebuild();
    UpdateTimer();
    subscriptions.Add(EventId::TimerTick, {this, &QuestsPage::UpdateTimer});
    subscriptions.Add(EventId::OnLanguageChange, {this, &QuestsPage::Rebuild});
}

void QuestsPage::OnStart() {
    AnalyticsData::QuestsSync(*quests, *profile);
    constexpr float kSecondsUntilSeen = 1;
    CallLater({this, &QuestsPage::MarkSeen}, kSecondsUntilSeen);
}

// Unseen quests stay in the badge for the first second. The hashes are loaded again after saving,
// so that the new count takes them as known: one quest that is both waiting and unseen goes from 2
// to 1.
void QuestsPage::MarkSeen() {
    controller->SaveQuestHashes();
    controller->LoadQuestHashes();
    UpdateBadge();
}

void QuestsPage::OnClaimAll() {
    Claim({}, *btnClaimAll);
}

void QuestsPage::Claim(std::optional<int> slotId, engine::Button& pressed) {
    // Blocks a second tap while the request runs. Neither callback enables it again directly:
    // Rebuild replaces the rows and sets btnClaimAll from the models.
    pressed.SetInteractable(false);
    auto request = http->CreateRequest(IQuestsController::kClaimPath);
    // Tests for presence, not for zero, so slot 0 is still sent.
    if (slotId) request->Form().Add("slot", std::to_string(*slotId));
    http->StartAsyncRequest(
        request,
        [self = engine::Handle(this), slotId](Http::IResponse&) {
            // The page can be destroyed before the response arrives.
            if (!self) return;
            self->Rebuild();
            ReportQuestReward(*self->quests, *self->options, *self->profile, slotId,
                              AppMetricaWrapper::Events::Completion);
        },
        [self = engine::Handle(this)](Http::IResponse&) {
            if (self) self->Rebuild();  // it may have been claimed before
        });
}

void QuestsPage::Rebuild(EventId, EventInfo*) {
    itemsContainer->DestroyChildren();
    for (const auto& quest : quests->Quests())
        container->Create(itemTemplate, itemsContainer.Get()).Init(*this, *quest, *profile);
    allQuestsReward->SetPrice(options->Reward());
    btnClaimAll->SetInteractable(quests->IsRewardForAllQuestsClaimable());
    UpdateBadge();
}

void QuestsPage::UpdateTimer(EventId, EventInfo*) {
    lblTimer->SetText(QuestsViewModel::TimeUntilNextDay(*profile));
}

void QuestsPage::UpdateBadge() const {
    // Stored before the event is raised: buttons already registered hear the event, and one
    // enabled later reads the stored number in OnEnable.
    CachedBadgeNumber = quests->ClaimableRewards() + controller->GetNewQuestsNumber(*quests);
    BadgeNumberUpdated(CachedBadgeNumber);
}

ENGINE_MEMBERS(QuestsButton, engine::Component) {
    members.Required("indicator", &QuestsButton::indicator);
}

void QuestsButton::ShowNumber(int number) {
    // Zero clears the text instead of showing "0".
    indicator->SetValue(number >= 1 ? std::to_string(number) : "");
}
