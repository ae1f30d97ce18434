/*
 * Reads the league bands from the options and works out whether a rise into a new league has an
 * award waiting. The bands and Enabled are static and shared, while the current and the last
 * rewarded league come from the profile, or from the clan for its members.
 */
#include "game/progression/leaderboards/Leagues.h"

#include <algorithm>

#include "game/model/IProfile.h"
#include "game/model/records/Clan.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/Conversion.h"

using engine::Value;
using VQ::Models::Clan;

namespace {

std::vector<Leagues::LeagueModel> ReadBands(const Value& list) {
    std::vector<Leagues::LeagueModel> bands;
    for (const Value& band : list.Items()) {
        if (band.IsTable()) bands.emplace_back(band);
    }
    return bands;
}

// Only a rise counts, so a fall gives nothing, and neither does a band without an award or with
// one of zero. A rise over two leagues at once gives only the award of the league reached.
std::optional<VQ::Price> AwardForRise(const std::vector<Leagues::LeagueModel>& bands, League from,
                                      League to) {
    const auto band = std::ranges::find(bands, to, &Leagues::LeagueModel::League);
    return to > from && band != bands.end() && band->Award && band->Award->Value != 0 ? band->Award
                                                                                      : std::nullopt;
}

}  // namespace

ENGINE_MEMBERS(LeagueCupColor) {
    members.Field("league", &LeagueCupColor::league);
    members.Field("color", &LeagueCupColor::color);
}

ENGINE_MEMBERS(Leagues::Settings) {
    members.Field("colors", &Settings::colors);
}

std::vector<Leagues::LeagueModel> Leagues::PlayerLeagues, Leagues::ClanLeagues;

std::optional<engine::Color> Leagues::Settings::ColorOf(League league) const {
    const auto entry = std::ranges::find(colors, league, &LeagueCupColor::league);
    // A colour of four zeros counts as not set, and the caller picks its own default.
    return entry == colors.end() || entry->color == engine::Color{0, 0, 0, 0} ? std::nullopt
                                                                              : std::optional(entry->color);
}

Leagues::LeagueModel::LeagueModel(const Value& dict)
    : League(ConvertToEnum<::League>(dict["league"]).value_or(::League::None)),
      MinExperience(ConvertTo<std::uint64_t>(dict["minExperience"]).value_or(0)),
      MaxExperience(ConvertTo<std::uint64_t>(dict["maxExperience"]).value_or(0)) {
    if (dict["award"].IsTable()) Award = VQ::Price::FromDictionary(dict["award"]);
}

std::string Leagues::NameOf(League league) {
    return Localizer::GetText(engine::Format("lbl{0}League", engine::NameOf(league)));
}

// Options that aren't a table leave the earlier leagues in place; a table replaces them, with
// leagues off unless it says otherwise.
void Leagues::Load(const Value& options) {
    if (!options.IsTable()) return;
    Enabled = ConvertTo<bool>(options["isEnabled"]).value_or(false);
    PlayerLeagues = ReadBands(options["playerLeagues"]);
    ClanLeagues = ReadBands(options["clanLeagues"]);
}

// Membership in a clan replaces the player's own award: a member who isn't the commander gets
// none, even if his own league has risen.
std::optional<VQ::Price> Leagues::AvailableAward() const {
    const Clan* clan = profile.Clan();
    if (!clan) return AwardForRise(PlayerLeagues, profile.LastLeague(), profile.League());
    return clan->PlayerRank == Clan::Rank::Commander
               ? AwardForRise(ClanLeagues, clan->LastLeague, clan->League)
               : std::nullopt;
}

bool Leagues::PlayerLeagueAwardAvailable() const {
    return !profile.Clan() && AvailableAward();
}

bool Leagues::ClanLeagueAwardAvailable() const {
    return profile.Clan() && AvailableAward();
}

// Chooses between clan and player as AvailableAward does, so the name shown with an award is that
// of its league.
League Leagues::CurrentPlayerOrClanLeague() const {
    return profile.Clan() ? profile.Clan()->League : profile.League();
}

League Leagues::LeagueOn(std::string_view area) const {
    return area == "clans" ? CurrentPlayerOrClanLeague() : profile.League();
}
