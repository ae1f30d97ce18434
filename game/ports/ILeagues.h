#pragma once

#include "engine/base/Value.h"

/// The leagues, from the server's options.
class ILeagues {
public:
    virtual ~ILeagues() = default;
    virtual void Load(const engine::Value& options) = 0;  // null changes nothing
};
