#pragma once

#include "engine/base/Value.h"

/// Which leagues there are; from the server's options.
class ILeagues {
public:
    virtual ~ILeagues() = default;
    virtual void Load(const engine::Value& options) = 0;  // none changes nothing
};
