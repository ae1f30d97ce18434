/*
 * Checks that a price widget shows its amount beside the coin of its currency, and that a bank
 * product's price is written in the product's own currency. The widget tests build the
 * "Interface/Price" template and take the coin it starts with as the silver one. The bank test
 * fills a small catalogue and asks PriceLocalizationAgent for texts by product ID.
 */
#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "game/economy/PriceLocalizationAgent.h"
#include "game/economy/bank/BankModel.h"
#include "game/ui/widgets/PriceRenderer.h"

using namespace engine;
using VQ::Price;

namespace {

TEST(Prices, ShowTheCoinOfTheirCurrency) {
    World world;
    Container container;
    Content content;
    SceneObject& widget = container.Create(*content.Resource<Template>("Interface/Price"));
    auto& shown = *widget.Get<PriceRenderer>();
    const auto& coin = *widget.Find("Coin")->Get<UIImage>();
    const auto& amount = *widget.Find("Amount")->Get<Label>();
    const auto silver = coin.GetSprite();

    shown.SetPrice(Price::Gold(20));
    EXPECT_NE(coin.GetSprite(), silver);
    EXPECT_EQ(amount.GetText(), "20");
    shown.SetPrice(Price::Silver(1500));
    EXPECT_EQ(coin.GetSprite(), silver);
    EXPECT_EQ(amount.GetText(), Price::Silver(1500).LocalizedValue());
}

TEST(Prices, AGoldPriceThatComesFirstLeavesSilverItsCoin) {
    World world;
    Container container;
    Content content;
    SceneObject& window = SceneObject::Create("Window");
    // The gold price comes while the window is still inactive, so the widget must not mistake the
    // coin shown by then for its silver one later.
    window.SetActive(false);
    SceneObject& widget = container.Create(*content.Resource<Template>("Interface/Price"), &window);
    const auto& coin = *widget.Find("Coin")->Get<UIImage>();
    const auto silver = coin.GetSprite();
    widget.Get<PriceRenderer>()->SetPrice(Price::Gold(20));
    window.SetActive(true);
    widget.Get<PriceRenderer>()->SetPrice(Price::Silver(20));
    EXPECT_EQ(coin.GetSprite(), silver);
}

TEST(Prices, OfTheBankAreShownInTheirOwnCurrency) {
    BankData data;
    const auto sell = [&](const char* id, const char* currency) {
        auto product = std::make_shared<VequorProduct>();
        product->ID = id;
        product->CostForPlayer = 4.99;
        product->Currency = currency;
        data.productCatalog.Set(id, product);
    };
    sell("gold", "USD");
    sell("shells", "xyz");
    Bank::BankModel bank;
    bank.InitializeParameters(data);
    const PriceLocalizationAgent agent(bank);
    EXPECT_EQ(agent.GetLocalizedString("gold"), "$4.99");
    // A code without a sign of its own is written in capitals after the number; how the cents are
    // separated is left open.
    EXPECT_TRUE(agent.GetLocalizedString("shells").ends_with("99 XYZ"));
    // IDs are matched by case, and an ID that isn't found gives an empty text.
    EXPECT_EQ(agent.GetLocalizedString("GOLD"), "");
}

}  // namespace
