/*
 * Runs the fuel window, which draws price, invite button and countdown from the profile and
 * redraws them on events while it is enabled. A purchase passes the checks in OnBuyFuelClick, goes
 * out as one request and comes back to a callback that fires onBuySuccess and reports the
 * analytics. Meanwhile the hangar's isWaitingForSaving flag blocks a second purchase. What
 * OnEnable subscribes, OnDisable has to remove.
 */
#include "game/economy/RefillGasTank.h"

#include <cmath>

#include "game/hangar/HangarController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/server/ShowError.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/socialnet/SocialSettings.h"
#include "game/ui/localization/Localizer.h"

using namespace AnalyticsEnums;

namespace {

void Report(Action action, int level, int gold) {
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(Category::FuelBuying)
                                   .SetAction(action)
                                   .SetLabel(Subject::PlayerLevel, level)
                                   .SetValue(gold));
}

}  // namespace

ENGINE_MEMBERS(RefillGasTank, engine::Component) {
    members.Required("lblTimer", &RefillGasTank::lblTimer);
    members.Required("lblInviteBonus", &RefillGasTank::lblInviteBonus);
    members.Required("lblFullTankPrice", &RefillGasTank::lblFullTankPrice);
    members.Required("btnBuy", &RefillGasTank::btnBuy);
    // Not required, unlike the other widgets, so UpdateInviteButton checks it for null before use.
    members.Field("btnInvite", &RefillGasTank::btnInvite);
    members.Event("onBuySuccess", &RefillGasTank::onBuySuccess);
    members.Event("onNotEnoughGold", &RefillGasTank::onNotEnoughGold);
    members.Event("onInviteSuccess", &RefillGasTank::onInviteSuccess);
    members.Operation("OnBuyFuelClick", &RefillGasTank::OnBuyFuelClick);
    members.Operation("OnInviteFriendsClick", &RefillGasTank::OnInviteFriendsClick);
    members.Operation("OnCancelClick", &RefillGasTank::OnCancelClick);
    members.Service(&RefillGasTank::profile);
    members.Service(&RefillGasTank::http);
    members.Service(&RefillGasTank::hangarController);
    members.Service(&RefillGasTank::socialSettings);
    members.Service(&RefillGasTank::messageBox);
}

// --- What it shows

void RefillGasTank::OnEnable() {
    // This event is static and not held in `subscriptions`, so OnDisable removes it separately,
    // with the same object and method.
    ISocialSettings::OnLastInviteChanged.Add(this, &RefillGasTank::UpdateInviteButton);
    subscriptions.Add(EventId::OnLanguageChange, {this, &RefillGasTank::UpdatePrice});
    subscriptions.Add(EventId::FriendInviteSuccess, {this, &RefillGasTank::OnFriendInvited});
    subscriptions.Add(EventId::TimerTick, {this, &RefillGasTank::UpdateFuel});
    lblInviteBonus->SetText(engine::Format("+{0}", profile->MaxFuel()));
    // Events announce later changes, so the first state is drawn by hand.
    UpdatePrice();
    UpdateInviteButton();
    UpdateFuel();
}

void RefillGasTank::OnDisable() {
    ISocialSettings::OnLastInviteChanged.Remove(this, &RefillGasTank::UpdateInviteButton);
    subscriptions.Clear();
}

void RefillGasTank::UpdatePrice(EventId, EventInfo*) {
    lblFullTankPrice->SetText(Localizer::GetText("lblRefillGasTank", profile->FullFuelPrice().Value));
}

void RefillGasTank::UpdateInviteButton() {
    if (!btnInvite) return;
    btnInvite->SetActive(SocialSettings::IsAnyServiceAvailable() &&
                         SocialSettings::IsBonusForInviteAvailable());
}

void RefillGasTank::UpdateFuel(EventId, EventInfo*) {
    btnBuy->SetInteractable(!profile->IsFullTank());
    // The share of a unit still to come: fuel of 3.25 gives 3 + 1 - 3.25 = 0.75, and with a
    // refuellingTime of 100 the label shows 75 seconds as "1:15". Fuel of exactly 3 gives a whole
    // unit, not zero.
    const double missing = std::trunc(profile->Fuel()) + 1 - profile->Fuel();
    const auto seconds = static_cast<int>(std::lrint(missing * GameData::refuellingTime));
    lblTimer->SetText(profile->IsFullTank() ? "-" : GetTimeFormatedString(seconds));
}

// Minutes don't roll over into hours: 3725 gives "62:05".
std::string RefillGasTank::GetTimeFormatedString(int time) {
    return engine::Format("{0:0}:{1:00}", time / 60, time % 60);
}

// --- Its buttons

void RefillGasTank::OnBuyFuelClick() {
    // A click is ignored without a message when there is nothing to fill or a save is still under
    // way.
    if (profile->IsFullTank() || hangarController->isWaitingForSaving) return;
    const VQ::Price price = profile->FullFuelPrice();
    if (profile->Gold() < price.Value) return onNotEnoughGold();
    // Set before the request leaves. The same callback serves success and failure, so either
    // outcome clears it again.
    hangarController->isWaitingForSaving = true;
    // The window and the hangar may be gone when the response comes, hence the handles that are
    // tested before use. Price and gold are copied now, so that the report tells the balance from
    // before the purchase.
    const auto onResponse = [self = engine::Handle(this), hangar = hangarController, price,
                             gold = profile->Gold()](Http::IResponse& response) {
        // Comes before the test of `self`, because the hangar must be released even if the window
        // no longer exists.
        if (hangar) hangar->isWaitingForSaving = false;
        if (!self) return;
        if (response.HaveErrors()) {
            // The response may have put the clock right, by which the tank has been full for long.
            if (!self->profile->IsFullTank()) Http::ShowError(response, *self->http, *self->messageBox);
            return;
        }
        self->onBuySuccess();
        self->ReportPurchase(price, gold);
    };
    const auto request = http->CreateRequest("/shop/buyFullFuel");
    request->Form().Add("price", std::to_string(price.Value));
    http->StartAsyncRequest(request, onResponse, onResponse);
}

// Reports one purchase in three ways: an event with the level and the former gold, a buying record
// with the price, and an AppMetrica event.
void RefillGasTank::ReportPurchase(const VQ::Price& price, int goldBefore) const {
    Report(Action::Bought, profile->Level(), goldBefore);
    AnalyticsWrapper::LogBuying(
        AnalyticsBuyingParameters().SetType(Category::FuelBuying).SetCurrencyAndPrice(price));
    AppMetricaWrapper::ReportEvent(AppMetricaWrapper::Events::Buying)
        .Next(AppMetricaWrapper::ParameterLevel1::InGame)
        .Next(AppMetricaWrapper::ParameterLevel2::Fuel)
        .AddLevelInValue()
        .Send();
}

void RefillGasTank::OnInviteFriendsClick() {
    // Inviting needs a logged-in social account; without one the player is led to the page for
    // linking it.
    if (SocialSettings::IsLoggedIn())
        socialSettings->GetSocialService().InviteFriend();
    else
        hangarController->OpenLinkAccountPage();
}

void RefillGasTank::OnCancelClick() {
    Report(Action::ClosedWindow, profile->Level(), profile->Gold());
}
