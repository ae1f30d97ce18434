#pragma once

#include <string_view>

#include "game/app/Dispatcher.h"
#include "game/hud/Widgets.h"

class Avatar;

/// Follows one other vehicle on the screen: its health, its player, and what it has just done or suffered.
/// Enemies and people in sight have a plate, friendly bots in sight only a mark, and what scenery covers has neither.
class TankIndicator : public engine::Component {
    ENGINE_CLASS(TankIndicator)
public:
    struct ColoringOptions {
        ENGINE_RECORD(ColoringOptions)
        ENGINE_NESTED_ENUM(Status, Friend = 0, Enemy = 1)
        struct StatusColor {
            ENGINE_RECORD(StatusColor)
            Status status = Status::Friend;
            engine::Color color = engine::Color::White();
        };

        /// White for a status without a colour.
        void UpdateColors(Status statusToSet) const;

        std::vector<engine::Handle<engine::Graphic>> graphics;
        std::vector<StatusColor> statusColors;
    };

    /// Without a flag sprite the image keeps its old one.
    void Init(VehicleController& target, std::shared_ptr<engine::Sprite> flag);
    VehicleController* Vehicle() const;
    /// Colour, flag, avatar and name.
    void UpdateElements();

    /// Switched off, or off the screen.
    bool Hidden() const;
    void SetHidden(bool hidden);
    /// In the last frame its anchor was in view.
    bool IsVisible() const { return isVisible; }
    /// The anchor's depth in front of the camera.
    float GetDistance() const { return distance; }
    void UpdateDrawOrder(int drawOrder);
    /// Once a frame: fades the plate out while scenery hides the vehicle from that point, and in again.
    void FadePlate(engine::Vector3 viewpoint);

    /// What its plate covers, relative to the parent's rectangle.
    engine::Rect PlateArea() const;
    /// Whether the other's plate has to give way to this one.
    bool HasPriorityOver(const TankIndicator& other) const;
    /// How far above its own place it is at the moment.
    float Lift() const { return lift; }
    /// Moves it there, smoothly while its plate is seen.
    void LiftTo(float height);

    void RedrawHealthBar(int armor);
    void ShowDamage(int damage);
    void SetupChatMessage(std::string_view message, float showTime);
    void SetupUsedConsumable(std::shared_ptr<engine::Sprite> sprite, float showTime);
    /// Marks who last destroyed the own vehicle.
    void SetIsOffenderForMain(bool isOffender);

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override { HideDamage(); }
    void OnLateFrame() override;

private:
    static constexpr float kDamageSeconds = 1;
    static constexpr float kFadeSeconds = 0.2f;
    static constexpr float kLiftSpeed = 300;  // units of the interface a second

    void OnMainVehicleAppeared(EventId, EventInfo*) { UpdateElements(); }
    void OnFlagSettingsChanged(EventId, EventInfo* info);
    void GetAvatar();
    void HideDamage();
    void HideChatMessage();
    void HideConsumable();

    engine::Handle<engine::UIGroup> plate, mark;
    engine::Handle<SimpleProgressBar> healthBar;
    engine::Handle<engine::UIImage> imgFlag, imgConsumable;
    engine::Handle<Avatar> avatar;
    engine::Handle<engine::SceneObject> killerAim;
    engine::Handle<engine::SceneObject> consumable;  // around imgConsumable; optional
    engine::Handle<engine::Label> lblDamage, lblPlayerName, lblClanName, lblChatMessage;
    float scaleDistance = 50;  // full size up to this depth
    float minScaleRatio = 0.4f;
    float minCameraFOV = 60;  // zoomed in further, it is always at full size
    ColoringOptions coloringOptions;

    IProfile* profile = nullptr;
    Dispatcher::Subscriptions subscriptions;
    engine::Handle<VehicleController> vehicle;
    engine::Handle<engine::UIRect> rect, plateRect;
    engine::Handle<engine::UIGroup> group;
    bool isVisible = false;
    float distance = 0;
    float lift = 0;
};
