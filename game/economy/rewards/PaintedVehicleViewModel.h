/*
 * Declares the view model for a painted vehicle. Show fills it from three ids, and the getters
 * return references to the stored values, which bound views read by property name.
 */
#pragma once

#include "game/ui/binding/SpriteEntity.h"
#include "game/ui/binding/ViewModelBase.h"

/// A vehicle that comes with a camouflage and a decal. What the catalogues lack stays empty.
class PaintedVehicleViewModel : public ViewModelBase {
    ENGINE_CLASS(PaintedVehicleViewModel)
public:
    // May be called again for another vehicle; each of the three ids is looked up on its own, so
    // one unknown id does not hold back the others.
    void Show(int vehicleId, int camouflageId, int decalId);

    const SpriteEntity& VehicleSprite() const { return vehicleSprite; }
    const std::string& VehicleNameString() const { return vehicleName; }
    const SpriteEntity& CamouflageBonusSprite() const { return camouflage.sprite; }
    const std::string& CamouflageBonusOptionsString() const { return camouflage.gains; }
    const std::string& CamouflageBonusTimeString() const { return camouflage.time; }
    const SpriteEntity& DecalBonusSprite() const { return decal.sprite; }
    const std::string& DecalBonusOptionsString() const { return decal.gains; }
    const std::string& DecalBonusTimeString() const { return decal.time; }

private:
    // The same three values for either kind of paint, so that one method can fill both.
    struct Paint {
        SpriteEntity sprite;
        std::string gains, time;
    };
    template <class Catalogue>
    void ShowPaint(Paint& paint, const std::string& name, AtlasId atlas, const Catalogue& catalogue, int id);

    SpriteEntity vehicleSprite;
    std::string vehicleName;
    Paint camouflage, decal;
};
