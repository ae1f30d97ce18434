// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/services/Factory.h"
#include "game/ports/IBankModel.h"

struct BankOffer;

/// An amount of money in the bank's window.
class CurrencyBankItemViewModel {
public:
    using Factory = engine::Factory<CurrencyBankItemViewModel, std::shared_ptr<VequorProduct>,
                                    std::shared_ptr<BankOffer>, int, int>;

    CurrencyBankItemViewModel(std::shared_ptr<VequorProduct> product, std::shared_ptr<BankOffer> offer,
                              int index, int sortPriority)
        : product(std::move(product)), offer(std::move(offer)), index(index), sortPriority(sortPriority) {}

    const std::shared_ptr<VequorProduct> product;
    const std::shared_ptr<BankOffer> offer;
    const int index, sortPriority;
};
