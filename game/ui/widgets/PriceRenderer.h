#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/model/Price.h"

/// An amount of money beside the coin of its currency. Its template shows the silver coin.
class PriceRenderer : public engine::Component {
    ENGINE_CLASS(PriceRenderer)
public:
    const VQ::Price& Price() const { return price; }
    void SetPrice(const VQ::Price& value);

    /// The coin that shows now is the one for silver.
    void LoadSilver();
    void UpdateElements();

protected:
    void OnCreate() override;

private:
    struct Coin {
        std::shared_ptr<engine::Sprite> sprite;
        engine::Color color;
    };
    engine::Handle<engine::UIImage> imgCurrency;
    engine::Handle<engine::Label> lblPrice;
    std::shared_ptr<engine::Sprite> gold;  // none: the silver coin in another colour
    engine::Color goldColor = engine::Color::White();
    std::optional<Coin> silver;
    VQ::Price price;
};
