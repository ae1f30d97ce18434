/*
 * Declares the card of one discounted shop item, which is bound to a record once and later uses it
 * to choose the shop.
 */
#pragma once

#include "engine/content/Template.h"
#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/ui/widgets/ComparableItem.h"

class EntityData;
class PriceRenderer;
class UIFrame;

/// A discounted vehicle, camouflage or decal.
class OfferItem : public ComparableItem {
    ENGINE_CLASS(OfferItem)
public:
    // Call this before a click can arrive; `sortPriority` sets the card's place in the list.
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
