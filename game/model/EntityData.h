#pragma once

#include <optional>
#include <string>

#include "game/model/DiscountInfo.h"
#include "game/model/Price.h"
#include "game/model/ShopItemType.h"

class IProfile;
class JsonPrefs;

/// What shops sell: a record of the catalogue. What depends on the player is asked anew each time.
class EntityData {
public:
    /// The profile outlives it.
    EntityData(const JsonPrefs& data, IProfile& profile);
    virtual ~EntityData() = default;

    virtual ShopItemType Type() const = 0;
    int Id() const { return id; }
    int Position() const { return position; }  // in the shop
    virtual std::string Description() const { return description; }
    virtual void SetDescription(std::string text) { description = std::move(text); }
    bool IsHidden() const { return isHidden; }
    bool IsComingSoon() const { return isComingSoon; }

    bool IsForVip() const { return isVip; }
    bool VipCondition() const;  // this player may have it
    int AvailabilityLevel() const { return availabilityLevel; }
    virtual bool LockCondition() const;  // the player's level is too low
    bool IsAvailableByLevel() const;     // he is above its level

    /// None for what isn't sold.
    virtual std::optional<VQ::Price> Price() const { return price; }
    /// The price of this moment.
    std::optional<VQ::Price> DiscountedPrice() const;
    const std::optional<DiscountInfo>& Discount() const { return discount; }
    void SetDiscount(std::optional<DiscountInfo> info) { discount = info; }
    bool HasActiveDiscount() const { return discount && discount->IsActive(); }
    int DiscountVal() const { return discount ? discount->val : 0; }  // in percent, also of one that is over

protected:
    IProfile& profile;

private:
    int id, position, availabilityLevel;
    bool isHidden, isVip, isComingSoon;
    std::optional<VQ::Price> price;
    std::optional<DiscountInfo> discount;
    std::string description;
};
