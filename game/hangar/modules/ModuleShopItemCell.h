/*
 * A shop button bound to one module type, through which it finds both its catalogue record and its
 * level on the installed vehicle.
 */
#pragma once

#include "game/app/Dispatcher.h"
#include "game/hangar/shops/ShopItemCell.h"
#include "game/model/catalogue/ModuleType.h"

class SimpleProgressBar;

/// The button of one kind of module.
class ModuleShopItemCell : public ShopItemCell {
    ENGINE_CLASS(ModuleShopItemCell)
public:
    ModuleType Type() const { return moduleType; }
    std::shared_ptr<EntityData> Data() const override;
    /// On the installed vehicle.
    int Level() const;
    void UpdateElements() override;

protected:
    void OnCreate() override;
    void OnPause(bool paused) override;

private:
    // Any event may lead here, as the payload is not used.
    void OnUpgradesChanged(EventId, EventInfo*) { UpdateElements(); }

    ModuleType moduleType = ModuleType::Cannon;
    engine::Handle<engine::UIImage> upgradeArrow;
    engine::Handle<engine::Label> lblLevel;
    engine::Handle<SimpleProgressBar> levelBar;  // optional; full at the max level
    // The initialiser belongs to the second name alone: the awaited colour is opaque red unless
    // the field is set.
    engine::Color moduleIndicatorColor, awaitedModuleIndicatorColor = {1, 0, 0, 1};
    Dispatcher::Subscriptions subscriptions;
};
