#pragma once

#include <string>

#include "engine/base/Enum.h"
#include "game/model/records/League.h"

class JsonPrefs;

namespace VQ::Models {

/// An empty name means no clan.
struct Clan {
    ENGINE_NESTED_ENUM(Rank, None = 0, Commander = 1, Fighter = 2)

    /// Parses the server's clan object; missing fields keep their defaults.
    static Clan Create(const JsonPrefs& prefs);
    /// The name of its sprite: Image, or the first number in a longer Image.
    std::string EmblemName() const;
    std::string ToString() const;

    int Id = 0;
    std::string Name, Slogan, Image;
    int Place = 0, Score = 0, MembersCount = 0;
    ::League League = ::League::None;
    ::League LastLeague = ::League::None;
    Rank PlayerRank = Rank::None;  // the player's rank in the clan

    /// Ignores the player's rank.
    friend bool operator==(const Clan& a, const Clan& b) {
        return a.Id == b.Id && a.Name == b.Name && a.Slogan == b.Slogan && a.Place == b.Place &&
               a.Score == b.Score && a.MembersCount == b.MembersCount && a.Image == b.Image &&
               a.League == b.League && a.LastLeague == b.LastLeague;
    }
};

}  // namespace VQ::Models
