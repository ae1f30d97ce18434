#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace ServiceSettingsKeys {
ENGINE_ENUM(Service, StageAds = 0, GooglePlayGames = 1, Steam = 2)
ENGINE_ENUM(Field, GameID = 0, RewardedZoneKey = 1, GettingGoldEventKey = 2, GettingSilverEventKey = 3,
            SpendingGoldEventKey = 4, SpendingSilverEventKey = 5, AppId = 6)
}  // namespace ServiceSettingsKeys

/// The ids of this game at the outside services.
class ServiceSettings : public engine::Component {
    ENGINE_CLASS(ServiceSettings)
public:
    struct Field {
        ENGINE_RECORD(Field)
        ServiceSettingsKeys::Field name = {};
        std::string value;
    };
    struct Service {
        ENGINE_RECORD(Service)
        /// Empty, with a logged error, when there is no such field.
        std::string operator[](ServiceSettingsKeys::Field field) const;
        /// Throws when there is no such field.
        void Set(ServiceSettingsKeys::Field field, std::string value);

        ServiceSettingsKeys::Service name = {};
        std::vector<Field> fields;
    };

    /// The live table; a second one destroys its own object.
    inline static engine::Handle<ServiceSettings> Services;

    /// Null, with a logged error, when there is no such service.
    const Service* operator[](ServiceSettingsKeys::Service service) const;
    /// Both lookups in one; empty when either fails.
    std::string Get(ServiceSettingsKeys::Service service, ServiceSettingsKeys::Field field) const;

    std::vector<Service> services;

protected:
    void OnCreate() override;
};
