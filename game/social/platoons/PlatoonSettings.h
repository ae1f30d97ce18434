// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/model/Price.h"
#include "game/ports/IPlatoonSettings.h"

class PlatoonSettings : public IPlatoonSettings {
public:
    void Load(const engine::Value& options) override;

    bool Enabled = false;
    std::int64_t Lifetime = 0;  // in seconds
    int RoomLevel = 0;
    VQ::Price Price;  // of a new platoon
};
