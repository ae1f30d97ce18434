#pragma once

#include "engine/base/Value.h"

/// The matchmaking rules, from the server's options.
class IMatchmakerSettings {
public:
    virtual ~IMatchmakerSettings() = default;
    /// Null logs an error and keeps the previous rules.
    virtual void SetMatchmakerRules(const engine::Value& rules) = 0;
    /// Lower-case country codes.
    virtual void SetSpecialCountries(const engine::Value& countries) = 0;
};
