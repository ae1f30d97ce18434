/*
 * Holds a map pick-up back for a while after its announcement and shows an effect in its place.
 * Show hides the item and starts a repeated check, which reveals the item once the room's clock
 * has passed the delay.
 */
#include "game/battle/bonuses/MapBonus.h"

#include "engine/content/Template.h"
#include "engine/graphics/Renderer.h"
#include "engine/rooms/RoomClient.h"
#include "game/battle/bonuses/BonusItem.h"
#include "game/util/scene/GraphicsExtensions.h"

using namespace engine;

ENGINE_MEMBERS(MapBonus, engine::Component) {
    members.Required("appearanceEffect", &MapBonus::appearanceEffect);
    members.Field("color", &MapBonus::color);
}

void MapBonus::Show() {
    bonusItem = GetObject().Get<BonusItem>();
    bonusItem->SetVisible(false);
    NewTree tree = appearanceEffect->Copy();
    tree.Root().SetPosition(GetObject().Position());
    effect = tree.Place();
    effect->Get<MeshRenderer>()->Overrides().SetColor(ShaderParam::BaseColor, color);
    CallEvery({this, &MapBonus::CheckAppearance}, 0.5f, 0.5f);
    // An item announced long ago, as for a player who joins late, is revealed at once and not half
    // a second later.
    CheckAppearance();
}

void MapBonus::CheckAppearance() {
    if (RoomClient::Current().NetworkTime() < bonusItem->Info().appearanceTime + MAP_BONUS_APPEARANCE_TIME)
        return;
    CancelAllCalls();
    effect->Destroy();
    // Another client may have revealed it earlier and its player taken it; then it stays hidden
    // here.
    bonusItem->SetVisible(!bonusItem->IsTaken());
}

void MapBonus::OnDestroy() {
    if (effect) effect->Destroy();
}
