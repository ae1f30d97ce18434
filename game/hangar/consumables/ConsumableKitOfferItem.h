#pragma once

#include "engine/interface/Label.h"
#include "game/app/Dispatcher.h"
#include "game/ui/widgets/FactoryItem.h"

class ConsumableKitsInfoModel;
class IConsumableKitsController;
class PriceRenderer;

/// A special offer's card of one kit: its name, and its price before and after the discount. It goes when the offer ends.
class ConsumableKitOfferItem : public FactoryItem {
    ENGINE_CLASS(ConsumableKitOfferItem)
public:
    /// Without a kit the card removes itself.
    void Initialize(std::shared_ptr<ConsumableKitsInfoModel> offeredKit);
    void OnBuyButtonClick();

private:
    void OnTimerTick(EventId, EventInfo*);

    engine::Handle<PriceRenderer> priceRenderer, oldPriceRenderer;
    engine::Handle<engine::Label> lblInfo;
    IConsumableKitsController* consumableKitsController = nullptr;
    std::shared_ptr<ConsumableKitsInfoModel> kit;
    Dispatcher::Subscriptions subscriptions;
};
