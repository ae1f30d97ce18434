// Other players as chat, friend lists and leaderboards know them.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "engine/base/Enum.h"
#include "game/model/records/Clan.h"
#include "game/model/records/SocialPlatform.h"

class JsonPrefs;

namespace VQ::Models {

ENGINE_ENUM(FriendStatus, STATUS_PENDING = 0, STATUS_ACCEPTED = 1, STATUS_DECLINED = 2, STATUS_BLOCKED = 3)

/// A player's account on a social network.
struct Social {
    /// The first account that a player object names; none when it names none.
    static std::optional<Social> Create(const JsonPrefs& prefs);
    std::string ToString() const;

    SocialPlatform Platform = SocialPlatform::Undefined;
    std::string Uid;
    std::string FirstName = {}, LastName = {}, AvatarURL = {};  // only known from the network's own log-in
};

struct Player {
    static constexpr const char *PLAYERID_KEY = "id", *NICKNAME_KEY = "nickName", *SCORE_KEY = "score",
                                *LAST_ACTIVITY_TIMESTAMP_KEY = "lastActiveTime", *VIP_KEY = "isVip",
                                *CLAN_KEY = "clan";

    Player() = default;
    Player(SocialPlatform platform, std::string uid, std::string firstName = {}, std::string lastName = {},
           std::string avatarUrl = {});
    Player(int id, std::string nickName, int score, SocialPlatform platform, std::string uid,
           std::int64_t lastActivityTimestamp, bool isVip, std::optional<Models::Clan> clan);
    /// From a player object of the server; what is missing keeps its default.
    explicit Player(const JsonPrefs& prefs);
    template <class... Args>
    static std::shared_ptr<Player> Create(Args&&... args) {
        return std::make_shared<Player>(std::forward<Args>(args)...);
    }

    /// Active within the last five minutes.
    bool IsOnline() const;
    /// From the score, 1 to 50.
    int Level() const { return LevelFor(Score); }
    static int LevelFor(int experience);
    std::string ToString() const;

    int Id = 0;
    std::string NickName;
    int Score = 0;                           // experience
    std::int64_t LastActivityTimestamp = 0;  // in seconds since 1970; 0 when unknown
    bool IsVip = false;
    std::optional<Models::Social> Social;
    std::optional<Models::Clan> Clan;
    std::string CountryCode;  // not read from JSON
};
using PlayerPtr = std::shared_ptr<Player>;

/// An entry of the friends list.
struct ScoresFriend : Player {
    explicit ScoresFriend(const JsonPrefs& prefs);

    FriendStatus Status = FriendStatus::STATUS_PENDING;
};

/// The key that the server uses for a name of an enumeration: the name in lower case.
std::string WireKey(std::string_view name);
template <engine::NamedEnum E>
std::string WireKey(E value) {
    return WireKey(engine::NameOf(value));
}

}  // namespace VQ::Models
