// The boxes of the action box that show data. ActionBoxModule fills whichever of them a box has.
#pragma once

#include "engine/interface/Label.h"
#include "game/ui/widgets/PriceRenderer.h"
#include "game/ui/widgets/SimpleProgressBar.h"

/// A box that shows the price before the discount too.
class IActionBox_OldPrice {
public:
    virtual ~IActionBox_OldPrice() = default;
    // Takes the full price; the one to pay goes through SetPrice. ActionBoxModule asks a box for
    // this interface to learn whether it may show a discount.
    virtual void SetOldPrice(const VQ::Price& price) = 0;
};

class HangarBuyingBox : public engine::Component {
    ENGINE_CLASS(HangarBuyingBox)
public:
    // Needs a priceRenderer, so ActionBoxModule::Fill returns before this call for a
    // HangarRentingBox.
    void SetPrice(const VQ::Price& price) { priceRenderer->SetPrice(price); }

private:
    engine::Handle<PriceRenderer> priceRenderer;
};

class HangarSaleBuyingBox : public HangarBuyingBox, public IActionBox_OldPrice {
    ENGINE_CLASS(HangarSaleBuyingBox)
public:
    void SetOldPrice(const VQ::Price& price) override { oldPriceRenderer->SetPrice(price); }

private:
    engine::Handle<PriceRenderer> oldPriceRenderer;
};

// Adds a text to the price. Fill writes three lines into it: the offer, the full lifetime and the
// bonuses.
class HangarRentBox : public HangarBuyingBox {
    ENGINE_CLASS(HangarRentBox)
public:
    void SetStatsText(std::string_view text) { lblStatsText->SetText(text); }

private:
    engine::Handle<engine::Label> lblStatsText;
};

// Has its own oldPriceRenderer instead of deriving from HangarSaleBuyingBox, which beside
// HangarRentBox would bring in HangarBuyingBox twice.
class HangarSaleRentBox : public HangarRentBox, public IActionBox_OldPrice {
    ENGINE_CLASS(HangarSaleRentBox)
public:
    void SetOldPrice(const VQ::Price& price) override { oldPriceRenderer->SetPrice(price); }

private:
    engine::Handle<PriceRenderer> oldPriceRenderer;
};

/// A running rental; it has no price.
class HangarRentingBox : public HangarRentBox {
    ENGINE_CLASS(HangarRentingBox)
public:
    void SetRemainingTimeText(std::string_view text) { lblRemainingTime->SetText(text); }
    void SetProgressVal(float value) { progressBar->SetProgress(value); }

private:
    engine::Handle<SimpleProgressBar> progressBar;
    engine::Handle<engine::Label> lblRemainingTime;
};

// Stands apart from the HangarBuyingBox family, since it names a level and has no price to set.
class HangarInaccessibleBox : public engine::Component {
    ENGINE_CLASS(HangarInaccessibleBox)
public:
    void SetLevel(std::string_view text) { lblLevel->SetText(text); }

private:
    engine::Handle<engine::Label> lblLevel;
};
