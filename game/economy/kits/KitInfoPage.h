// The windows that describe one kit each. A kit of another kind leaves a page as it is.
#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/economy/kits/Kits.h"

class BodykitData;
class IBankModel;
class PriceLocalizationAgent;
class PriceRenderer;

/// Shows the atlas's picture of that catalogue id; without one the image stays as it is.
void ShowPicture(engine::UIImage& image, const engine::SpriteAtlas& atlas, std::optional<int> id);

class KitInfoPage : public engine::Component {
    ENGINE_CLASS(KitInfoPage)
public:
    void SetKit(std::shared_ptr<BankKits::KitData> shown);

protected:
    virtual void UpdateElements() {}
    /// The title, the price, and the text of that key with the price in it.
    void ShowHeader(std::string_view key);

    std::shared_ptr<BankKits::KitData> kit;

private:
    engine::Handle<engine::Label> lblTitle, lblHeader;
    std::vector<engine::Handle<engine::Label>> priceLabels;
    PriceLocalizationAgent* priceLocalizationAgent = nullptr;
};

class NewbieVIPKitInfoPage : public KitInfoPage {
    ENGINE_CLASS(NewbieVIPKitInfoPage)
private:
    void UpdateElements() override;
};

class CurrencyKitInfoPage : public KitInfoPage {
    ENGINE_CLASS(CurrencyKitInfoPage)
private:
    void UpdateElements() override;

    engine::Handle<PriceRenderer> award;
    engine::Handle<engine::Label> lblCurrencyKitDetails1, lblCurrencyKitDetails2;
    IBankModel* bankModel = nullptr;
};

class VehicleKitInfoPage : public KitInfoPage {
    ENGINE_CLASS(VehicleKitInfoPage)
public:
    /// One part of the kit. The parent of `text` is shown only when the kit has that part.
    struct Row {
        ENGINE_RECORD(Row)
        engine::Handle<engine::Label> text, time;
        engine::Handle<engine::UIImage> picture;
        std::shared_ptr<engine::SpriteAtlas> atlas;
    };

private:
    void UpdateElements() override;
    template <class Catalogue>
    static void ShowPaint(const Row& row, std::optional<int> id, const Catalogue& catalogue,
                          std::string_view what);

    Row vehicle, pattern, decal;
};
