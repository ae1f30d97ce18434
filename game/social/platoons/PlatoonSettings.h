#pragma once

#include <optional>

#include "game/model/Price.h"
#include "game/ports/IPlatoonSettings.h"

/// The options section "Platoons".
class PlatoonSettings : public IPlatoonSettings {
public:
    /// Without the section nothing changes.
    void Load(const engine::Value& options) override;

    bool Enabled = false;
    std::int64_t LifeTime = 0;  // in seconds
    int RoomLevel = 0;
    std::optional<VQ::Price> Price;  // without one no platoon can be created
};
