/*
 * Answers three questions about the extra models of a vehicle: which are listed for it, whether
 * each is switched on, and which object carries it. The settings give the list by vehicle id; each
 * entry then decides for itself through IsEnabled and GetParent. Nothing is created here, and no
 * state changes.
 */
#include "game/vehicle/bodykits/SpecialObjects.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "game/ports/IBankModel.h"

using engine::SceneObject;

ENGINE_MEMBERS(SpecialObject) {
    members.Field("bundleName", &SpecialObject::bundleName);
    members.Field("includeVehicleTemplateName", &SpecialObject::includeVehicleTemplateName);
    members.Field("parentType", &SpecialObject::parentType);
    members.Field("activationType", &SpecialObject::activationType);
    members.Field("activationKey", &SpecialObject::activationKey);
}
ENGINE_MEMBERS(SpecialObjectsSettings::VehicleObjectsPair) {
    members.Field("vehicleId", &VehicleObjectsPair::vehicleId);
    members.Field("specialObjects", &VehicleObjectsPair::specialObjects);
}
ENGINE_MEMBERS(SpecialObjectsSettings, engine::Asset) {
    members.Field("objectsToVehicles", &SpecialObjectsSettings::objectsToVehicles);
}

// activationKey counts only for OfferCheckboxes. The switch has no default: a stored value outside
// the enum falls through to the log and leaves the model off.
bool SpecialObject::IsEnabled(const IBankModel& bank) const {
    switch (activationType) {
        case ActivationType::AlwaysActive:
            return true;
        case ActivationType::OfferCheckboxes:
            return CheckOfferCheckboxes(bank, activationKey);
    }
    engine::LogError("Unknown activation type '{0}'! Disabling '{1}'.", activationType, bundleName);
    return false;
}

// A key that the bank doesn't list counts as off, just like one that is listed as false.
bool SpecialObject::CheckOfferCheckboxes(const IBankModel& bank, std::string_view key) {
    const bool* isOn = bank.OfferCheckboxes().Find(key);
    return isOn && *isOn;
}

// Hands back the chosen pointer unchecked, so a null turret comes back as null. An unknown type
// falls back to the root, unlike in IsEnabled, where it disables the model.
SceneObject* SpecialObject::GetParent(SceneObject* root, SceneObject* body, SceneObject* turret) const {
    switch (parentType) {
        case ParentType::Root:
            return root;
        case ParentType::Body:
            return body;
        case ParentType::Turret:
            return turret;
    }
    engine::LogError("Unknown parent type '{0}'! Root chosen.", parentType);
    return root;
}

// The pointer leads into objectsToVehicles and holds only as long as that vector isn't changed. A
// vehicle listed with no objects gives an empty list, not null.
const std::vector<SpecialObject>* SpecialObjectsSettings::GetObjectsByVehicleIdOrDefault(
    int vehicleId) const {
    const auto found = std::ranges::find(objectsToVehicles, vehicleId, &VehicleObjectsPair::vehicleId);
    return found == objectsToVehicles.end() ? nullptr : &found->specialObjects;
}
