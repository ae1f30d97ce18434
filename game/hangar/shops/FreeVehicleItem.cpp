/*
 * Writes the camouflage gain as a whole percentage, cutting off the fraction: 12.7 reads "+12%".
 */
#include "game/hangar/shops/FreeVehicleItem.h"

#include "engine/base/Format.h"
#include "game/model/GameData.h"

ENGINE_MEMBERS(FreeVehicleItem, engine::Component) {
    members.Required("lblGain", &FreeVehicleItem::lblGain);
}

void FreeVehicleItem::Initialize() {
    lblGain->SetText(engine::Format("+{0}%", engine::TruncateToInt(GameData::FreeVehicleCamoGain)));
}
