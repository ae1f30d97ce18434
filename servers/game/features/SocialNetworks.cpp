// Accounts on social networks: linking, rewarded actions and avatars.
//
// A phone's identity field is only its client's word, without a signature to check. So it never selects or opens an
// account: it decides the player's own picture, and rewards that each player gets once. For the same reason the network's
// friend ids, which the client sends along, make nobody a friend here.
#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/system/Settings.h"
#include "game/model/records/SocialAction.h"
#include "servers/game/Requests.h"

using engine::Value;

namespace {

struct Network {
    std::string_view formField, cardKey;
};
constexpr Network kNetworks[] = {{"facebook", "facebook"},
                                 {"vkontakte", "vkontakte"},
                                 {"odnoklassniki", "odnoklassniki"},
                                 {"mailru", "mail"}};
constexpr std::size_t kMaxUidLength = 32;

bool IsUid(std::string_view text) {
    return !text.empty() && text.size() <= kMaxUidLength &&
           std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

/// Every request of a player who is logged in with a network names his account there.
void LinkAccount(Call& call, Player& player) {
    if (&player != call.player) return;
    for (const Network& network : kNetworks) {
        const std::string_view uid = call.form[network.formField];
        if (!IsUid(uid)) continue;
        if (player.State("socialNetwork").ToText() == network.cardKey &&
            player.State("socialUid").ToText() == uid)
            return;
        player.SetState("socialNetwork", network.cardKey);
        player.SetState("socialUid", uid);
        if (player["IsSocialActivated"].ToBool()) return;
        player.Set("IsSocialActivated", true);
        return player.Earn(call.catalogue.Rule("GameData/socialActivationReward"));
    }
}

/// {action}. A repeated report succeeds without a reward.
void ReportActivity(Call& call) {
    Player& player = *call.player;
    const auto action = engine::ParseEnum<SocialAction>(call.form["action"]);
    Require(action && engine::NameOf(*action) == call.form["action"] && player["IsSocialActivated"].ToBool());
    const std::string_view name = engine::NameOf(*action);
    Value done = Value::List();
    for (const Value& earlier : player["SocialActivity"].Items()) {
        if (earlier.ToText() == name) return;
        done.Add(earlier);
    }
    done.Add(name);
    player.Set("SocialActivity", done);
    // The game reports nothing else, so other actions are recorded but not paid.
    const Value& bonus = call.catalogue.Rule("GameData/bonusForSocialActivity");
    if (action == SocialAction::joined && bonus["enabled"].ToBool()) player.Earn(bonus["price"]);
}

/// ".../vk/avatar/123": the picture's address, as plain text. It is the setting "avatar_url" with {0} for the network and
/// {1} for the uid; without the setting nobody has a picture.
void Avatar(Call& call) {
    call.pageType = "text/plain";
    const std::string pattern = engine::Setting("avatar_url");
    const std::string_view key = engine::Split(call.http.path, '/')[2];
    const bool isKnown = !pattern.empty() && IsUid(call.pathTail);
    call.httpStatus = isKnown ? 200 : 404;
    call.page = isKnown ? engine::Format(pattern, key, call.pathTail) : "No picture.";
}

const RegisterFeature socialNetworks({.name = "socialNetworks",
                                      .requests = {{"/player/socialActivity", Access::Player, ReportActivity},
                                                   {"/billing/fb/avatar/*", Access::Anybody, Avatar},
                                                   {"/billing/vk/avatar/*", Access::Anybody, Avatar},
                                                   {"/billing/ok/avatar/*", Access::Anybody, Avatar},
                                                   {"/billing/mailru/avatar/*", Access::Anybody, Avatar}},
                                      .onPlayerLoaded = LinkAccount});

}  // namespace
