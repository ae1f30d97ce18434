// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/base/Value.h"
#include "engine/services/Factory.h"

/// Some players who go to battle together.
class Platoon {
public:
    using Factory = engine::Factory<Platoon, engine::Value>;

    explicit Platoon(engine::Value description) : description(std::move(description)) {}

    const engine::Value description;  // as the server gives it
    std::string mapName;
    std::int64_t expirationTime = 0;
};
