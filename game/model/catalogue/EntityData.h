/*
 * Holds the fixed catalogue fields of a shop item next to its one changeable part, the discount.
 * Derived classes override Price or LockCondition where an item has its own rule, and
 * DiscountedPrice builds on the overridden price.
 */
#pragma once

#include "game/model/catalogue/IShopItemData.h"

class IProfile;
class JsonPrefs;

/// A record of the catalogue.
class EntityData : public IShopItemData {
public:
    /// The profile must outlive the record.
    EntityData(const JsonPrefs& data, IProfile& profile);

    int Id() const override { return id; }
    std::string Description() const override { return description; }
    virtual void SetDescription(std::string text) { description = std::move(text); }
    int Position() const override { return position; }
    bool IsHidden() const override { return isHidden; }
    bool IsComingSoon() const override { return isComingSoon; }

    bool IsForVip() const override { return isVip; }
    bool VipCondition() const override;
    int AvailabilityLevel() const override { return availabilityLevel; }
    bool LockCondition() const override;
    bool IsAvailableByLevel() const override;

    std::optional<VQ::Price> Price() const override { return price; }
    std::optional<VQ::Price> DiscountedPrice() const override;
    // Checked against the clock on each call, so it can turn false without any call to
    // SetDiscount.
    bool HasActiveDiscount() const override { return discount && discount->IsActive(); }
    // An empty value removes the discount.
    void SetDiscount(std::optional<DiscountInfo> info) override { discount = info; }
    const std::optional<DiscountInfo>& Discount() const { return discount; }
    int DiscountVal() const { return discount ? discount->val : 0; }  // in percent, even after it has expired

protected:
    // A reference, so records can't be assigned to one another; the tables share them by pointer
    // instead.
    IProfile& profile;

private:
    int id, position, availabilityLevel;
    bool isHidden, isVip, isComingSoon;
    std::optional<VQ::Price> price;
    std::optional<DiscountInfo> discount;
    std::string description;
};
