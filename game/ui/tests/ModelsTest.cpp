/*
 * Checks how changes travel from a model to the view models that depend on it. A model's setter
 * only notes the change; FlushBatchedChanges delivers it, and the view model then runs the steps
 * that its ENGINE_MEMBERS block ties to that value, model interface or event. ShopViewModel logs
 * the steps it runs, so their order and number can be compared. Initialize connects a view model
 * and Dispose cuts it off again.
 */
#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "engine/scene/World.h"
#include "game/app/Events.h"
#include "game/ui/binding/ModelBase.h"
#include "game/ui/binding/ReceivedAwardViewModel.h"
#include "game/ui/binding/ViewModelBase.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

struct IShopModel : virtual IModelBase {};
struct IBankModelOfTest : virtual IModelBase {};

class ShopModel : public ModelBase, public IShopModel {
    ENGINE_CLASS(ShopModel)
public:
    void SetPrice(int value) { Set(price, value, "Price"); }
    void SetStock(int value) { Set(stock, value, "Stock"); }

private:
    int price = 0, stock = 0;
};
ENGINE_MEMBERS(ShopModel, ModelBase) {}

class ShopViewModel : public ViewModelBase {
    ENGINE_CLASS(ShopViewModel)
public:
    explicit ShopViewModel(IShopModel* model) : model(model) {}
    void ShowPrice() { steps.push_back("price"); }
    void ShowAny() { steps.push_back("any"); }
    void ShowOfShop() { steps.push_back("shop"); }
    void ShowOfBank() { steps.push_back("bank"); }
    void Tick() { steps.push_back("tick"); }
    void SetTitle(std::string text) { Set(title, std::move(text), "Title"); }
    std::vector<std::string> steps;

private:
    IShopModel* model;
    // Stays null, which Initialize reports in the log without failing.
    IBankModelOfTest* bank = nullptr;
    std::string title;
};
ENGINE_MEMBERS(ShopViewModel, ViewModelBase) {
    members.Source("model", &ShopViewModel::model);
    members.Source("bank", &ShopViewModel::bank);
    members.Step("ShowAny", &ShopViewModel::ShowAny).OnAnyChange();
    members.Step("ShowPrice", &ShopViewModel::ShowPrice).OnChange({"Price"});
    members.Step("ShowOfShop", &ShopViewModel::ShowOfShop).OnAnyChange<IShopModel>();
    members.Step("ShowOfBank", &ShopViewModel::ShowOfBank).OnAnyChange<IBankModelOfTest>();
    members.Step("Tick", &ShopViewModel::Tick).OnEvent({EventId::TimerTick});
}

TEST(Models, NotifyOfChangesAtTheEndOfTheFrame) {
    World world;
    LogRecorder log;
    ShopModel model;
    model.Initialize();
    ShopViewModel shop(&model);
    // Before Initialize this has no effect, as the empty steps below show.
    shop.TriggerAllUpdateMethods();
    shop.Initialize();
    EXPECT_THAT(log.Text(), HasSubstr("Model To Depend On ShopViewModel.bank is null"));

    model.SetPrice(5);
    // The same value again is no change, so Price is delivered once.
    model.SetPrice(5);
    model.SetStock(1);
    EXPECT_TRUE(shop.steps.empty());
    FlushBatchedChanges();
    // The price runs shop, price and any; the stock has no step of its own and runs shop and any.
    EXPECT_THAT(shop.steps, ElementsAre("shop", "price", "any", "shop", "any"));

    shop.steps.clear();
    Dispatcher::Send(EventId::TimerTick, AmountEvent{1});
    shop.TriggerAllUpdateMethods();
    // The trigger runs the steps in the order of registration, even the one for the missing bank,
    // but not Tick, which is tied to an event alone.
    EXPECT_THAT(shop.steps, ElementsAre("tick", "any", "price", "shop", "bank"));

    shop.steps.clear();
    shop.Dispose();
    model.SetPrice(6);
    FlushBatchedChanges();
    Dispatcher::Send(EventId::TimerTick, AmountEvent{1});
    EXPECT_TRUE(shop.steps.empty());
}

/// An offer that ends itself when it is sold out.
class OfferViewModel : public ViewModelBase {
    ENGINE_CLASS(OfferViewModel)
public:
    explicit OfferViewModel(IShopModel* model) : model(model) {}
    void EndOffer() {
        ++steps;
        Dispose();
    }
    void ShowOffer() { ++steps; }
    int steps = 0;

private:
    IShopModel* model;
};
ENGINE_MEMBERS(OfferViewModel, ViewModelBase) {
    members.Source("model", &OfferViewModel::model);
    // Registered before ShowOffer and for the same causes, so a count of 2 would mean that updates
    // went on after Dispose.
    members.Step("EndOffer", &OfferViewModel::EndOffer).OnAnyChange().OnEvent({EventId::TimerTick});
    members.Step("ShowOffer", &OfferViewModel::ShowOffer).OnAnyChange().OnEvent({EventId::TimerTick});
}

TEST(Models, SelfDisposingViewModelGetsNoFurtherUpdates) {
    World world;
    ShopModel model;
    OfferViewModel offer(&model);
    const auto stepsUntilItsEnd = [&](auto change) {
        offer.steps = 0;
        // A round ends with the offer disposed of, so the next has to connect it again.
        offer.Initialize();
        change();
        return offer.steps;
    };
    EXPECT_EQ(stepsUntilItsEnd([&] {
                  model.SetStock(1);
                  model.SetPrice(1);
                  FlushBatchedChanges();
              }),
              1);
    EXPECT_EQ(stepsUntilItsEnd([] { Dispatcher::Send(EventId::TimerTick, AmountEvent{1}); }), 1);
    EXPECT_EQ(stepsUntilItsEnd([&] { offer.TriggerAllUpdateMethods(); }), 1);
}

TEST(Models, EachChangedValueIsNotifiedOnce) {
    struct Listener {
        void Hear(ViewModelBase&, std::string_view name) { names.emplace_back(name); }
        std::vector<std::string> names;
    } listener;
    ShopViewModel shop(nullptr);
    shop.PropertyChanged.Add(&listener, &Listener::Hear);
    // PropertyChanged fires at once, with neither Initialize nor a flush, and a null model is no
    // hindrance.
    shop.SetTitle("Tanks");
    shop.SetTitle("Tanks");
    EXPECT_THAT(listener.names, ElementsAre("Title"));
}
