/*
 * Turns a parsed description of a clan into a Clan, and opens the clan web page that suits the
 * player.
 */
#include "game/social/ClansManager.h"

#include "game/model/IProfile.h"

using VQ::Models::Clan;

std::optional<Clan> ClansManager::ClanInfoFromDict(const engine::Value& description) const {
    // An empty description stands for no clan.
    if (description.Size() == 0) return {};
    Clan clan;
    clan.Id = description["id"].ToInt();
    clan.Name = description["name"].ToText();
    clan.Slogan = description["slogan"].ToText();
    clan.Image = description["image"].ToText();
    clan.Place = description["place"].ToInt();
    clan.Score = description["score"].ToInt();
    clan.MembersCount = description["membersCount"].ToInt();
    clan.League = static_cast<League>(description["league"].ToInt());
    clan.LastLeague = static_cast<League>(description["lastLeague"].ToInt());
    // An unknown rank text gives None.
    clan.PlayerRank = engine::ParseEnum<Clan::Rank>(description["rank"].ToText()).value_or(Clan::Rank::None);
    return clan;
}

void ClansManager::OpenClansWebPage() {
    const Clan* clan = profile.Clan();
    // A clan without a name counts as none and leads to the search page.
    http.OpenURL(clan && !clan->Name.empty() ? "/public/profile/myClan" : "/public/profile/searchClans");
}
