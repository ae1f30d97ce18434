/*
 * Registers the click handler with the engine under the name "OnClick".
 */
#include "game/services/ads/TapjoyItem.h"

ENGINE_MEMBERS(TapjoyItem, engine::Component) {
    members.Operation("OnClick", &TapjoyItem::OnClick);
}
