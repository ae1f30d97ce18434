/*
 * OnCreate builds the row of stars, whose buttons pass their index to UpdateStars, and that sets
 * the rating and enables the rate button. OnRateClick then shows a thank-you message, and the
 * rating decides the rest. A top rating goes through RedirectToMarket before the message; a lower
 * one goes through OnRateCancelClick after it. Each path sends the server one request, reports one
 * answer to analytics and ends by raising OnRate.
 */
#include "game/services/promotion/RateThisGame.h"

#include "engine/services/Container.h"
#include "game/app/HelpTools.h"
#include "game/model/GameData.h"
#include "game/server/Manager.h"
#include "game/services/analytics/AnalyticsWrapper.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/IMessageBox.h"

ENGINE_MEMBERS(RateThisGame, engine::Component) {
    members.Required("starsWrapper", &RateThisGame::starsWrapper);
    members.Required("starTemplate", &RateThisGame::starTemplate);
    members.Required("sprStarActive", &RateThisGame::sprStarActive);
    members.Required("rateButton", &RateThisGame::rateButton);
    members.Field("starsCount", &RateThisGame::starsCount);
    members.Event("onRate", &RateThisGame::OnRate);
    members.Service(&RateThisGame::gameData);
    members.Service(&RateThisGame::http);
    members.Service(&RateThisGame::messageBox);
    members.Service(&RateThisGame::instantiator);
    members.Operation("OnRateClick", &RateThisGame::OnRateClick);
    members.Operation("OnRateCancelClick", &RateThisGame::OnRateCancelClick);
}

namespace {

// The lowest rating that leads to the store. With starsCount below this, no press could reach it.
constexpr int kStoreRating = 5;

void ReportAnswer(bool isRated) {
    AnalyticsWrapper::LogSelection(AnalyticsEnums::Screens::RateThisGame, isRated);
    AppMetricaWrapper::ReportEvent(AppMetricaWrapper::Events::OtherEvent)
        .Next(AppMetricaWrapper::ParameterLevel1::RateThisGame)
        .Next(isRated)
        .Send();
}

}  // namespace

void RateThisGame::OnCreate() {
    stars.reserve(static_cast<std::size_t>(starsCount));  // the buttons keep their addresses
    for (int index = 0; index < starsCount; ++index) {
        engine::Button& button = instantiator->Create(starTemplate, starsWrapper.Get());
        engine::SceneObject& object = button.GetObject();
        object.SetName(object.Name() + std::to_string(index));
        stars.push_back({this, index, object.Get<engine::UIImage>()});
        button.onClick.Add(&stars.back(), &Star::OnClick);
    }
    // Taken before a press can change any image, as UpdateStars needs it to switch stars off
    // again. starsCount must be at least 1, because at() throws on an empty row.
    sprStarDefault = stars.at(0).image->GetSprite();
}

void RateThisGame::UpdateStars(int index) {
    rateButton->SetInteractable(true);
    // Indexes start at 0: pressing the third star passes 2, gives a rating of 3 and lights stars 0
    // to 2.
    rating = index + 1;
    for (const Star& star : stars)
        star.image->SetSprite(star.index <= index ? sprStarActive : sprStarDefault);
}

void RateThisGame::OnRateClick() {
    if (rating >= kStoreRating) RedirectToMarket();
    messageBox->Show(IMessageBox::Type::Info, Localizer::GetText("WeAreGratefulForYourFeedback"),
                     [self = engine::Handle(this)](IMessageBox::Answer) {
                         // The box may be closed after this window is gone, hence the handle. Its
                         // answer is ignored. A top rating was already reported by
                         // RedirectToMarket, so here it just finishes; a lower one is reported
                         // now.
                         if (self) self->rating >= kStoreRating ? self->OnRate() : self->OnRateCancelClick();
                     });
}

void RateThisGame::RedirectToMarket() {
    // Without a store address the page is skipped, but the rating is still sent and reported.
    if (!gameData->MarketURL().empty()) HelpTools::OpenURL(gameData->MarketURL());
    http->RateThisGame({}, {});
    ReportAnswer(true);
}

// Serves as a bound operation and as the end of a low rating, so both are recorded as the same
// refusal.
void RateThisGame::OnRateCancelClick() {
    http->RateThisGameCancel({}, {});
    ReportAnswer(false);
    OnRate();
}
