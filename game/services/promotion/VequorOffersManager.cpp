/*
 * StartInit gives the enabled offers their buttons, and CheckButtonsStates hides those already
 * installed and queues those the profile has another state for. A click is reported to the server
 * first; on success the offer's page opens and the offer joins the same queue. The checker is a
 * loop of timed calls: Check examines the head of the queue, and CheckNext removes it or moves it
 * to the back and schedules the next Check. The flag started keeps this to one loop at a time.
 */
#include "game/services/promotion/VequorOffersManager.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/services/Container.h"
#include "engine/system/WebRequest.h"
#include "game/app/HelpTools.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/server/IManager.h"
#include "game/ui/widgets/PriceRenderer.h"
#include "game/ui/widgets/controls/VerticalPanel.h"

using engine::LogInfo;
using Vequor::Offers::GameOffer;
using Vequor::Offers::GameOfferButton;

ENGINE_MEMBERS(Vequor::Offers::GameOfferButton, engine::Component) {
    members.Required("rewardLine", &GameOfferButton::rewardLine);
    members.Required("moneyIcon", &GameOfferButton::moneyIcon);
    members.Operation("OnClick", &GameOfferButton::OnClick);
}

ENGINE_MEMBERS(VequorOffersManager, engine::Component) {
    members.Required("buttonsPanel", &VequorOffersManager::buttonsPanel);
    members.Required("buttonTemplate", &VequorOffersManager::buttonTemplate);
    members.Service(&VequorOffersManager::profile);
    members.Service(&VequorOffersManager::http);
    members.Service(&VequorOffersManager::instantiator);
}

// These are pauses between two checks, not between two looks at the same offer: with three titles
// waiting to be installed, each is looked at about every 9 seconds.
constexpr float kNextOfferSeconds = 1, kPollSeconds = 3;

// --- A button

void GameOfferButton::OnCreate() {
    subscriptions.Add(EventId::OnLanguageChange, {this, &GameOfferButton::OnLanguageChange});
}

void GameOfferButton::SetGame(const GameOffer& offer) {
    // A copy, so the button and those who call Offer() don't depend on GameData's list staying
    // unchanged.
    gameOffer = offer;
    UpdateElements();
}

void GameOfferButton::UpdateElements() {
    rewardLine->SetActive(gameOffer.award.Value > 0);
    if (gameOffer.award.Value > 0) moneyIcon->SetPrice(gameOffer.award);
}

void GameOfferButton::OnClick() {
    VequorOffersManager::Instance->OnButtonClicked(*this);
}

// --- The panel

void VequorOffersManager::OnCreate() {
    // The buttons reach the manager through this handle when clicked.
    Instance = this;
    subscriptions.Add(EventId::AfterHangarInit, {this, &VequorOffersManager::StartInit});
    subscriptions.Add(EventId::ProfileInfoLoadedFromServer, {this, &VequorOffersManager::OnProfileLoaded});
}

void VequorOffersManager::StartInit(EventId, EventInfo*) {
    for (const GameOffer& offer : GameData::gamesOffers) {
        if (offer.enabled) Guard("StartInit", [&] { AddButton(offer); });
    }
    // The profile may have loaded before there were any buttons, when its event found nothing to
    // update. If it loads later, OnProfileLoaded does the same work.
    CheckButtonsStates();
}

/// Before the last of the panel's own buttons, if it has any.
void VequorOffersManager::AddButton(const GameOffer& offer) {
    const int count = buttonsPanel->ButtonsCount();
    // The map holds just the buttons added here, so a higher count means that the panel has its
    // own. With two own buttons and one added, the count is 3 and the next goes in at index 2,
    // before the last.
    const bool hasOwnButtons = count > std::ssize(buttons);
    GameOfferButton& button = instantiator->Create(buttonTemplate, &buttonsPanel->GetObject());
    button.SetGame(offer);
    buttonsPanel->AddButton(*button.GetObject().Get<PanelButton>(), hasOwnButtons ? count - 1 : -1);
    buttons[offer.id] = button;
}

void VequorOffersManager::CheckButtonsStates() {
    for (const auto& [id, button] : buttons) {
        const VequorOffersStates* state = profile->VequorOffers().Find(id);
        const bool isInstalled = state && *state == VequorOffersStates::Installed;
        button->GetObject().SetActive(!isInstalled);
        // An offer without a state keeps its button but isn't polled; it enters the queue after a
        // click.
        if (state && !isInstalled) AddToQueue(id);
    }
}

void VequorOffersManager::OnButtonClicked(const GameOfferButton& button) {
    LogInfo("Offer button clicked");
    // One flag serves all the buttons, so until the server replies, clicks on any of them are
    // dropped. The reply clears it on success and on failure.
    if (std::exchange(clickSending, true)) return;
    // The offer is copied into the callback because the button may be gone when the reply arrives.
    OfferClick(button.Offer().id, [self = engine::Handle(this), offer = button.Offer()](bool success) {
        if (!self) return;
        self->clickSending = false;
        if (!success) return;
        HelpTools::OpenURL(offer.url);
        self->AddToQueue(offer.id);
    });
}

void VequorOffersManager::Report(std::string_view step, std::string_view game, Callback result) const {
    // Either reply handler may be the one that runs, so each holds its own copy of the callback.
    // The id is encoded because it forms a segment of the path.
    http->StartAsyncRequest(
        http->CreateRequest(engine::Format("/vequor/offers/{0}/{1}", step, engine::UrlEncode(game))),
        [result](Http::IResponse&) { result(true); }, [result](Http::IResponse&) { result(false); });
}

// --- The install checker

void VequorOffersManager::AddToQueue(const std::string& game) {
    // CheckButtonsStates can run again with each profile load, so an offer that is still waiting
    // must not be added twice.
    if (std::ranges::count(queue, game) > 0) return;
    LogInfo("VequorOffersManager::AddToQueue('{0}')", game);
    queue.push_back(game);
    // A loop that is already running will get to the new entry. A second one would remove entries
    // that the first is still working on.
    if (std::exchange(started, true)) return;
    LogInfo("VequorOffersManager::Check - STARTED");
    Check();
}

void VequorOffersManager::Check() {
    LogInfo("VequorOffersManager::Check");
    if (queue.empty()) {
        // Lets the next AddToQueue start the loop again.
        started = false;
        return LogInfo("VequorOffersManager::Check - STOPPED");
    }
    const auto button = buttons.find(queue.front());
    // The bundle id comes from the button, so an id without one can't be checked and is dropped.
    if (button == buttons.end()) return CheckNext(false, kNextOfferSeconds);
    const GameOffer& offer = button->second->Offer();
    if (!GameData::IsPackageIntalled(offer.bundleId)) {
        LogInfo("VequorOffersManager::Check - Package '{0}' not installed", offer.bundleId);
        return CheckNext(true, kPollSeconds);
    }
    LogInfo("VequorOffersManager::Check - Package installed, Send info to server");
    // The offer stays at the head while the request runs, since additions go to the back and no
    // other check is scheduled. CheckNext therefore acts on the same offer: it drops it on success
    // and puts it at the back for another try on failure.
    OfferInstalled(offer.id, [self = engine::Handle(this)](bool success) {
        LogInfo("VequorOffersManager::Check - Install request done, result = {0}", success);
        if (self) self->CheckNext(!success, kNextOfferSeconds);
    });
}

void VequorOffersManager::CheckNext(bool keepsHead, float seconds) {
    // The queue must not be empty here. With the head kept, [a, b] becomes [b, a], so a title that
    // isn't installed doesn't hold up the others; otherwise it becomes [b].
    if (keepsHead) queue.push_back(queue.front());
    queue.pop_front();
    CallLater({this, &VequorOffersManager::Check}, seconds);
}
