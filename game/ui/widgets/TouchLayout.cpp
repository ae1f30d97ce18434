/*
 * Replaces position, size and spacing once, on creation, and only on a mobile platform.
 */
#include "game/ui/widgets/TouchLayout.h"

#include "engine/interface/Layout.h"
#include "engine/interface/UIRect.h"
#include "game/model/GameData.h"

ENGINE_MEMBERS(TouchLayout, engine::Component) {
    members.Field("position", &TouchLayout::position);
    members.Field("size", &TouchLayout::size);
    members.Field("spacing", &TouchLayout::spacing);
}

void TouchLayout::OnCreate() {
    if (!GameData::IsMobilePlatform()) return;
    engine::UIRect& rect = engine::UIRect::Of(*this);
    if (position != engine::Vector2()) rect.SetAnchoredPosition(position);
    if (size != engine::Vector2()) rect.SetSizeDelta(size);
    // The layout is looked up only for a spacing other than 0, so an object without a LinearLayout
    // must leave the field at 0.
    if (spacing != 0) GetObject().Get<engine::LinearLayout>()->spacing = spacing;
}
