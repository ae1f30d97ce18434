/*
 * Registers the fields of the box widgets with the engine. Each entry names the direct component
 * base of its class, in step with the inheritance in the header.
 */
#include "game/hangar/shops/ActionBoxWidgets.h"

ENGINE_MEMBERS(HangarBuyingBox, engine::Component) {
    // Not required, because HangarRentingBox inherits this field and shows no price.
    members.Field("priceRenderer", &HangarBuyingBox::priceRenderer);
}
ENGINE_MEMBERS(HangarSaleBuyingBox, HangarBuyingBox) {
    members.Required("oldPriceRenderer", &HangarSaleBuyingBox::oldPriceRenderer);
}
ENGINE_MEMBERS(HangarRentBox, HangarBuyingBox) {
    members.Required("lblStatsText", &HangarRentBox::lblStatsText);
}
ENGINE_MEMBERS(HangarSaleRentBox, HangarRentBox) {
    members.Required("oldPriceRenderer", &HangarSaleRentBox::oldPriceRenderer);
}
ENGINE_MEMBERS(HangarRentingBox, HangarRentBox) {
    members.Required("progressBar", &HangarRentingBox::progressBar);
    members.Required("lblRemainingTime", &HangarRentingBox::lblRemainingTime);
}
ENGINE_MEMBERS(HangarInaccessibleBox, engine::Component) {
    members.Required("lblLevel", &HangarInaccessibleBox::lblLevel);
}
