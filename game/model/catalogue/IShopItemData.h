#pragma once

#include <optional>
#include <string>

#include "game/model/Price.h"
#include "game/model/catalogue/DiscountInfo.h"
#include "game/model/catalogue/ShopItemType.h"

/// An item in the shops. Values that depend on the player or the time are computed on each call.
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
    virtual bool VipCondition() const = 0;  // true when met or not required
    virtual int AvailabilityLevel() const = 0;
    virtual bool LockCondition() const = 0;       // the player's level is too low
    virtual bool IsAvailableByLevel() const = 0;  // the player's level is above the required one

    // --- What it costs; none for what isn't sold
    virtual std::optional<VQ::Price> Price() const = 0;
    virtual std::optional<VQ::Price> DiscountedPrice() const = 0;  // with the discount active now
    virtual bool HasActiveDiscount() const = 0;
    virtual void SetDiscount(std::optional<DiscountInfo> info) = 0;
};
