#pragma once

#include "game/hangar/consumables/InventoryBase.h"

class HangarController;
class IConsumableInfoModel;
class IConsumablesController;
class PriceRenderer;

/// A list cell of one consumable, with a buy button and a toggle that puts it into a battle slot.
class HangarConsumableItem : public FactoryItem {
    ENGINE_CLASS(HangarConsumableItem)
public:
    /// An engine::Error for an id that the catalogue lacks.
    void Initialize(int consumableId, InventoryBase& inventoryPanel, const engine::SpriteAtlas& atlas);

    int ConsumableId() const;
    int Count() const;
    /// The player has one, and its time is not up.
    bool IsAlive() const;

    virtual void UpdateElements();
    void OnBuyClick();
    void OnItemClick();

protected:
    void OnCreate() override;
    /// All but the count, the bonus and the pack size.
    void UpdateOffer();
    void RequestSlotState(bool isSlotted) const;

    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;

private:
    void Refresh(EventId, EventInfo*);
    void OnSlotStateChanged(EventId, EventInfo* info);
    bool IsSlotted() const;

    engine::Handle<engine::Label> lblDescription, lblEffect, lblCount, lblLotSize;
    engine::Handle<engine::Toggle> toBattleToggle;
    engine::Handle<engine::UIImage> imgBonus;
    engine::Handle<PriceRenderer> priceRenderer;
    engine::Handle<engine::Button> btnBuy;
    engine::Handle<engine::SceneObject> vipIcon;
    engine::Handle<InventoryBase> targetInventoryPanel;
    std::shared_ptr<IConsumableInfoModel> consumable;
    IConsumablesModel* consumablesModel = nullptr;
    HangarController* hangarController = nullptr;
    IConsumablesController* consumablesController = nullptr;
};

/// The cell of a rented super weapon. When the rent ends, it takes the weapon from the stock and from its slot.
class HangarSuperWeaponItem : public HangarConsumableItem {
    ENGINE_CLASS(HangarSuperWeaponItem)
public:
    void UpdateElements() override;

protected:
    void OnCreate() override;

private:
    void OnTimerTick(EventId, EventInfo*);

    bool lastLifeState = false;
};
