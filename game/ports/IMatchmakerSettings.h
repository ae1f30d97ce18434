#pragma once

#include "engine/base/Value.h"

/// By which rules players are matched; from the server's options.
class IMatchmakerSettings {
public:
    virtual ~IMatchmakerSettings() = default;
    /// None is reported, and the earlier rules stay.
    virtual void SetMatchmakerRules(const engine::Value& rules) = 0;
    /// Lower-case country codes.
    virtual void SetSpecialCountries(const engine::Value& countries) = 0;
};
