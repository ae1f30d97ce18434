/*
 * Holds what the module window needs to draw one selected module: handles to its labels, buttons
 * and progress bar, and pointers to the shop and the services behind them. The events that reach
 * OnChanged all lead to UpdateElements, so the window is drawn anew as a whole instead of being
 * patched per event, while the timer's ticks have a handler of their own.
 */
#pragma once

#include <vector>

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/app/Dispatcher.h"
#include "game/model/catalogue/ModuleType.h"

class HangarController;
class IProfile;
class ModuleShop;
class ThirdPartyAdsManager;
class PriceRenderer;
class SimpleProgressBar;
class VehicleUpgrades;
namespace Http {
class IManager;
}

/// Shows the module that is selected in the module shop: for sale, being delivered, or at its max level.
class HangarModuleWindow : public engine::Component {
    ENGINE_CLASS(HangarModuleWindow)
public:
    void OnBuyButtonClick();
    void OnDeliverButtonClick();
    /// For watching a rewarded video.
    void OnFreeDeliverButtonClick();
    void UpdateElements();

protected:
    void OnCreate() override;

private:
    // Drops the event's id and payload, so it fits any event; UpdateElements has to take what it
    // shows from the current state.
    void OnChanged(EventId, EventInfo*) { UpdateElements(); }
    void OnTimerTick(EventId, EventInfo*);
    void ShowDelivery(const VehicleUpgrades& upgrades);
    void ShowTexts(ModuleType type, int level, bool isMaxed);

    engine::Handle<ModuleShop> shop;
    engine::Handle<engine::UIImage> moduleImage;
    std::shared_ptr<engine::SpriteAtlas> modulesAtlas;
    engine::Handle<engine::Label> lblTitle, lblLevel, lblDescription, btnDeliveryTimeRemaining;
    engine::Handle<engine::SceneObject> btnBuy, btnDeliver, btnDeliverFree, btnInstalled, deliveryTimer;
    engine::Handle<PriceRenderer> btnBuyPriceRenderer, btnDeliverPriceRenderer;
    engine::Handle<SimpleProgressBar> deliverProgressBar;
    std::vector<engine::Handle<engine::SceneObject>> objectsToHideWhenBtnDeliveryForAdsViewingShown;
    // These plain pointers own nothing and are null until they are filled in.
    IProfile* profile = nullptr;
    HangarController* hangarController = nullptr;
    ThirdPartyAdsManager* thirdPartyAdsManager = nullptr;
    Http::IManager* http = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
