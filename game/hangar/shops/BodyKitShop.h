// The shops that rent camouflages and decals for the installed vehicle.
#pragma once

#include "game/hangar/shops/ShopBase.h"
#include "game/model/catalogue/BodykitData.h"
#include "game/services/analytics/AnalyticsEnums.h"

/// One camouflage or decal in its shop's list.
class BodykitShopItemCell : public ShopItemCell {
    ENGINE_CLASS(BodykitShopItemCell)
public:
    void Init(std::shared_ptr<EntityData> record, const engine::SpriteAtlas* atlas) override;
    void UpdateElements() override;
};

/// Selecting a kit previews it on the vehicle; closing the shop brings the installed one back.
class BodyKitShop : public ShopBase {
    ENGINE_CLASS(BodyKitShop)
public:
    void OnOpen() override;
    void OnClose() override;
    /// Of the installed vehicle; 0 for none.
    int InstalledBodykitId() const;
    /// Reports to analytics that the player could not afford the kit. The action box leaves that to the bank.
    void OnRentNotEnoughMoney(const BodykitData& kit) const;

    /// The largest gain of any listed kit, for each parameter.
    VehicleInfo::Parameters MaxParameters;

protected:
    /// What tells the two shops apart.
    struct Kind {
        ShopItemType type;
        std::string_view RentPath, InstallPath, BodykitFieldName;
        EventId filled, selected, rented;
        AnalyticsEnums::Category category;
        AnalyticsEnums::Subject subject;
    };
    explicit BodyKitShop(const Kind& kind) : kind(kind) {}

    void OnCreate() override;
    void FillPanel() override;
    void OnItemSelected(int id) override;
    void SetupActionBox() override;

private:
    bool IsOwned(int id) const;
    ActionBoxType ActionFor(const EntityData& kit) const;
    /// The installed kit, else the first one.
    void ResetSelection();
    void OnInstalledKitChanged(EventId id, EventInfo*);
    void OnKitExpired(EventId, EventInfo*);
    void OnActionBoxButtonClicked(EventId, EventInfo* info);
    void Request(std::string_view path, int id, const ActionBoxPress& press);
    void OnRentSuccess(int id);

    const Kind kind;
    int firstListedId = 0;
};

class PatternShop : public BodyKitShop {
    ENGINE_CLASS(PatternShop)
public:
    inline static engine::Handle<PatternShop> Instance;
    PatternShop();

protected:
    void OnCreate() override;
};

class DecalShop : public BodyKitShop {
    ENGINE_CLASS(DecalShop)
public:
    inline static engine::Handle<DecalShop> Instance;
    DecalShop();

protected:
    void OnCreate() override;
};
