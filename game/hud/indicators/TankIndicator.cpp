/*
 * Pins an indicator to its vehicle's point on the screen each late frame and sizes it by depth.
 * What the player sees depends on three layers: SetHidden switches the whole object, OnLateFrame
 * sets the group's opacity by whether the point is in view, and FadePlate fades plate and mark by
 * sight. FadePlate and LiftTo are driven from outside, with PlateArea and HasPriorityOver to
 * compare plates by the scale and depth found in OnLateFrame. Init binds the indicator to a
 * vehicle and clears what an earlier one left, so one object can serve several in turn.
 */
#include "game/hud/indicators/TankIndicator.h"

#include <algorithm>

#include "engine/graphics/Camera.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "engine/scene/World.h"
#include "game/app/Events.h"
#include "game/battle/BattleController.h"
#include "game/battle/map/Sight.h"
#include "game/model/IProfile.h"
#include "game/services/avatars/Avatar.h"
#include "game/ui/widgets/SimpleProgressBar.h"
#include "game/vehicle/VehicleController.h"

ENGINE_MEMBERS(TankIndicator::ColoringOptions::StatusColor) {
    members.Field("status", &StatusColor::status);
    members.Field("color", &StatusColor::color);
}

ENGINE_MEMBERS(TankIndicator::ColoringOptions) {
    members.Field("graphics", &ColoringOptions::graphics);
    members.Field("statusColors", &ColoringOptions::statusColors);
}

ENGINE_MEMBERS(TankIndicator, engine::Component) {
    members.Required("plate", &TankIndicator::plate);
    members.Required("mark", &TankIndicator::mark);
    members.Required("healthBar", &TankIndicator::healthBar);
    members.Required("imgFlag", &TankIndicator::imgFlag);
    members.Required("avatar", &TankIndicator::avatar);
    members.Required("killerAim", &TankIndicator::killerAim);
    members.Field("consumable", &TankIndicator::consumable);
    members.Required("imgConsumable", &TankIndicator::imgConsumable);
    members.Required("lblDamage", &TankIndicator::lblDamage);
    members.Required("lblPlayerName", &TankIndicator::lblPlayerName);
    members.Required("lblClanName", &TankIndicator::lblClanName);
    members.Required("lblChatMessage", &TankIndicator::lblChatMessage);
    members.Field("scaleDistance", &TankIndicator::scaleDistance);
    members.Field("minScaleRatio", &TankIndicator::minScaleRatio);
    members.Field("minCameraFOV", &TankIndicator::minCameraFOV);
    members.Field("coloringOptions", &TankIndicator::coloringOptions);
    members.Service(&TankIndicator::profile);
}

namespace {

// The viewport with a margin, so that an indicator slides out of view instead of vanishing at the edge.
constexpr engine::Rect viewRect = {-0.1f, -0.1f, 1.2f, 1.2f};

}  // namespace

void TankIndicator::ColoringOptions::UpdateColors(Status statusToSet) const {
    const auto entry = std::ranges::find(statusColors, statusToSet, &StatusColor::status);
    for (const auto& graphic : graphics)
        graphic->SetColor(entry == statusColors.end() ? engine::Color::White() : entry->color);
}

void TankIndicator::OnCreate() {
    subscriptions.Add(EventId::MainVehicleAppeared, {this, &TankIndicator::OnMainVehicleAppeared});
    subscriptions.Add(EventId::FlagSettingsChanged, {this, &TankIndicator::OnFlagSettingsChanged});
    rect = GetObject().Get<engine::UIRect>();
    plateRect = plate->GetObject().Get<engine::UIRect>();
    group = GetObject().Get<engine::UIGroup>();
    if (!consumable) consumable = imgConsumable->GetObject();
}

// Nothing is seen until it has found its place.
void TankIndicator::OnEnable() {
    for (const auto& part : {group, plate, mark})
        part->SetOpacity(0);
}

void TankIndicator::Init(VehicleController& target, std::shared_ptr<engine::Sprite> flag) {
    // HideConsumable below needs the holder that OnCreate may have to fill in, so creation can't
    // wait.
    GetObject().CreateNow();
    vehicle = target;
    lblClanName->GetObject().SetActive(!target.data.clanName.empty());
    lblClanName->SetText(target.data.clanName);
    UpdateElements();
    if (flag) imgFlag->SetSprite(std::move(flag));
    SetIsOffenderForMain(false);
    // Hide calls still pending for the previous vehicle would otherwise cut short what is shown
    // for the new one.
    CancelAllCalls();
    HideDamage();
    HideChatMessage();
    HideConsumable();
}

VehicleController* TankIndicator::Vehicle() const {
    return vehicle.Get();
}

void TankIndicator::UpdateElements() {
    if (!vehicle) return;
    // While the own vehicle is missing, everybody is coloured as an enemy; OnMainVehicleAppeared
    // runs this again.
    const bool isFriend = BattleController::MyVehicle() && vehicle->IsMainsFriend();
    coloringOptions.UpdateColors(isFriend ? ColoringOptions::Status::Friend : ColoringOptions::Status::Enemy);

    const AvatarOption option = profile->AvatarOption();
    const bool showsFlags = option == AvatarOption::ShowEverything || option == AvatarOption::ShowOnlyFlags;
    imgFlag->GetObject().SetActive(showsFlags && !vehicle->data.hideMyFlag);
    if (option == AvatarOption::ShowEverything || option == AvatarOption::ShowOnlyAvatars)
        GetAvatar();
    else
        avatar->Show(false);
    lblPlayerName->SetText(vehicle->data.playerName);
}

void TankIndicator::GetAvatar() {
    avatar->Init(VQ::Models::Player::Create(vehicle->data.socialPlatform, vehicle->data.socialUID), profile);
}

void TankIndicator::OnFlagSettingsChanged(EventId, EventInfo* info) {
    if (vehicle && info->As<PlayerEvent>().playerId == vehicle->PlayerId()) UpdateElements();
}

void TankIndicator::OnLateFrame() {
    const engine::Camera* const camera = engine::Camera::Main();
    if (!vehicle || !camera) return;
    const engine::Vector3 point = camera->WorldToViewport(vehicle->IndicatorPointPosition());
    const engine::Vector2 anchor = {point.x, point.y};
    // A point behind the camera can also project into the rectangle, hence the test of the depth,
    // which also keeps zero out of the division below.
    isVisible = point.z > 0 && viewRect.Contains(anchor);
    group->SetOpacity(isVisible ? 1 : 0);
    if (!isVisible) return;

    distance = point.z;
    rect->SetAnchors(anchor, anchor);
    // With the defaults a tank at depth 40 has full size, at 100 it has 50 / 100 = 0.5, and from
    // 125 on it stays at 0.4.
    const float scale =
        camera->fieldOfView < minCameraFOV ? 1 : std::clamp(scaleDistance / distance, minScaleRatio, 1.f);
    GetObject().SetLocalScale({scale, scale, 1});
}

// The vehicle must exist, which the caller checks. The own vehicle's target counts as in sight
// even behind scenery, and a friendly bot that is aimed at swaps its mark for the plate.
void TankIndicator::FadePlate(engine::Vector3 viewpoint) {
    const VehicleController* const me = BattleController::MyVehicle();
    const bool isAimedAt = me && me->Target() == vehicle.Get();
    const bool isMarked = me && vehicle->IsMainsFriend() && vehicle->IsBot() && !isAimedAt;
    const bool isInSight = isAimedAt || !IsHidden(viewpoint, vehicle->IndicatorPointPosition());
    // The share of a whole fade that fits in this frame: 0.05 seconds of 0.2 change the opacity by
    // 0.25.
    const float step = engine::World::Current().DeltaTime() / kFadeSeconds;
    const auto fade = [&](engine::UIGroup& part, bool isShown) {
        part.SetOpacity(engine::MoveTowards(part.Opacity(), isShown ? 1 : 0, step));
    };
    fade(*plate, isInSight && !isMarked);
    fade(*mark, isInSight && isMarked);
}

bool TankIndicator::Hidden() const {
    // The group starts at zero in OnEnable, so a fresh indicator counts as hidden until
    // OnLateFrame finds it in view.
    return !GetObject().IsActive() || group->Opacity() < 1;
}

void TankIndicator::SetHidden(bool hidden) {
    GetObject().SetActive(!hidden);
    HideDamage();
}

void TankIndicator::UpdateDrawOrder(int drawOrder) {
    // The order was worked out some steps earlier, and the indicator may have left the view since.
    if (isVisible) GetObject().SetSiblingIndex(drawOrder);
}

// A lifted plate keeps a margin and counts as farther away, or two tanks side by side would make it hop up and down.
engine::Rect TankIndicator::PlateArea() const {
    // The local position includes the present lift. A plate of 100 by 20 at scale 0.5 covers 50 by
    // 10, and 58 by 18 once it is lifted.
    const float margin = lift > 0 ? 4 : 0, scale = GetObject().LocalScale().x;
    const engine::Rect area = plateRect->LocalRect();
    const engine::Vector3 pivot = GetObject().LocalPosition() + plate->GetObject().LocalPosition() * scale;
    return {pivot.x + area.x * scale - margin, pivot.y + area.y * scale - margin,
            area.width * scale + 2 * margin, area.height * scale + 2 * margin};
}

// Lifted at depth 40 it counts as 60 and yields to a resting one at 50, although it would win if
// both rested. The comparison is strict, so no indicator outranks itself.
bool TankIndicator::HasPriorityOver(const TankIndicator& other) const {
    const auto depth = [](const TankIndicator& indicator) {
        return indicator.distance * (indicator.lift > 0 ? 1.5f : 1);
    };
    return !Hidden() && plate->Opacity() > 0 && depth(*this) < depth(other);
}

void TankIndicator::LiftTo(float height) {
    const float step = kLiftSpeed * engine::World::Current().DeltaTime();
    // A plate nobody sees jumps to its height, so that it fades in at the right place. A seen one
    // needs 0.1 seconds for 30 units.
    lift = plate->Opacity() > 0 ? engine::MoveTowards(lift, height, step) : height;
    rect->SetAnchoredPosition({0, lift});
}

void TankIndicator::RedrawHealthBar(int armor) {
    // A maximum of zero leaves the bar as it was. The casts keep the fraction: 150 of 600 gives
    // 0.25, not 0.
    if (vehicle && vehicle->MaxArmor() > 0)
        healthBar->SetProgress(static_cast<float>(armor) / static_cast<float>(vehicle->MaxArmor()));
}

void TankIndicator::ShowDamage(int damage) {
    lblDamage->SetText(std::to_string(damage));
    HideDamage();  // so that its animation starts again
    lblDamage->GetObject().SetActive(true);
    // With hits at 0 and 0.8 seconds, the first call would hide the second number at 1.0;
    // cancelled, it leaves the number up until 1.8.
    CancelCall({this, &TankIndicator::HideDamage});
    CallLater({this, &TankIndicator::HideDamage}, kDamageSeconds);
}

void TankIndicator::SetupChatMessage(std::string_view message, float showTime) {
    lblChatMessage->SetText(message);
    lblChatMessage->GetObject().SetActive(true);
    CallLater({this, &TankIndicator::HideChatMessage}, showTime);
}

void TankIndicator::SetupUsedConsumable(std::shared_ptr<engine::Sprite> sprite, float showTime) {
    imgConsumable->SetSprite(std::move(sprite));
    consumable->SetActive(true);
    CallLater({this, &TankIndicator::HideConsumable}, showTime);
}

void TankIndicator::SetIsOffenderForMain(bool isOffender) {
    killerAim->SetActive(isOffender);
}

void TankIndicator::HideDamage() {
    lblDamage->GetObject().SetActive(false);
}

void TankIndicator::HideChatMessage() {
    lblChatMessage->GetObject().SetActive(false);
}

void TankIndicator::HideConsumable() {
    consumable->SetActive(false);
}
