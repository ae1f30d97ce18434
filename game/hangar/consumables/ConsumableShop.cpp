/*
 * Carries out the shared steps of a purchase: the VIP offer, the money check, the request and the
 * analytics. The controllers call IfAffordable first, and Send from the function they give it.
 * Send reports back later through its callback, so what the response handlers need is captured by
 * value.
 */
#include "game/hangar/consumables/ConsumableShop.h"

#include "game/hangar/HangarController.h"
#include "game/model/IProfile.h"
#include "game/ports/IBankServiceCoordinator.h"
#include "game/server/ShowError.h"
#include "game/services/analytics/AnalyticsDispatcher.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/MessageBox.h"

void ConsumableShop::OfferVip() {
    messageBox.Show(MessageBox::Type::Question, Localizer::GetText("allOnlyForVip"),
                    [this](MessageBox::Answer answer) {
                        if (answer == MessageBox::Answer::Yes)
                            bank.TriggerPromoteStoreCategory(ProductType::Vip);
                    });
}

void ConsumableShop::IfAffordable(const VQ::Price& price, std::function<void()> buy) {
    bank.TriggerMoneyAvailabilityActions(price, std::move(buy));
}

void ConsumableShop::Send(const Order& order, std::function<void(bool)> finished) {
    const auto request = http.CreateRequest(order.path);
    request->Form().Add(std::string(order.idField), std::to_string(order.id));
    // The amount the player saw; `reportedPrice` goes to analytics alone.
    request->Form().Add("price", std::to_string(order.shownPrice.Value));
    const auto hangar = HangarController::Instance;
    // Stays raised while the request runs; `finish` lowers it on success and on failure alike.
    // Without a hangar the flag is left alone and a failure shows no message here.
    if (hangar) hangar->isWaitingForSaving = true;
    // Copies `finished`, since the response comes after Send has returned and its parameters are
    // gone.
    const auto finish = [hangar, finished](bool succeeded) {
        if (hangar) hangar->isWaitingForSaving = false;
        finished(succeeded);
    };
    http.StartAsyncRequest(
        request,
        [this, order, finish](Http::IResponse&) {
            // Comes first, so the flag and the caller's listeners don't wait for the analytics.
            finish(true);
            LogEvent(order.category, order.subject, order.id);
            AnalyticsWrapper::LogBuying(AnalyticsBuyingParameters()
                                            .SetId(order.id)
                                            .SetType(order.category)
                                            .SetAmount(1)
                                            .SetCurrencyAndPrice(order.reportedPrice));
        },
        [this, hangar, finish](Http::IResponse& response) {
            // Lowers the flag and tells the caller before the error is shown.
            finish(false);
            if (hangar) Http::ShowError(response, http, messageBox);
        });
}

void ConsumableShop::LogEvent(AnalyticsEnums::Category category, AnalyticsEnums::Subject subject,
                              int id) const {
    AnalyticsWrapper::LogEvent(AnalyticsEventParameters()
                                   .SetCategory(category)
                                   .SetAction(subject, id)
                                   .SetLabel(AnalyticsEnums::Subject::PlayerLevel, profile.Level()));
}

void ConsumableShop::StartVipEventChain(int id) {
    AnalyticsDispatcher::StartEventChain(AnalyticsEnums::Category::VIPAccountBoughtAfterVIPConsumableClicked,
                                         {id});
}
