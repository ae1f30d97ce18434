#pragma once

#include <memory>
#include <string>

#include "engine/base/Value.h"
#include "game/model/records/Player.h"
#include "game/ports/ISceneLauncher.h"

namespace VQ {
class ILogger;
}

struct Platoon;
using PlatoonPtr = std::shared_ptr<const Platoon>;

/// A battle that one player opens on one map for his friends, who fight on his team.
struct Platoon {
    class Factory {
    public:
        explicit Factory(VQ::ILogger& logger) : logger(logger) {}
        /// Null, and logged, when it names no map.
        PlatoonPtr Create(const engine::Value& dict) const;

    private:
        VQ::ILogger& logger;
    };

    explicit Platoon(const engine::Value& dict);

    /// Whatever the creation time.
    bool operator==(const Platoon& other) const;
    /// None unless MapName is exactly a map's name.
    std::optional<MapId> Map() const;
    std::string ToString() const;

    int ID = 0;
    int RoomLevel = 0;
    std::string MapName;
    std::int64_t CreateTime = 0, ExpirationTime = 0;  // in seconds since 1970
    VQ::Models::PlayerPtr Player;                     // its creator; never null
};
