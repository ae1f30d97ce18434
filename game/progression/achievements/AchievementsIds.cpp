#include "game/progression/achievements/AchievementsIds.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/system/Device.h"
#include "game/model/GameData.h"

using Id = AchievementsIds::Id;
using enum AchievementsIds::PlayServiceType;

namespace {

/// A title's registration with one service. An achievement's code is the prefix and its number.
struct Registration {
    Interface title;
    AchievementsIds::PlayServiceType service;
    const char *codePrefix, *leaderboardId;
};

constexpr Registration kRegistrations[] = {
    {Interface::Velloa2, GooglePlay, "Velloa2-Achieve-", "Velloa2-Experience"},
    {Interface::Velloa2, IOSGameCenter, "grp.14", "grp.velloa_experience"},
    {Interface::Velloa2, MACGameCenter, "grp.14", "grp.velloa_experience"}};

const Registration* CurrentRegistration() {
    const auto found = std::ranges::find_if(kRegistrations, [](const Registration& entry) {
        return entry.title == GameData::CurInterface() &&
               entry.service == AchievementsIds::CurrentPlayService();
    });
    return found == std::end(kRegistrations) ? nullptr : found;
}

}  // namespace

AchievementsIds::PlayServiceType AchievementsIds::CurrentPlayService() {
    switch (engine::CurrentPlatform()) {
        case engine::Platform::IPhone:
            return IOSGameCenter;
        case engine::Platform::Web:
            return SocialNetworks;
        case engine::Platform::Android:
            return GameData::IsGame(Game::AmazonBuild) || GameData::IsGame(Game::XiaomiBuild) ? Disabled
                                                                                              : GooglePlay;
        default:
            return Disabled;
    }
}

Id AchievementsIds::ReplaceIdByGame(Id id) {
    if (!GameData::IsGame(Game::Merrowin)) return id;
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
        if (id != Id::Sailor && id != Id::Midshipman) ids.push_back(ReplaceIdByGame(id));
    }
    return ids;
}

std::string AchievementsIds::GetAchievementIdFromDataDic(Id id) {
    const Registration* registration = CurrentRegistration();
    return registration ? engine::Format("{0}{1:D2}", registration->codePrefix, static_cast<int>(id)) : "";
}

std::optional<Id> AchievementsIds::GetAchievementIdFromStoreId(std::string_view stringId) {
    for (const Id id : All()) {
        if (GetAchievementIdFromDataDic(id) == stringId) return id;
    }
    engine::LogError("!!! storeIdToEnum doesn't contain key {0} !!!", stringId);
    return {};
}

std::optional<Id> AchievementsIds::GetAchieveIdFromEnumString(std::string_view stringId) {
    for (const Id id : All()) {
        if (engine::NameOf(id) == stringId) return id;
    }
    engine::LogError("!!! enumStringToEnum not contains key {0} !!!", stringId);
    return {};
}

std::string AchievementsIds::GetLeaderboardId() {
    if (const Registration* registration = CurrentRegistration()) return registration->leaderboardId;
    engine::LogError("!!! YOU MUST DEFINE LEADERBOARD ID !!!");
    return {};
}
