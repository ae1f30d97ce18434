// The windows that describe one kit each. A kit of another kind leaves a page as it is.
#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/economy/kits/Kits.h"

class BodykitData;
class IBankModel;
class PriceLocalizationAgent;
class PriceRenderer;

class KitInfoPage : public engine::Component {
    ENGINE_CLASS(KitInfoPage)
public:
    /// Stores the kit and fills the page from it.
    void SetKit(std::shared_ptr<BankKits::KitData> shown);

protected:
    using LabelHandle = engine::Handle<engine::Label>;

    virtual void UpdateElements() {}
    /// Writes the kit's real-money price into `priceLabels`, and the text of `key` with that price into `header`.
    void ShowPrice(const std::vector<LabelHandle>& priceLabels, engine::Label& header,
                   std::string_view key) const;

    std::shared_ptr<BankKits::KitData> kit;

private:
    PriceLocalizationAgent* priceLocalizationAgent = nullptr;
};

class NewbieVIPKitInfoPage : public KitInfoPage {
    ENGINE_CLASS(NewbieVIPKitInfoPage)
private:
    void UpdateElements() override;

    LabelHandle lblOneTimeOfferVIP30DaysDetails;
    std::vector<LabelHandle> vipKitPriceLabels;
};

/// For gold kits and silver kits.
class CurrencyKitInfoPage : public KitInfoPage {
    ENGINE_CLASS(CurrencyKitInfoPage)
private:
    void UpdateElements() override;

    LabelHandle lblTitle, lblCurrencyKitHeader, lblCurrencyKitDetails1, lblCurrencyKitDetails2;
    std::vector<LabelHandle> priceLabels;
    engine::Handle<PriceRenderer> award;
    engine::Handle<engine::UIImage> mainImage;
    std::shared_ptr<engine::SpriteAtlas> spriteAtlas;
    IBankModel* bankModel = nullptr;
};

/// A row each for the vehicle, the camouflage and the decal: the parents of `detailsVehicle`, `patternStats` and
/// `decalStats`. A row is shown only when the kit has that part.
class VehicleKitInfoPage : public KitInfoPage {
    ENGINE_CLASS(VehicleKitInfoPage)
protected:
    void UpdateElements() override;

    const BankKits::VehicleKit* vehicleKit = nullptr;  // `kit`, when it is one

private:
    std::vector<LabelHandle> vehicleKitPriceLabels;
    LabelHandle lblVehicleKitHeader, detailsVehicle, patternStats, patternTime, decalStats, decalTime;
    engine::Handle<engine::UIImage> patternSprite, decalSprite;
    std::shared_ptr<engine::SpriteAtlas> patternAtlas, decalAtlas;
};

/// Adds the kit's title and the vehicle's preview, so one window serves every vehicle kit.
class ProVehicleKitInfoPage : public VehicleKitInfoPage {
    ENGINE_CLASS(ProVehicleKitInfoPage)
private:
    void UpdateElements() override;

    LabelHandle lblVehicleKitTitle;
    engine::Handle<engine::UIImage> preview;
    std::shared_ptr<engine::SpriteAtlas> vehicleAtlas;
};
