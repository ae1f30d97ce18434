// Extra models that particular vehicles carry, always or during a promotion.
#pragma once

#include <string>
#include <vector>

#include "engine/content/Asset.h"

class IBankModel;
namespace engine {
class SceneObject;
}

struct SpecialObject {
    ENGINE_RECORD(SpecialObject)
    ENGINE_NESTED_ENUM(ParentType, Root, Body, Turret)
    ENGINE_NESTED_ENUM(ActivationType, AlwaysActive, OfferCheckboxes)

    bool IsEnabled(const IBankModel& bank) const;
    /// Whether the server has that switch of the offers on.
    static bool CheckOfferCheckboxes(const IBankModel& bank, std::string_view key);
    /// The one of the three that carries it.
    engine::SceneObject* GetParent(engine::SceneObject* root, engine::SceneObject* body,
                                   engine::SceneObject* turret) const;

    std::string bundleName;                   // its template in the bundle "specialobjects"
    bool includeVehicleTemplateName = false;  // before that name: "05_VL2" + "_flag"
    ParentType parentType = ParentType::Root;
    ActivationType activationType = ActivationType::AlwaysActive;
    std::string activationKey;
};

class SpecialObjectsSettings : public engine::Asset {
    ENGINE_CLASS(SpecialObjectsSettings)
public:
    struct VehicleObjectsPair {
        ENGINE_RECORD(VehicleObjectsPair)
        int vehicleId = 0;
        std::vector<SpecialObject> specialObjects;
    };

    /// Those of the first entry for the vehicle; null when it has none.
    const std::vector<SpecialObject>* GetObjectsByVehicleIdOrDefault(int vehicleId) const;

    std::vector<VehicleObjectsPair> objectsToVehicles;
};
