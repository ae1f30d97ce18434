// Install offers: an award for installing another title of the family.
#pragma once

#include <deque>
#include <functional>
#include <map>

#include "engine/content/Template.h"
#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/model/records/GameOffer.h"

class IProfile;
class PriceRenderer;
class VerticalPanel;
namespace engine {
class Container;
}
namespace Http {
class IManager;
}

namespace Vequor::Offers {

class GameOfferButton : public engine::Component {
    ENGINE_CLASS(GameOfferButton)
public:
    const GameOffer& Offer() const { return gameOffer; }
    void SetGame(const GameOffer& offer);
    /// Shows the award, if there is one.
    void UpdateElements();

protected:
    void OnCreate() override;

private:
    void OnClick();
    void OnLanguageChange(EventId, EventInfo*) { UpdateElements(); }

    engine::Handle<engine::SceneObject> rewardLine;
    engine::Handle<PriceRenderer> moneyIcon;
    GameOffer gameOffer;
    Dispatcher::Subscriptions subscriptions;
};

}  // namespace Vequor::Offers

/// Gives each enabled offer a button. After a click it polls the device until that title is installed, and tells the
/// game server of both.
class VequorOffersManager : public engine::Component {
    ENGINE_CLASS(VequorOffersManager)
public:
    using GameOfferButton = Vequor::Offers::GameOfferButton;
    using Callback = std::function<void(bool success)>;

    inline static engine::Handle<VequorOffersManager> Instance;

    /// By offer id.
    const std::map<std::string, engine::Handle<GameOfferButton>>& Buttons() const { return buttons; }
    /// Opens the offer's page once the server has noted the click.
    void OnButtonClicked(const GameOfferButton& button);

    void OfferClick(std::string_view game, Callback result) const {
        Report("click", game, std::move(result));
    }
    void OfferInstalled(std::string_view game, Callback result) const {
        Report("install", game, std::move(result));
    }

protected:
    void OnCreate() override;

private:
    void StartInit(EventId, EventInfo*);
    void OnProfileLoaded(EventId, EventInfo*) { CheckButtonsStates(); }
    void AddButton(const Vequor::Offers::GameOffer& offer);
    void CheckButtonsStates();
    void Report(std::string_view step, std::string_view game, Callback result) const;

    // The install checker takes the queued offers in turn.
    void AddToQueue(const std::string& game);
    void Check();
    void CheckNext(bool keepsHead, float seconds);

    engine::Handle<VerticalPanel> buttonsPanel;
    engine::TemplateOf<GameOfferButton> buttonTemplate;
    std::map<std::string, engine::Handle<GameOfferButton>> buttons;
    std::deque<std::string> queue;
    bool clickSending = false, started = false;
    IProfile* profile = nullptr;
    Http::IManager* http = nullptr;
    engine::Container* instantiator = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
