// What scripts can ask and do about the room of a battle; playtests/README.md lists it.
#include <algorithm>

#include "engine/rooms/RoomClient.h"
#include "game/app/Events.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleItem.h"
#include "game/battle/bonuses/BonusDispatcher.h"
#include "game/battle/bonuses/BonusItem.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/matchmaking/MatchMaker.h"
#include "game/battle/score/BattleStatisticsManager.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/model/GameData.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/start/Application.h"
#include "game/vehicle/VehicleController.h"
#include "game/weapons/DamageEvent.h"

using namespace engine;

namespace playtest {
namespace {

// Answers scripts' questions about a battle and its room, and lets them step into it. A Probe
// turns the current state into text at the moment it is asked; a Command changes the game or
// starts a measurement. Vehicles(), OwnVehicle() and CurrentRoom() turn a missing object into an
// Error that names the reason, so the probes and commands built on them need no null checks. Only
// JumpWatcher keeps state here between calls: "watch-jumps" resets it and hooks it to the client's
// frames, OnFrame fills it, and "largest-jump" reads it.
const BattleControllerVehicles& Vehicles() {
    if (!BattleController::vehicles) throw Error("there is no battle");
    return *BattleController::vehicles;
}

VehicleController& OwnVehicle() {
    if (!BattleController::MyVehicle()) throw Error("the player has no vehicle");
    return *BattleController::MyVehicle();
}

const Room& CurrentRoom() {
    if (!RoomClient::Current().CurrentRoom()) throw Error("the player is in no room");
    return *RoomClient::Current().CurrentRoom();
}

/// Sorted, so that equal sets give equal texts on all clients.
std::string Join(std::vector<std::string> entries) {
    // The order is that of text, not of numbers: "10:..." comes before "2:...". That is enough, as
    // it only has to be the same everywhere.
    std::ranges::sort(entries);
    // Equal entries all stay, so two bots on one spot still count as two. No entries give an empty
    // text.
    std::string text;
    for (const std::string& entry : entries)
        text += (text.empty() ? "" : ";") + entry;
    return text;
}

/// To the metre.
std::string SpotOf(const VehicleController& vehicle) {
    const Vector3 position = vehicle.GetObject().Position();
    // The height is left out. A vehicle at x 12.4 and z -7.8 gives "12,-8".
    return Format("{0:F0},{1:F0}", position.x, position.z);
}

/// What it can do; effects change that for a while.
std::string ParametersOf(const VehicleController& vehicle) {
    const TankData& data = vehicle.data;
    // Two decimals hide tiny differences between floats: 0.801 and 0.804 both give 0.80.
    // "vehicles" uses this text too, so a field added here also becomes something on which clients
    // must agree.
    return Format("{0},{1},{2},{3:F2},{4:F2},{5:F2},{6:F2},{7}", data.maxArmor, data.attack,
                  data.rocketAttack, data.speed, data.rof, data.ircmRof, data.takenDamageRatio, data.shield);
}

/// How smoothly all vehicles but the own one move: the largest change of a vehicle's displacement from one frame to the
/// next, in metres. Steady motion at any speed gives 0.
class JumpWatcher {
public:
    // Static, so there is one record per process, and it only grows until the next Reset().
    inline static float largestJump = 0;

    static void Reset() {
        largestJump = 0;
        tracks.clear();
        // Unsubscribing first keeps a repeated "watch-jumps" from having the handler subscribed
        // twice.
        Dispatcher::Unsubscribe(EventId::VehicleRespawned, &JumpWatcher::OnVehicleRespawned);
        Dispatcher::Subscribe(EventId::VehicleRespawned, &JumpWatcher::OnVehicleRespawned);
    }

    static void OnFrame() {
        // Forgetting the tracks between battles keeps a vehicle's last place in one battle from
        // being compared with its first place in the next.
        if (!BattleController::PlayerInBattle()) return tracks.clear();
        for (const auto& vehicle : Vehicles().GetAllVehicles()) {
            Track& track = tracks[vehicle->PlayerId()];
            const Vector3 position = vehicle->GetObject().Position();
            const Vector3 step = position - std::exchange(track.position, position);
            // Both exchanges store the new value and hand back that of the frame before. Positions
            // 10, 10.5, 11 and 11.8 on a line give steps of 0.5, 0.5 and 0.8, hence jumps of 0 and
            // then 0.3.
            const float jump = Distance(step, std::exchange(track.step, step));
            const bool isInPlay = vehicle->IsAvailable() && !vehicle->IsMain();
            // Below zero the count rises even while the vehicle is out of play, so the wait after
            // a respawn always runs out. From zero on, a frame out of play sets it back to 0. The
            // own vehicle therefore never gets above 0.
            track.framesInPlay = isInPlay || track.framesInPlay < 0 ? track.framesInPlay + 1 : 0;
            // A new track starts at the origin with no step. The first frame thus yields a false
            // step and the second compares a real step with that false one; only from the third
            // frame on are both steps real.
            if (track.framesInPlay > 2) largestJump = std::max(largestJump, jump);
        }
    }

private:
    /// Who is rescued from a fall or a trap appears elsewhere without having died, and on other clients a little later.
    static void OnVehicleRespawned(EventId, EventInfo* info) {
        // After a respawn the count runs from -60 to 0 in 60 frames and then needs three more in
        // play, so the 63rd frame is the first that can count.
        constexpr int kFramesToAppear = 60;
        tracks[info->As<PlayerEvent>().playerId].framesInPlay = -kFramesToAppear;
    }

    // framesInPlay has three meanings: below zero, frames still to be ignored after a respawn;
    // zero, out of play; above zero, how many frames in a row the vehicle has been in play.
    struct Track {
        Vector3 position, step;
        int framesInPlay = 0;
    };
    inline static std::map<int, Track> tracks;
};

// Makes a probe from a function that needs neither the client nor an argument. The function is
// copied into the probe, because the lambdas passed in the table below are temporaries.
template <class Read>
Probe Reading(std::string name, Read read) {
    return Probe(std::move(name), [read](Client&, std::string_view) { return Format("{0}", read()); });
}

// Yes-or-no answers are converted to int, so that scripts compare them with 1 and 0.
const Probe probes[] = {
    Reading("fighting", [] { return int{BattleController::PlayerInBattle()}; }),
    Reading("master", [] { return int{BattleConnectManager::IsMasterClient()}; }),
    Reading("room", [] { return CurrentRoom().name; }),
    Reading("room-open", [] { return int{CurrentRoom().IsOpen()}; }),
    Reading("players", [] { return std::ssize(Vehicles().GetNonBotVehicles()); }),
    Reading("bots", [] { return std::ssize(Vehicles().GetBotVehicles()); }),
    Reading("sides",
            [] {
                const std::array<int, 2> people = MatchMaker::CountTeamMembers(false);
                return Format("{0}:{1}", people[0], people[1]);
            }),
    Reading("reserved", [] { return std::ssize(BattleConnectManager::ReservedPlaces()); }),
    Reading("time-left", [] { return BattleController::TimeRemaining(); }),
    Reading("team", [] { return OwnVehicle().data.teamId; }),
    Reading("alive", [] { return int{OwnVehicle().IsAvailable()}; }),
    Reading("kills", [] { return OwnVehicle().Statistics()->kills; }),
    Reading("deaths", [] { return OwnVehicle().Statistics()->deaths; }),
    Reading("score", [] { return OwnVehicle().Statistics()->score; }),
    Probe("own-team-score",
          [](Client& client, std::string_view) {
              return Format("{0}", client.Get<ScoreCounter>().FriendTeamScore());
          }),
    Probe("enemy-team-score",
          [](Client& client, std::string_view) {
              return Format("{0}", client.Get<ScoreCounter>().EnemyTeamScore());
          }),
    // For "agree": by team.
    Probe("team-scores",
          [](Client& client, std::string_view) {
              int scores[] = {client.Get<ScoreCounter>().FriendTeamScore(),
                              client.Get<ScoreCounter>().EnemyTeamScore()};
              // The counter knows only "friend" and "enemy", which differ between clients. With 30
              // points for team 0 and 12 for team 1, a player of team 1 reads 12 and 30; swapped,
              // this gives "30:12", the same text as for a player of team 0.
              if (OwnVehicle().data.teamId == 1) std::swap(scores[0], scores[1]);
              return Format("{0}:{1}", scores[0], scores[1]);
          }),
    Reading("spot", [] { return SpotOf(OwnVehicle()); }),
    Reading("parameters", [] { return ParametersOf(OwnVehicle()); }),
    Reading("bot-spots",
            [] {
                // The spots carry no ids: the text tells where bots stand, not which bot stands
                // where.
                std::vector<std::string> spots;
                for (const auto& bot : Vehicles().GetBotVehicles())
                    spots.push_back(SpotOf(*bot));
                return Join(spots);
            }),
    Reading("largest-jump", [] { return JumpWatcher::largestJump; }),
    Reading("battle-items", [] { return World::Current().FindAll<BattleItem>().size(); }),
    Reading("map-pickups",
            [] {
                return std::ranges::count_if(BonusDispatcher::Instance->BonusItems(),
                                             [](const auto& item) { return item->IsMapBonus(); });
            }),

    // For "agree".
    Reading("vehicles",
            [] {
                // An entry starts with the player's id, so a difference between two clients can be
                // traced to one vehicle. Armour is the current value, while the parameters after
                // it begin with the maximum.
                std::vector<std::string> states;
                for (const auto& vehicle : Vehicles().GetAllVehicles())
                    states.push_back(Format("{0}:{1},{2},{3}", vehicle->PlayerId(),
                                            vehicle->IsAvailable() ? "alive" : "dead", vehicle->Armor(),
                                            ParametersOf(*vehicle)));
                return Join(states);
            }),
    Reading("table",
            [] {
                // Rows come out in the order of their text, not by rank.
                std::vector<std::string> rows;
                for (const auto& [id, row] : *BattleController::GameStat())
                    rows.push_back(
                        Format("{0},{1},{2},{3},{4}", id, row->teamId, row->kills, row->deaths, row->score));
                return Join(rows);
            }),
    Reading("objects",
            [] {
                // Three kinds of things share one list, each with an id of its own kind. The type,
                // class or player name behind the id tells apart entries whose numbers happen to
                // be equal.
                std::vector<std::string> objects;
                for (const auto& item : BonusDispatcher::Instance->BonusItems())
                    objects.push_back(Format("{0}:{1}", item->BonusId(), item->Type()));
                for (const BattleItem* item : World::Current().FindAll<BattleItem>())
                    objects.push_back(
                        Format("{0}:{1}", item->RealtimeView().ViewId(), item->GetClass().name));
                for (const auto& bot : Vehicles().GetBotVehicles())
                    objects.push_back(Format("{0}:{1}", bot->PlayerId(), bot->data.playerName));
                return Join(objects);
            }),
    Probe("stat", [](Client&, std::string_view key) {
        // This is the only probe that uses the text passed to it; the others ignore theirs.
        return Format("{0}", BattleStatisticsManager::BattleStats().At(key));
    })};

// Nothing is measured before this command, so until then "largest-jump" reads 0.
const Command watchJumps("watch-jumps", 0, [](Client& client, const Words&) {
    JumpWatcher::Reset();
    client.AfterFrame.Add(&JumpWatcher::OnFrame);
});

const Command mode("mode", 1, [](Client& client, const Words& words) {
    // A name that is no GameMode is not an error: the mode becomes Unknown.
    client.Get<GameData>().SetMode(
        ParseEnum<GameData::GameMode>(words[0]).value_or(GameData::GameMode::Unknown));
});

// The words are x, y, z and the angle about the vertical axis.
const Command put("put", 4, [](Client&, const Words& words) {
    const auto number = [&](int i) { return static_cast<float>(NumberOf(words[i])); };
    OwnVehicle().MakeRespawn({number(0), number(1), number(2)}, Quaternion::Euler(0, number(3), 0), true);
});

/// A lethal hit on the first enemy player or bot in play, reported as a shell would report it.
const Command destroy("destroy", 1, [](Client& client, const Words& words) {
    const VehicleController* victim = nullptr;
    // Besides answering whether there is a victim, this stores it in the variable outside. It can
    // therefore serve as the condition for RunUntil and leave its find behind.
    const auto findVictim = [&] {
        for (const auto& enemy : Vehicles().GetMyEnemies()) {
            // Only the word "bot" selects bots; with any other word the victim is a player.
            if (enemy->IsAvailable() && enemy->IsBot() == (words[0] == "bot"))
                return (victim = enemy.Get()), true;
        }
        return false;
    };
    // Looks at once, and lets the client run on only if no such enemy is in play yet, for instance
    // while all of them wait to respawn.
    if (!findVictim() && !client.RunUntil(findVictim)) throw Error("there is no such enemy");
    const DamageEvent hit{.victimId = victim->PlayerId(),
                          .damage = victim->MaxArmor() * 10,
                          .attackerId = OwnVehicle().PlayerId(),
                          .shellType = GunShellInfo::ShellType::Usual,
                          .hits = 1,
                          .position = victim->GetObject().Position()};
    // Goes to the owner of the victim alone. Nothing is changed here directly, so the death shows
    // only once that client has handled the hit.
    Dispatcher::Send(EventId::ShellHit, hit, Dispatcher::ToSpecific, victim->OwnerId());
});

}  // namespace
}  // namespace playtest
