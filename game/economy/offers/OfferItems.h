// The widgets of a running sale: discounted shop items, their countdown, and the sale's button.
#pragma once

#include "engine/content/Template.h"
#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/app/Dispatcher.h"
#include "game/ui/widgets/ComparableItem.h"

class EntityData;
class IBankModel;
class IProfile;
class PriceRenderer;
class UIFrame;

/// Counts down to the end of the special offers, and then removes its object.
class SpecialOffer : public engine::Component {
    ENGINE_CLASS(SpecialOffer)
protected:
    void OnEnable() override;
    void OnDisable() override { subscriptions.Clear(); }
    void OffersEndTimeHandler();

    IBankModel* bankModel = nullptr;

private:
    void OnTimerTick(EventId = EventId::Manual, EventInfo* = nullptr);

    engine::Handle<engine::Label> lblRemains;  // optional
    Dispatcher::Subscriptions subscriptions;
};

/// Exists only while a sale is going.
class SalesButton : public SpecialOffer {
    ENGINE_CLASS(SalesButton)
protected:
    void OnCreate() override;

private:
    engine::Handle<engine::SceneObject> blackFridayImage;
    std::vector<engine::Handle<engine::SceneObject>> hiddenOnBlackFriday;
    IProfile* profile = nullptr;
};

/// A discounted vehicle, camouflage or decal.
class OfferItem : public ComparableItem {
    ENGINE_CLASS(OfferItem)
public:
    void Initialize(std::shared_ptr<EntityData> offered, int sortPriority);
    /// Opens its shop on it.
    void OnBuyButtonClick();

private:
    std::shared_ptr<engine::SpriteAtlas> spriteAtlas;
    engine::Handle<engine::UIImage> image;
    engine::Handle<PriceRenderer> priceRenderer;
    engine::Handle<engine::Label> oldPrice, lblInfo;
    std::shared_ptr<engine::Template> shopWindow;
    std::shared_ptr<EntityData> record;
    UIFrame* uiFrame = nullptr;
};
