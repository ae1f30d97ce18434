/*
 * Runs the countdown of a sale and decides what happens to its object at the end. While enabled, a
 * SpecialOffer compares the end time with the clock on each timer tick and calls
 * OffersEndTimeHandler when no time is left. The base destroys its object, whereas SalesButton
 * hides it and reappears if a later profile has a sale.
 */
#include "game/economy/offers/SpecialOffer.h"

#include "game/model/IProfile.h"
#include "game/ports/IBankModel.h"
#include "game/ui/widgets/Countdown.h"
#include "game/ui/widgets/PriceRenderer.h"
#include "game/ui/windows/UIFrame.h"

ENGINE_MEMBERS(SpecialOffer, engine::Component) {
    members.Field("lblRemains", &SpecialOffer::lblRemains);
    members.Service(&SpecialOffer::bankModel);
}

ENGINE_MEMBERS(SalesButton, SpecialOffer) {
    members.Required("blackFridayImage", &SalesButton::blackFridayImage);
    members.Field("hiddenOnBlackFriday", &SalesButton::hiddenOnBlackFriday);
    members.Service(&SalesButton::profile);
}

void SpecialOffer::OnEnable() {
    subscriptions.Add(EventId::TimerTick, {this, &SpecialOffer::OnTimerTick});
    // Without this call the label would stay stale until the first tick.
    OnTimerTick();
}

void SpecialOffer::OnTimerTick(EventId, EventInfo*) {
    if (SecondsUntil(bankModel->OffersEndTime()) <= 0) return OffersEndTimeHandler();
    if (lblRemains) lblRemains->SetText(CountdownText(bankModel->OffersEndTime()));
}

void SpecialOffer::OffersEndTimeHandler() {
    GetObject().Destroy();
}

void SalesButton::OnCreate() {
    // Kept apart from `subscriptions`, which OnDisable clears.
    profileChanges.Add(EventId::ProfileInfoLoadedFromServer, {this, &SalesButton::OnProfileChanged});
    OnProfileChanged();
}

void SalesButton::OffersEndTimeHandler() {
    GetObject().SetActive(false);
}

void SalesButton::OnProfileChanged(EventId, EventInfo*) {
    GetObject().SetActive(profile->IsSaleGoing());
    blackFridayImage->SetActive(bankModel->IsBlackFriday());
    for (const auto& object : hiddenOnBlackFriday)
        object->SetActive(!bankModel->IsBlackFriday());
}
