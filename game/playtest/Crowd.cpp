/*
 * Fills the game server's database with `count` players around an existing one. Each is created,
 * put in that player's country, given the outcome of a battle, befriended with him, and made to
 * write two messages.
 */
#include "game/playtest/Crowd.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "servers/game/Requests.h"

using engine::Format;

namespace playtest {
namespace {

constexpr const char* kLines[] = {
    "Anybody up for a battle?", "gg", "Кто в бой?", "いい戦いだった",
    "That last shot came from behind the barn. How did he get there without anybody noticing?"};

// The sender's id picks the line, so a player writes the same one in both rooms: id 12 gives 12 %
// 5, the third.
void Write(Call& call, const std::string& room, std::int64_t sender) {
    call.database.Run(
        "INSERT INTO messages (room, sender, text, created, isModerator) VALUES (?, ?, ?, ?, 0)",
        {room, sender, kLines[sender % std::ssize(kLines)], static_cast<std::int64_t>(call.now)});
}

}  // namespace

void AddCrowd(Call& call, std::int64_t playerId, int count) {
    const engine::Value country = call.PlayerById(playerId).State("country");
    for (int i = 1; i <= count; ++i) {
        const std::int64_t id = Player::Create(call);
        // Handlers of the battle's end get only the call, so it must name the new player. It still
        // names the last one on return.
        call.player = &call.PlayerById(id);
        call.player->SetState("country", country);
        const BattleOutcome battle{.experience = 37 * i, .start = {}, .end = {}, .stats = {}};
        call.player->EarnExperience(battle.experience);
        for (const Feature& feature : Features()) {
            if (feature.onBattleEnd) feature.onBattleEnd(call, battle);
        }
        // Two rows, one for each direction of the friendship.
        call.database.Run("INSERT INTO friendships VALUES (?1, ?2, 1), (?2, ?1, 1)", {playerId, id});
        Write(call, Format("country/{0}", country.ToText()), id);
        Write(call, Format("friends/{0}/{1}", playerId, id), id);
    }
}

}  // namespace playtest
