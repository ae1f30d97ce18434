/*
 * Picks the web address for the player's own clan, for the clan search or for one named clan, and
 * turns clan data from the server into a Clan.
 */
#include "game/social/clans/ClansManager.h"

#include "game/model/IProfile.h"
#include "game/util/JsonPrefs.h"

using VQ::Models::Clan;
using enum ClansManager::ClanPage;

namespace {

const std::map<ClansManager::ClanPage, std::string> clansWebPagesRoutes = {
    {Info, "/public/profile/myClan"},
    {Search, "/public/profile/searchClans"},
    {Statistics, "/public/profile/"},
    {Contribution, "/public/profile/contribution"}};

}  // namespace

std::optional<Clan> ClansManager::ClanInfoFromDict(const engine::Value& clanInfoDict) const {
    // An empty dictionary means no clan, so nothing is parsed.
    if (clanInfoDict.Size() == 0) return {};
    return Clan::Create(JsonPrefs(clanInfoDict));
}

void ClansManager::OpenClansWebPage() {
    // A clan without a name counts as none and leads to the search.
    const Clan* clan = profile.Clan();
    http.OpenURL(clansWebPagesRoutes.at(clan && !clan->Name.empty() ? Info : Search));
}

void ClansManager::OpenParticularClanWebPage(const Clan& clan) {
    http.OpenURL(clansWebPagesRoutes.at(Search) + "/" + engine::UrlEncode(clan.Name));
}
