/*
 * Turns the server's player objects into records and derives the online state and level from their
 * raw fields. The JSON constructor reads the plain fields itself, passes the same object to
 * Social::Create and the nested clan object to Clan::Create, and leaves either part empty when the
 * object has none. ScoresFriend runs that constructor first and then adds the friend status.
 */
#include "game/model/records/Player.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Culture.h"
#include "engine/base/Format.h"
#include "game/model/GameData.h"
#include "game/util/JsonPrefs.h"

namespace VQ::Models {
namespace {

constexpr std::int64_t kOnlineSeconds = 300;
constexpr int kMaxLevel = 50;

}  // namespace

std::string WireKey(std::string_view name) {
    return engine::Culture::Invariant().Lower(name);
}

std::optional<Social> Social::Create(const JsonPrefs& prefs) {
    // The accounts are plain keys of the player object, and this order decides when there are
    // several: with both "facebook" and "mail" filled in, Facebook wins. An empty uid counts as
    // missing.
    static constexpr std::pair<SocialPlatform, const char*> kKeys[] = {
        {SocialPlatform::Undefined, "undefined"},
        {SocialPlatform::Facebook, "facebook"},
        {SocialPlatform::Vkontakte, "vkontakte"},
        {SocialPlatform::Odnoklassniki, "odnoklassniki"},
        {SocialPlatform::Mail, "mail"}};
    for (const auto& [platform, key] : kKeys) {
        if (std::string uid = prefs.ValueString(key); !uid.empty()) return Social{platform, std::move(uid)};
    }
    return {};
}

std::string Social::ToString() const {
    return engine::Format("[Social: Platform={0}, Uid={1}]", engine::NameOf(Platform), Uid);
}

Player::Player(SocialPlatform platform, std::string uid, std::string firstName, std::string lastName,
               std::string avatarUrl)
    : Social({platform, std::move(uid), std::move(firstName), std::move(lastName), std::move(avatarUrl)}) {}

Player::Player(int id, std::string nickName, int score, SocialPlatform platform, std::string uid,
               std::int64_t lastActivityTimestamp, bool isVip, std::optional<Models::Clan> clan)
    : Id(id),
      NickName(std::move(nickName)),
      Score(score),
      LastActivityTimestamp(lastActivityTimestamp),
      IsVip(isVip),
      Social({platform, std::move(uid)}),
      Clan(std::move(clan)) {}

Player::Player(const JsonPrefs& prefs)
    : Id(prefs.ValueInt(PLAYERID_KEY)),
      NickName(prefs.ValueString(NICKNAME_KEY)),
      Score(prefs.ValueInt(SCORE_KEY)),
      LastActivityTimestamp(prefs.ValueLong(LAST_ACTIVITY_TIMESTAMP_KEY)),
      IsVip(prefs.ValueBool(VIP_KEY)),
      Social(Models::Social::Create(prefs)) {
    // Without the table check, a player with no clan would get a default one. Models:: is needed
    // because the member Clan hides the type of that name.
    if (const engine::Value clan = prefs.Value(CLAN_KEY); clan.IsTable())
        Clan = Models::Clan::Create(JsonPrefs(clan));
}

bool Player::IsOnline() const {
    // An unknown time, 0, is never online. After activity at 1000, a clock of 1299.4 rounds to
    // 1299 and still counts, while 1300 doesn't.
    return LastActivityTimestamp > 0 &&
           std::llrint(GameData::CorrectedCurrentTimeStamp()) - LastActivityTimestamp < kOnlineSeconds;
}

int Player::LevelFor(int experience) {
    // Clamping keeps the level within 1 to 50 whatever the shared rule returns for very low or
    // very high experience.
    return std::clamp(SharedRules::LevelForExperience(experience), 1, kMaxLevel);
}

std::string Player::ToString() const {
    return engine::Format(
        "[Player: Id={0}, NickName={1}, Score={2}, Social={3}, LastActivityTimestamp={4}, Vip={5}, Clan={6}]",
        Id, NickName, Score, Social ? Social->ToString() : "", LastActivityTimestamp, IsVip,
        Clan ? Clan->ToString() : "");
}

ScoresFriend::ScoresFriend(const JsonPrefs& prefs)
    : Player(prefs), Status(static_cast<FriendStatus>(prefs.ValueInt("status"))) {}

}  // namespace VQ::Models
