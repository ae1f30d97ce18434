#pragma once

#include <span>

#include "game/app/Dispatcher.h"
#include "game/hangar/shops/ShopItemCell.h"

class VehicleInfo;

/// One vehicle in the vehicle shop's list.
class VehicleShopItemCell : public ShopItemCell {
    ENGINE_CLASS(VehicleShopItemCell)
public:
    std::shared_ptr<VehicleInfo> Info() const;
    void Init(std::shared_ptr<EntityData> record, const engine::SpriteAtlas* atlas) override;
    void UpdateElements() override;

    /// Shows the icon of the vehicle's type, in the colour of its group.
    void SetVehicleType(std::span<const engine::Color> colorsForGroups,
                        std::span<const std::shared_ptr<engine::Sprite>> vehicleTypeSprites);
    const engine::UIImage& TypeImage() const { return *tankTypeImage; }
    /// Whether the vehicle's next battle earns double experience.
    bool HasDoubleExp() const;
    void DoubleExpSetActive(bool active) { Show(sprDoubleExp, active); }
    void ShowWaitingIndicator(bool shown) { Show(waitingIndicator, shown); }

protected:
    void OnCreate() override;

private:
    void OnVehicleBought(EventId, EventInfo*) { UpdateElements(); }

    engine::Handle<engine::Label> descriptionLabel;
    engine::Handle<engine::UIImage> tankTypeImage;
    engine::Handle<engine::SceneObject> sprDoubleExp, waitingIndicator;
    Dispatcher::Subscriptions subscriptions;
};
