/*
 * Looks up a vehicle, a camouflage and a decal by id and publishes their sprites and texts to
 * bound views. Show handles the vehicle itself and leaves both paints to ShowPaint, which serves
 * either catalogue.
 */
#include "game/economy/rewards/PaintedVehicleViewModel.h"

#include "game/model/GameData.h"
#include "game/model/catalogue/BodykitData.h"

ENGINE_MEMBERS(PaintedVehicleViewModel, ViewModelBase) {
    members.Property("VehicleSprite", &PaintedVehicleViewModel::VehicleSprite);
    members.Property("VehicleNameString", &PaintedVehicleViewModel::VehicleNameString);
    members.Property("CamouflageBonusSprite", &PaintedVehicleViewModel::CamouflageBonusSprite);
    members.Property("CamouflageBonusOptionsString", &PaintedVehicleViewModel::CamouflageBonusOptionsString);
    members.Property("CamouflageBonusTimeString", &PaintedVehicleViewModel::CamouflageBonusTimeString);
    members.Property("DecalBonusSprite", &PaintedVehicleViewModel::DecalBonusSprite);
    members.Property("DecalBonusOptionsString", &PaintedVehicleViewModel::DecalBonusOptionsString);
    members.Property("DecalBonusTimeString", &PaintedVehicleViewModel::DecalBonusTimeString);
}

template <class Catalogue>
void PaintedVehicleViewModel::ShowPaint(Paint& paint, const std::string& name, AtlasId atlas,
                                        const Catalogue& catalogue, int id) {
    const auto* found = catalogue.Find(id);
    // An unknown id changes nothing: the fields keep what they held, which is empty before the
    // first successful lookup.
    if (!found) return;
    // `name` completes the property's name: "Camouflage" gives "CamouflageBonusSprite". The result
    // must match a name registered above, or the bound view would not hear of the change.
    Set(paint.sprite, {atlas, (*found)->IdString()}, name + "BonusSprite");
    Set(paint.gains, (*found)->GetBonusesText(), name + "BonusOptionsString");
    Set(paint.time, (*found)->FullLifetimeString(), name + "BonusTimeString");
}

void PaintedVehicleViewModel::Show(int vehicleId, int camouflageId, int decalId) {
    if (const auto* vehicle = GameData::vehicleInfos.Find(vehicleId)) {
        Set(vehicleSprite, {AtlasId::TanksPreview, engine::Format("{0:00}", vehicleId)}, "VehicleSprite");
        Set(vehicleName, (*vehicle)->vehicleName, "VehicleNameString");
    }
    ShowPaint(camouflage, "Camouflage", AtlasId::PatternIcons, GameData::patternInfos, camouflageId);
    ShowPaint(decal, "Decal", AtlasId::DecalIcons, GameData::decalInfos, decalId);
}
