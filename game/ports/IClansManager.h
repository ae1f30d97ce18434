#pragma once

#include <optional>

#include "engine/base/Value.h"
#include "game/model/records/Clan.h"

class IClansManager {
public:
    virtual ~IClansManager() = default;
    /// The clan that the server describes; none for an empty table.
    virtual std::optional<VQ::Models::Clan> ClanInfoFromDict(const engine::Value& description) const = 0;
    /// The page of the player's clan, or the search for one.
    virtual void OpenClansWebPage() = 0;
};
