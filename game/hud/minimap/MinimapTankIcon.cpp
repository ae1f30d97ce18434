/*
 * Moves an icon to its vehicle's place on the minimap in each late frame, with an offset and scale
 * that all icons share. Setup makes one of two kinds: the own icon gets a turret and turns, while
 * the others get a sprite in the friend or enemy colour and stay upright. A set turretRect is what
 * tells them apart later.
 */
#include "game/hud/minimap/MinimapTankIcon.h"

#include "engine/content/Template.h"
#include "engine/interface/UIImage.h"
#include "engine/interface/UIRect.h"
#include "game/model/GameData.h"
#include "game/vehicle/VehicleController.h"

ENGINE_MEMBERS(MinimapTankIcon, engine::Component) {
    members.Required("turretTemplate", &MinimapTankIcon::turretTemplate);
    members.Required("icoEntity", &MinimapTankIcon::icoEntity);
    members.Field("friendColor", &MinimapTankIcon::friendColor);
    members.Field("enemyColor", &MinimapTankIcon::enemyColor);
    members.Required("chatMessageWrapper", &MinimapTankIcon::chatMessageWrapper);
    members.Required("attackerWrapper", &MinimapTankIcon::attackerWrapper);
}

namespace {

// North is up, and a positive yaw turns clockwise.
engine::Quaternion HeadingOf(const engine::SceneObject& object) {
    // Only the yaw is used, so slopes do not matter. A vehicle facing east has a yaw of 90 and
    // gets a z rotation of -90, a quarter turn clockwise.
    return engine::Quaternion::Euler(0, 0, -object.EulerAngles().y);
}

}  // namespace

// Being static, the values also reach icons that already exist, at their next OnLateFrame.
void MinimapTankIcon::SetupMap(engine::Vector2 worldOffset, engine::Vector2 unitsPerMetre) {
    offset = worldOffset;
    scale = unitsPerMetre;
}

void MinimapTankIcon::Setup(VehicleController& vehicle) {
    player = vehicle;
    HideChatMessage();
    SetIsAttacker(false);
    if (vehicle.IsMain()) {
        turretRect = turretTemplate->Copy().Place(&GetObject());
        return;
    }
    auto& image = *GetObject().Get<engine::UIImage>();
    image.SetSprite(icoEntity);
    image.SetColor(vehicle.IsMainsFriend() ? friendColor : enemyColor);
}

bool MinimapTankIcon::Follows(const VehicleController& vehicle) const {
    // Compares the object and not the player, so a new vehicle of the same player does not match.
    return player == &vehicle;
}

void MinimapTankIcon::OnLateFrame() {
    // Once the vehicle is gone the icon stays where it was last.
    if (!player) return;
    const engine::Vector3 position = player->GetObject().Position();
    // The second component of offset and scale belongs to the world's z; the height is left out.
    engine::UIRect::Of(*this).SetAnchoredPosition(
        {(position.x + offset.x) * scale.x, (position.z + offset.y) * scale.y});
    if (!turretRect) return;
    GetObject().SetRotation(HeadingOf(player->GetObject()));
    // The turret is turned after the icon, its parent, whose rotation carries it along.
    if (const engine::SceneObject* turret = player->Turret()) turretRect->SetRotation(HeadingOf(*turret));
}

bool MinimapTankIcon::IsVisible() const {
    return GetObject().IsActive();
}

void MinimapTankIcon::SetActive(bool active) {
    GetObject().SetActive(active);
}

void MinimapTankIcon::SetIsAttacker(bool isAttacker) {
    attackerWrapper->SetActive(isAttacker);
}

void MinimapTankIcon::SetupChatMessage() {
    chatMessageWrapper->SetActive(true);
    // Drops the pending hide of an earlier message, which would otherwise cut the new one short.
    // It cancels all delayed calls of this component, so any other call added here would be lost
    // too.
    CancelAllCalls();
    CallLater({this, &MinimapTankIcon::HideChatMessage},
              static_cast<float>(GameData::battleChatPanelItemLiveTime));
}

void MinimapTankIcon::HideChatMessage() {
    chatMessageWrapper->SetActive(false);
}
