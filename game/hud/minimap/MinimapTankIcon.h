#pragma once

#include "game/hud/Widgets.h"

namespace engine {
class Template;
}

/// Follows one vehicle on the minimap. The own icon also shows where hull and turret point.
class MinimapTankIcon : public engine::Component {
    ENGINE_CLASS(MinimapTankIcon)
public:
    /// For all icons: the place on the minimap is (the world's x and z + `worldOffset`) * `unitsPerMetre`.
    static void SetupMap(engine::Vector2 worldOffset, engine::Vector2 unitsPerMetre);

    void Setup(VehicleController& vehicle);
    bool Follows(const VehicleController& vehicle) const;
    bool IsVisible() const;
    void SetActive(bool active);
    void SetIsAttacker(bool isAttacker);
    /// Shows the chat marker for as long as a chat line lives.
    void SetupChatMessage();

protected:
    void OnLateFrame() override;

private:
    void HideChatMessage();

    inline static engine::Vector2 offset, scale;

    std::shared_ptr<engine::Template> turretTemplate;
    std::shared_ptr<engine::Sprite> icoEntity;  // of other vehicles
    engine::Color friendColor, enemyColor;
    engine::Handle<engine::SceneObject> chatMessageWrapper, attackerWrapper;

    engine::Handle<VehicleController> player;
    engine::Handle<engine::SceneObject> turretRect;  // only the own icon has one
};
