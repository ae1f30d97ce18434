#pragma once

#include <optional>
#include <string>

#include "game/model/Price.h"
#include "game/model/catalogue/DiscountInfo.h"
#include "game/model/catalogue/ShopItemType.h"

/// One thing in the shops. What depends on the player or on the time is asked again each time.
class IShopItemData {
public:
    virtual ~IShopItemData() = default;

    virtual int Id() const = 0;
    virtual ShopItemType Type() const = 0;
    virtual std::string Description() const = 0;
    virtual int Position() const = 0;  // in the shop
    virtual bool IsHidden() const = 0;
    virtual bool IsComingSoon() const = 0;

    // --- Whether this player may have it
    virtual bool IsForVip() const = 0;
    virtual bool VipCondition() const = 0;  // met, or there is none
    virtual int AvailabilityLevel() const = 0;
    virtual bool LockCondition() const = 0;       // his level is too low
    virtual bool IsAvailableByLevel() const = 0;  // his level is above it

    // --- What it costs; none for what isn't sold
    virtual std::optional<VQ::Price> Price() const = 0;
    virtual std::optional<VQ::Price> DiscountedPrice() const = 0;  // at this moment
    virtual bool HasActiveDiscount() const = 0;
    virtual void SetDiscount(std::optional<DiscountInfo> info) = 0;
};
