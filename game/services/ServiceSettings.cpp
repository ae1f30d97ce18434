/*
 * Looks up the ids of the game in a two-level table: first the service, then the field within it.
 * The table is a list of records registered with the engine, and the first instance created
 * publishes itself through a static handle. Reading a missing entry logs an error and gives an
 * empty result, while writing one throws.
 */
#include "game/services/ServiceSettings.h"

#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"

ENGINE_MEMBERS(ServiceSettings::Field) {
    members.Field("name", &Field::name);
    members.Field("value", &Field::value);
}
ENGINE_MEMBERS(ServiceSettings::Service) {
    members.Field("name", &Service::name);
    members.Field("fields", &Service::fields);
}
ENGINE_MEMBERS(ServiceSettings, engine::Component) {
    members.Field("services", &ServiceSettings::services);
}

void ServiceSettings::OnCreate() {
    // The first instance keeps the handle; a later one leaves it alone and removes its own object.
    if (Services)
        GetObject().Destroy();
    else
        Services = this;
}

// Searches from the front, so the first of two entries with the same name wins. The result points
// into the list and is valid only while the list is not changed.
const ServiceSettings::Service* ServiceSettings::operator[](ServiceSettingsKeys::Service service) const {
    for (const Service& entry : services) {
        if (entry.name == service) return &entry;
    }
    engine::LogError(
        "Service {0} doesn't exist in ServiceSettings! You may have to set it in ServiceSettings template!",
        service);
    return nullptr;
}

std::string ServiceSettings::Get(ServiceSettingsKeys::Service service,
                                 ServiceSettingsKeys::Field field) const {
    const Service* entry = (*this)[service];
    // A missing service ends the lookup here, so one error is logged and not a second one for the
    // field.
    return entry ? (*entry)[field] : "";
}

std::string ServiceSettings::Service::operator[](ServiceSettingsKeys::Field field) const {
    for (const Field& entry : fields) {
        if (entry.name == field) return entry.value;
    }
    engine::LogError(
        "Field {0} doesn't exist in ServiceSettings!You may have to set it in ServiceSettings template!",
        field);
    return "";
}

void ServiceSettings::Service::Set(ServiceSettingsKeys::Field field, std::string value) {
    for (Field& entry : fields) {
        if (entry.name != field) continue;
        entry.value = std::move(value);
        return;
    }
    // Set changes existing fields but does not add new ones.
    throw engine::Error(engine::Format("the service {0} has no field {1}", name, field));
}
