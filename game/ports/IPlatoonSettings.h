#pragma once

#include "engine/base/Value.h"

/// The rules of platoons; from the server's options.
class IPlatoonSettings {
public:
    virtual ~IPlatoonSettings() = default;
    virtual void Load(const engine::Value& options) = 0;  // null changes nothing
};
