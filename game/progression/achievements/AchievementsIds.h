#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Enum.h"
#include "game/model/Game.h"

/// The achievements, and the codes under which each title has registered them with the platforms' game services.
class AchievementsIds {
public:
    ENGINE_NESTED_ENUM(PlayServiceType, Disabled = 0, GooglePlay = 1, IOSGameCenter = 2, MACGameCenter = 3,
                       SocialNetworks = 4)
    // clang-format off
    /// Profiles store the names. The value of a level's achievement is that level.
    ENGINE_NESTED_ENUM(Id,
        ReachedLevel2 = 2, ReachedLevel3, ReachedLevel4, ReachedLevel5, ReachedLevel6, ReachedLevel7, ReachedLevel8,
        ReachedLevel9, ReachedLevel10, ReachedLevel11, ReachedLevel12, ReachedLevel13, ReachedLevel14, ReachedLevel15,
        ReachedLevel16, ReachedLevel17, ReachedLevel18, ReachedLevel19, ReachedLevel20, ReachedLevel21, ReachedLevel22,
        ReachedLevel23, ReachedLevel24, ReachedLevel25, ReachedLevel26, ReachedLevel27, ReachedLevel28, ReachedLevel29,
        ReachedLevel30, ReachedLevel31, ReachedLevel32, ReachedLevel33, ReachedLevel34, ReachedLevel35, ReachedLevel36,
        Newbie, Experienced, Professional, Annihilator, Killer, Terminator, Soldier, Sergeant, Sailor, Midshipman,
        Colonel, Gamer, Admirer, Fan, Scout, Traveler, Wanderer, Survivor)
    // clang-format on

    /// A title's registration with one service.
    struct Registration {
        std::string StoreCode(Id id) const;
        std::string codePrefix, leaderboardId;
    };
    /// None for a service that keeps no achievements.
    static std::optional<Registration> RegistrationOf(Interface title, PlayServiceType service);

    static PlayServiceType CurrentPlayService();
    /// Those that this title has at the current service; logs an error when there are none.
    static std::vector<Id> All();

    /// Both log an error, and give none, for what is not among All.
    static std::optional<Id> GetAchievementIdFromStoreId(std::string_view stringId);
    static std::optional<Id> GetAchieveIdFromEnumString(std::string_view stringId);
    /// The store code.
    static std::string GetAchievementIdFromDataDic(Id id);
    /// Empty, and logged, when the service has none.
    static std::string GetLeaderboardId();

    /// The naval title has time ranks of its own.
    static Id ReplaceIdByGame(Id id);
};
