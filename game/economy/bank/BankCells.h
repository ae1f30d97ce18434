// Cells of the bank's products that fill their widgets themselves, for pages without data binding.
#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/model/records/BankRecords.h"

class IBankModel;
class IBankServiceCoordinator;
class IProfile;
class PriceLocalizationAgent;
class PriceRenderer;
namespace Bank {
class BankProfileDataModel;
}

class PurchasableItem : public engine::Component {
    ENGINE_CLASS(PurchasableItem)
public:
    /// Empty before it has a product.
    std::string VequorProductID() const { return product ? product->ID : ""; }
    /// For cells of the offers page: opens the bank on the product.
    void Promote();

protected:
    /// Shows the product now, and again when the running offers end.
    void Show(std::shared_ptr<VequorProduct> shown);
    virtual void UpdateElements() {}
    void SetSprite(std::string_view spriteName);
    bool SpecialOfferIsActive() const;

    std::shared_ptr<VequorProduct> product;
    IBankModel* bankModel = nullptr;

private:
    engine::Handle<engine::Label> localizedPrice;
    engine::Handle<engine::UIImage> mainImage;
    std::shared_ptr<engine::SpriteAtlas> spriteAtlas;
    PriceLocalizationAgent* priceLocalizationAgent = nullptr;
    IBankServiceCoordinator* coordinator = nullptr;
};

/// A currency pack. It doesn't heed the player's discount limits.
class CurrencyItem : public PurchasableItem {
    ENGINE_CLASS(CurrencyItem)
public:
    /// `order` chooses the sprite of a pack that has none of its own.
    void Initialize(std::shared_ptr<VequorProduct> pack, std::optional<BankOffer> offer, int order);

private:
    void UpdateElements() override;

    engine::Handle<PriceRenderer> priceRenderer, oldPriceRenderer;
    engine::Handle<engine::Label> saleStickerText;  // its parent is the sticker
    std::vector<engine::Handle<engine::SceneObject>> objectsActivatedForGold, objectsActivatedForSilver;
    std::optional<BankOffer> bankOffer;
};

class VIPItem : public PurchasableItem {
    ENGINE_CLASS(VIPItem)
public:
    void Initialize(std::shared_ptr<VequorProduct> vipTime);

protected:
    void OnEnable() override { UpdateElements(); }

private:
    void UpdateElements() override;

    engine::Handle<engine::Label> lblExpiration, oldPrice;
    std::vector<engine::Handle<engine::SceneObject>> freeTrialTimeObjects;
    Bank::BankProfileDataModel* limits = nullptr;
    IProfile* profile = nullptr;
};
