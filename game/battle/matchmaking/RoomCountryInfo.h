#pragma once

#include <array>
#include <cstddef>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Value.h"

namespace Matchmaking {

/// Which country one team of a room plays for.
class RoomCountryInfo {
public:
    RoomCountryInfo() = default;
    RoomCountryInfo(std::string countryName, int players)
        : countryName(std::move(countryName)), players(players) {}
    /// The same with more players, or fewer.
    RoomCountryInfo(const RoomCountryInfo& other, int change)
        : RoomCountryInfo(other.countryName, other.players + change) {}

    /// Whether the team is still free for any country.
    bool IsShared() const { return countryName.empty(); }
    std::string ToString() const;

    /// The room property COUNTRY_INFO: a record for each team.
    using Teams = std::array<RoomCountryInfo, 2>;
    /// None when the property is missing or malformed.
    static std::optional<Teams> ReadTeams(const engine::Value& roomProperties);
    static engine::Value ToValue(const Teams& teams);

    /// An engine::Error for a name that is longer than a country's code.
    static std::vector<std::byte> Serialize(const RoomCountryInfo& record);
    /// An engine::Error for damaged bytes.
    static std::shared_ptr<RoomCountryInfo> Deserialize(std::span<const std::byte> bytes);

    std::string countryName;  // of two letters, "**" for a team of several countries, or empty
    int players = 0;
};

}  // namespace Matchmaking
