// Upgrades of the installed vehicle. A module is bought for silver, is awaited until the time that the server sets,
// and then rises by one level; gold or a rewarded video ends the wait. A vehicle awaits one module at a time.
#pragma once

#include "game/hangar/modules/ModuleShopItemCell.h"
#include "game/hangar/shops/ShopBase.h"
#include "game/model/Price.h"

class ModuleData;

/// ModuleReceived
struct ModuleEvent {
    int vehicleId = 0;
    ModuleType moduleType = ModuleType::None;

    using Payload = EventInfo_U;
    auto Fields() { return std::tie(vehicleId, moduleType); }
};

class ModuleShop : public ShopBase {
    ENGINE_CLASS(ModuleShop)
public:
    inline static engine::Handle<ModuleShop> Instance;

    /// Selects the button that was selected last.
    void OnOpen() override;
    void OnClose() override;

    /// None, and null, before the first selection.
    ModuleType ModuleInViewType() const;
    std::shared_ptr<ModuleData> ModuleInViewData() const;
    ModuleType AwaitedModule() const;

    /// Orders the next level of the selected module, after the money check.
    void TryBuySelectedModule();
    /// Ends the wait for the selected module, for the gold that the button shows.
    void DeliverModule(const VQ::Price& shownPrice);
    /// The awaited module has arrived, and its level has risen already.
    void OnModuleReceived(int vehicleId, ModuleType moduleType);
    /// The ready time has come: raises the level without asking the server, which keeps the same clock.
    void ChangeModuleManually();

protected:
    void OnCreate() override;
    void OnDestroy() override;
    void FillPanel() override;
    /// By the button's index, which is the module's type less one.
    void OnItemSelected(int index) override;

private:
    void OnVehicleInstalled(EventId, EventInfo*) { FillPanel(); }
    void OnButtonSelected(ShopItemCell& button);
    void FocusOnAwaitedModule();
    void Buy(ModuleType type, const VQ::Price& shownPrice);
    /// Replaces the timer by one for the module that the installed vehicle awaits, if any.
    void ScheduleArrival();

    std::vector<engine::Handle<ModuleShopItemCell>> moduleButtons;
    int lastItemID = 0;
    ModuleType scheduledModule = ModuleType::None;  // that the timer is set for
};
