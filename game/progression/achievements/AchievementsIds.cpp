/*
 * Translates between achievements, the names that profiles store and the codes that the game
 * services know. The current title and platform pick a registration, which is a code prefix and a
 * leaderboard; a store code is that prefix followed by the id's number. Lookups in the other
 * direction try the ids from All() one by one, so an id that the title does not have is not found.
 * Without a registration that list, the codes and the leaderboard are all empty.
 */
#include "game/progression/achievements/AchievementsIds.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/system/Device.h"
#include "game/model/GameData.h"

using Id = AchievementsIds::Id;
using enum AchievementsIds::PlayServiceType;

namespace {

/// What a title has registered: at Google Play under its name, at both Game Centers under its number.
struct TitleCodes {
    Interface title;
    const char *googlePlayPrefix, *gameCenterPrefix, *gameCenterLeaderboard;
};

constexpr TitleCodes kTitles[] = {
    {Interface::Pelmora, "Pelmora-Achieve-", "grp.20", "grp.pelmora_experience"},
    {Interface::Quastel, "Quastel-Achieve-", "grp.21", "grp.quastel_experience"},
    {Interface::Pomble, "Pomble-Achieve-", "grp.22", "grp.pomble_experience"},
    {Interface::Lorvex, "Lorvex-Achieve-", "grp.23", "grp.lorvex_experience"},
    {Interface::Trandel, "Trandel-Achieve-", "grp.24", "grp.trandel_experience"},
    {Interface::Skellan, "Skellan-Achieve-", "grp.25", "grp.skellan_experience"},
    {Interface::Rotmire, "Rotmire-Achieve-", "grp.26", "grp.rotmire_experience"},
    {Interface::Velloa, "Velloa-Achieve-", "grp.27", "grp.velloa_classic_experience"},
    {Interface::Durnik, "Durnik-Achieve-", "grp.28", "grp.durnik_experience"},
    {Interface::Fenlow, "Fenlow-Achieve-", "grp.29", "grp.fenlow_experience"},
    {Interface::Merrowin, "Merrowin-Award-", "grp.30", "grp.merrowin_experience"},
    {Interface::Velloa2, "Velloa2-Achieve-", "grp.14", "grp.velloa_experience"}};

std::optional<AchievementsIds::Registration> CurrentRegistration() {
    return AchievementsIds::RegistrationOf(GameData::CurInterface(), AchievementsIds::CurrentPlayService());
}

}  // namespace

// Writes the number with at least two digits: for Pelmora, ReachedLevel5 is Pelmora-Achieve-05 at
// Google Play and Newbie is grp.2037 at a Game Center. The enum's numbers are thus part of the
// registered codes, so a new id must not shift the existing ones.
std::string AchievementsIds::Registration::StoreCode(Id id) const {
    return engine::Format("{0}{1:D2}", codePrefix, static_cast<int>(id));
}

std::optional<AchievementsIds::Registration> AchievementsIds::RegistrationOf(Interface title,
                                                                             PlayServiceType service) {
    const auto codes = std::ranges::find(kTitles, title, &TitleCodes::title);
    // A title without a row in the table has no registration at any service.
    if (codes == std::end(kTitles)) return {};
    if (service == GooglePlay)
        return Registration{codes->googlePlayPrefix, engine::Format("{0}-Experience", title)};
    if (service == IOSGameCenter || service == MACGameCenter)
        return Registration{codes->gameCenterPrefix, codes->gameCenterLeaderboard};
    // Disabled and SocialNetworks end here.
    return {};
}

AchievementsIds::PlayServiceType AchievementsIds::CurrentPlayService() {
    switch (engine::CurrentPlatform()) {
        case engine::Platform::IPhone:
            return IOSGameCenter;
        case engine::Platform::Web:
            return SocialNetworks;
        case engine::Platform::Android:
            // These two builds run on Android but do without Google Play's service.
            return GameData::IsGame(Game::AmazonBuild) || GameData::IsGame(Game::XiaomiBuild) ? Disabled
                                                                                              : GooglePlay;
        default:
            return Disabled;
    }
}

Id AchievementsIds::ReplaceIdByGame(Id id) {
    if (!GameData::IsGame(Game::Merrowin)) return id;
    // In Merrowin, Soldier becomes Sailor and Sergeant becomes Midshipman; other ids pass through
    // unchanged.
    return id == Id::Soldier ? Id::Sailor : id == Id::Sergeant ? Id::Midshipman : id;
}

std::vector<Id> AchievementsIds::All() {
    std::vector<Id> ids;
    if (!CurrentRegistration()) {
        engine::LogError("!!! YOU MUST DEFINE ACHIEVEMENTS IDs !!!");
        return ids;
    }
    for (const auto& entry : NamesOf(Id()).Entries()) {
        const auto id = static_cast<Id>(entry.value);
        // The naval ranks are skipped as entries of their own. In Merrowin they come in as
        // replacements for Soldier and Sergeant and would otherwise be listed twice; other titles
        // do not have them.
        if (id != Id::Sailor && id != Id::Midshipman) ids.push_back(ReplaceIdByGame(id));
    }
    return ids;
}

std::string AchievementsIds::GetAchievementIdFromDataDic(Id id) {
    const auto registration = CurrentRegistration();
    return registration ? registration->StoreCode(id) : "";
}

std::optional<Id> AchievementsIds::GetAchievementIdFromStoreId(std::string_view stringId) {
    // Builds the code of each id and compares, so a code with another title's or service's prefix
    // finds nothing.
    for (const Id id : All()) {
        if (GetAchievementIdFromDataDic(id) == stringId) return id;
    }
    engine::LogError("!!! storeIdToEnum doesn't contain key {0} !!!", stringId);
    return {};
}

std::optional<Id> AchievementsIds::GetAchieveIdFromEnumString(std::string_view stringId) {
    // Compares with the ids after replacement: in Merrowin the name Sailor is found, but Soldier
    // is not.
    for (const Id id : All()) {
        if (engine::NameOf(id) == stringId) return id;
    }
    engine::LogError("!!! enumStringToEnum not contains key {0} !!!", stringId);
    return {};
}

std::string AchievementsIds::GetLeaderboardId() {
    if (const auto registration = CurrentRegistration()) return registration->leaderboardId;
    engine::LogError("!!! YOU MUST DEFINE LEADERBOARD ID !!!");
    return {};
}
