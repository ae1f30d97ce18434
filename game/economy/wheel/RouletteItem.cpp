/*
 * Places one prize sector on the wheel and keeps its picture and amount level while the wheel
 * turns beneath them.
 */
#include "game/economy/wheel/RouletteItem.h"

#include "engine/base/Log.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/state/BgChanger.h"

using namespace engine;

ENGINE_MEMBERS(RouletteItem, engine::Component) {
    members.Required("image", &RouletteItem::image);
    members.Required("lblAmount", &RouletteItem::lblAmount);
    members.Required("upright", &RouletteItem::upright);
    members.Required("bgChanger", &RouletteItem::bgChanger);
}

void RouletteItem::Initialize(const RoulettItemInfo& info, const std::shared_ptr<Sprite>& sprite) {
    // Stored first, because AngleOffset and ShowAmount read it.
    data = info;
    GetObject().SetName(Format("Item_{0:00}", info.sector));
    // Sector 1 is set at 60 degrees, sector 2 at 0 and sector 3 at -60.
    GetObject().SetLocalRotation(Quaternion::Euler({0, 0, kSectorAngle - AngleOffset()}));
    bgChanger->SetBg(std::string(NameOf(info.bgType)));
    ShowAmount();
    Localizer::TextsChanged.Add(this, &RouletteItem::ShowAmount);  // it may name hours
    image->SetSprite(sprite);
    image->GetObject().SetActive(sprite != nullptr);
    if (!sprite) LogError("Sprite {0} not found in Atlases", info.entity->Sprite().SpriteName);

    // Every prize is drawn above every sector.
    upright->SetParent(GetObject().Parent());
    GetObject().SetAsFirstChild();
}

// The upright part still turns with the wheel as its parent, so its world rotation is undone after
// the frame's movement.
void RouletteItem::OnLateFrame() {
    if (upright->Rotation() != Quaternion()) upright->SetRotation(Quaternion());
}
