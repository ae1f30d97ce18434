/*
 * Builds a clan record from the server's object, finds the sprite for its emblem and writes a
 * short JSON summary of it. Leagues arrive as numbers but the rank as a name, and a name that
 * isn't known gives Rank::None.
 */
#include "game/model/records/Clan.h"

#include "engine/base/Json.h"
#include "game/util/JsonPrefs.h"

namespace VQ::Models {

Clan Clan::Create(const JsonPrefs& prefs) {
    return {.Id = prefs.ValueInt("id"),
            .Name = prefs.ValueString("name"),
            .Slogan = prefs.ValueString("slogan"),
            .Image = prefs.ValueString("image"),
            .Place = prefs.ValueInt("place"),
            .Score = prefs.ValueInt("score"),
            .MembersCount = prefs.ValueInt("membersCount"),
            .League = static_cast<::League>(prefs.ValueInt("league")),
            .LastLeague = static_cast<::League>(prefs.ValueInt("lastLeague")),
            .PlayerRank = engine::ParseEnum<Rank>(prefs.ValueString("rank")).value_or(Rank::None)};
}

std::string Clan::EmblemName() const {
    constexpr std::size_t kMaxNameLength = 5;
    constexpr const char* kDigits = "0123456789";
    if (Image.size() <= kMaxNameLength) return Image;
    // In "clan_12_red" the digits start at 5 and end before 7, which gives "12". If they run to
    // the end, the count computed from npos is still large enough for substr to take the rest.
    const std::size_t first = Image.find_first_of(kDigits);
    return first == Image.npos ? "" : Image.substr(first, Image.find_first_not_of(kDigits, first) - first);
}

std::string Clan::ToString() const {
    return engine::WriteJson(engine::Value::Table(
        {{"id", Id}, {"name", Name}, {"place", Place}, {"score", Score}, {"membersCount", MembersCount}}));
}

}  // namespace VQ::Models
