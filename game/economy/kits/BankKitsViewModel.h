// The bank's cards of the offered kits.
#pragma once

#include "engine/base/Observable.h"
#include "game/economy/kits/BankKitsModel.h"
#include "game/economy/rewards/PaintedVehicleViewModel.h"
#include "game/model/records/BankRecords.h"

class IBankModel;
class PriceLocalizationAgent;

// One kit's card, with the texts that all kinds share. Its kit, product and price are fixed at
// construction: a changed kit gets a new card from UpdateKitItems, and only the texts and the
// countdown are refreshed in place.
class BankBaseKitViewModel : public ViewModelBase {
    ENGINE_CLASS(BankBaseKitViewModel)
public:
    /// `price` is the product's, as the player reads it.
    BankBaseKitViewModel(Bank::BankKitModel kit, std::shared_ptr<VequorProduct> product, std::string price)
        : kit(std::move(kit)), product(std::move(product)), price(std::move(price)) {}

    /// By kind, the newcomers' kits first.
    int OrderPriority() const;
    const std::string& KitHeaderString() const { return header; }
    const std::string& DescriptionString() const { return description; }
    const std::string& KitPriceForRealString() const { return price; }
    const std::string& TimeRemainsString() const { return timeRemains; }

protected:
    void Initializing() override;
    // Fills what the derived card shows. It is called from Initializing and not from the
    // constructor, where a virtual call would not reach the override.
    virtual void UpdateElements() {}
    void UpdateStringElements(std::string_view descriptionKey);

    const Bank::BankKitModel kit;
    // Not null in the cards that CreateCard makes, as it gives no card for a kit without a
    // product; the currency card dereferences it unchecked.
    const std::shared_ptr<VequorProduct> product;

private:
    void UpdateTimeRemainsString();

    const std::string price;
    std::string header, description, timeRemains;
};

class BankVipKitViewModel : public BankBaseKitViewModel {
    ENGINE_CLASS(BankVipKitViewModel)
public:
    using BankBaseKitViewModel::BankBaseKitViewModel;

private:
    void UpdateElements() override { UpdateStringElements("lblOneTimeOfferVIP30DaysDetails"); }
};

class BankCurrencyKitViewModel : public BankBaseKitViewModel {
    ENGINE_CLASS(BankCurrencyKitViewModel)
public:
    using BankBaseKitViewModel::BankBaseKitViewModel;

    VQ::Price TotalAmountPrice() const;
    // The picture follows the kit's displayed total, not the amount given at once.
    SpriteEntity KitSpriteEntity() const {
        return {AtlasId::Bank, TotalAmountPrice().GetBankSpriteByPriceRange()};
    }
    const std::string& ImmediateRewardString() const { return immediateReward; }
    const std::string& DailyRewardString() const { return dailyReward; }

private:
    void UpdateElements() override;

    std::string immediateReward, dailyReward;
};

class BankVehicleKitViewModel : public BankBaseKitViewModel {
    ENGINE_CLASS(BankVehicleKitViewModel)
public:
    using BankBaseKitViewModel::BankBaseKitViewModel;

    const PaintedVehicleViewModel& Vehicle() const { return vehicle; }

private:
    // Also runs on a language change, so the vehicle is shown anew then too.
    void UpdateElements() override;

    PaintedVehicleViewModel vehicle;
};

/// Lists the model's kits up to the first one that the catalogue has no product for, whatever their end times.
class BankKitsViewModel : public ViewModelBase {
    ENGINE_CLASS(BankKitsViewModel)
public:
    using Cards = engine::ObservableList<std::shared_ptr<BankBaseKitViewModel>>;

    BankKitsViewModel(Bank::BankKitsModel& model, IBankModel& bankModel, PriceLocalizationAgent& prices)
        : model(&model), bankModel(bankModel), prices(prices) {}

    /// By their OrderPriority; the list's binding chooses a template by each card's class.
    const Cards& Kits() const { return cards; }
    // False until UpdateKitItems has first run, and after a run that made no card.
    bool AnyKitAvailable() const { return anyKitAvailable; }

private:
    void UpdateKitItems();
    // Null when bankModel finds no product for the kit's ItemId.
    std::shared_ptr<BankBaseKitViewModel> CreateCard(const Bank::BankKitModel& kit) const;

    // A pointer, unlike the references below, because ENGINE_MEMBERS registers it as
    // &BankKitsViewModel::model and C++ has no pointers to members of reference type.
    Bank::BankKitsModel* model;
    IBankModel& bankModel;
    PriceLocalizationAgent& prices;
    Cards cards;
    bool anyKitAvailable = false;
};
