/*
 * Picks a room level, a room and a team for a player. UpdateMatchMakingGroup has to draw the level
 * first; SelectNewRoom then ranks the lobby's rooms of that level and either names the best or
 * requests a new one. Once players are in a room, GetTeamForNewPlayer seats each by the members
 * counted there, removing a bot if a team is full, and may claim an unnamed team for his country.
 * The server's rules and special countries live in this file's static containers, shared by all
 * instances.
 */
#include "game/battle/matchmaking/MatchMaker.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <set>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/rooms/RoomClient.h"
#include "game/battle/BattleController.h"
#include "game/battle/connection/BattleConnectManager.h"
#include "game/battle/connection/RoomInfoManager.h"
#include "game/battle/matchmaking/JoinReport.h"
#include "game/battle/network/RealtimePropertyKey.h"
#include "game/bots/BotDispatcher.h"
#include "game/model/IProfile.h"
#include "game/model/profile/VehicleUpgrades.h"
#include "game/util/MiscTools.h"
#include "game/vehicle/TankData.h"
#include "game/vehicle/VehicleController.h"

using namespace engine;
using GameMode = GameData::GameMode;
namespace RoomKey = Vequor::Constants::RealtimePropertyKey;

namespace Matchmaking {
namespace {

// The order of the rules matters, because RuleForPlayer takes the first one that fits.
std::vector<MatchmakerRule> matchmakerRules;
std::set<std::string, std::less<>> specialCountries;

constexpr double kRoomNameLifetime = 10;  // seconds

/// A count that another client wrote; the bounds keep sums from overflowing.
int CountIn(const Value& roomProperties, const char* key) {
    return std::clamp(roomProperties[key].ToInt(), 0, GameData::maxPlayers);
}

bool IsInCurrentMode(const RoomInfo& room) {
    return room.properties[RoomKey::GAME_MODE] == Value(static_cast<int>(GameData::Mode()));
}

bool HasValidParameters(const RoomInfo& room) {
    const auto isInt = [&](const char* key) { return room.properties[key].GetKind() == Value::Kind::Int; };
    return isInt(RoomKey::MAP_ID) && isInt(RoomKey::GAME_MODE) && isInt(RoomKey::ROOM_LEVEL) &&
           RoomCountryInfo::ReadTeams(room.properties);
}

// An unnamed team takes anybody. Otherwise the names must match: if "xx" is special, its players
// need a team named "xx", while players of ordinary countries need "**".
bool DoesForCountry(const RoomCountryInfo& team, std::string_view countryCode) {
    return team.IsShared() ||
           team.countryName == MatchMaker::GetCorrectCountryForTeam(countryCode, GameData::Mode());
}

void SetBotTypePriorities(const MatchmakerRule::BotChances& chances) {
    for (std::size_t kind = 0; kind < chances.size(); ++kind)
        BotDispatcher::botTypePriorities.Set(MatchmakerRule::kBotKinds[kind], chances[kind]);
}

}  // namespace

MatchMaker::MatchMaker(GameData& gameData, IProfile& profile, RoomInfoManager& roomInfoManager)
    : gameData(gameData), profile(profile), roomInfoManager(roomInfoManager) {}

// --- The server's options

void MatchMaker::SetMatchmakerRules(const Value& rules) {
    if (!rules.IsList()) return LogError("No matchmaker rules loaded!");
    matchmakerRules.clear();
    for (const Value& rule : rules.Items())
        matchmakerRules.emplace_back(rule);
}

void MatchMaker::SetSpecialCountries(const Value& countries) {
    // Unlike the rules, a value that is no list is ignored without a log entry.
    if (!countries.IsList()) return;
    specialCountries.clear();
    for (const Value& code : countries.Items())
        specialCountries.emplace(code.ToText());
}

bool MatchMaker::IfCountryIsSpecial(std::string_view countryCode) {
    return specialCountries.contains(countryCode);
}

std::string MatchMaker::GetCorrectCountryForTeam(std::string_view countryCode, GameMode gameMode) {
    if (gameMode != GameMode::Team) return {};
    return std::string(IfCountryIsSpecial(countryCode) ? countryCode : REGULAR_TEAM_COUNTRY_SYMBOL);
}

// --- The room level

void MatchMaker::UpdateMatchMakingGroup(int vehicleGroup, bool updateMatchMakingGroup) {
    // The draw is random, so its result is kept until the caller asks for a new one; otherwise
    // every call could move the player to rooms of another level. A kept level stays even when
    // vehicleGroup has changed.
    if (!matchMakingGroup || updateMatchMakingGroup) matchMakingGroup = GetMatchmakingGroup(vehicleGroup);
}

/// Also sets the weights of the bot kinds for a room of that level.
int MatchMaker::GetMatchmakingGroup(int vehicleGroup) const {
    const bool isBeginner =
        vehicleGroup == SANDBOX_VEHICLE_GROUP && profile.Level() <= GameData::playerSandboxLevel;
    // Without rules nothing is drawn: the level is the vehicle group itself, and the weights of
    // the bot kinds stay as they were.
    if (matchmakerRules.empty()) return isBeginner ? SANDBOX_MATCHMAKING_GROUP : vehicleGroup;
    if (isBeginner) {
        // Beginners get the first rule's weights for delta -2, however many battles the vehicle
        // has fought.
        SetBotTypePriorities(
            matchmakerRules.front().BotTypeChances(MatchmakerRule::BEFORE_PREVIOUS_GROUP_DELTA));
        return SANDBOX_MATCHMAKING_GROUP;
    }

    int maxVehicleGroup = 0;
    for (const auto& [id, vehicle] : GameData::vehicleInfos)
        maxVehicleGroup = std::max(maxVehicleGroup, vehicle->vehicleGroup);
    const MatchmakerRule& currentRule = RuleForPlayer();
    std::vector<int> weights;
    // Entry i holds the weight of level i + 1. For vehicle group 3 only levels 1 to 5 can weigh
    // more than 0, as CalcGroupPriority gives 0 beyond two levels. For group 1 the levels below it
    // simply don't exist, and their weights drop out.
    for (int level = 1; level <= maxVehicleGroup + MatchmakerRule::AFTER_NEXT_GROUP_DELTA; ++level)
        weights.push_back(currentRule.CalcGroupPriority(level - vehicleGroup));
    // Adding 1 turns the index back into a level. For group 3, index 3 means level 4, and the bots
    // then get the weights of delta 3 - 4 = -1.
    const int level = MiscTools::GetRandomIndex(weights) + 1;
    // The opposite sign is intended: in a room above his own group the player meets the milder bots.
    SetBotTypePriorities(currentRule.BotTypeChances(vehicleGroup - level));
    return level;
}

// The first rule whose limit exceeds the battle count wins, so limits have to ascend. With limits
// 10 and 50, 9 battles give the first rule, 10 give the second, and 50 or more also the last. The
// list must not be empty, which GetMatchmakingGroup checks before. The reference points into
// matchmakerRules and is lost when SetMatchmakerRules refills it.
const MatchmakerRule& MatchMaker::RuleForPlayer() const {
    const auto upgrades = profile.InstalledVehicleUpgrades();
    const int battles = upgrades ? upgrades->battlesCount : 0;
    const auto rule = std::ranges::find_if(
        matchmakerRules, [battles](const MatchmakerRule& rule) { return battles < rule.battlesLimit; });
    return rule == matchmakerRules.end() ? matchmakerRules.back() : *rule;
}

// --- The room

int MatchMaker::GetPlaceReserve(const Value& roomProperties) {
    return CountIn(roomProperties, RoomKey::RESERVED_PLACES_COUNT);
}

int MatchMaker::BusyPlaces(const RoomInfo& room) {
    // The minimum of bots is added whether or not they are in the room yet. With 4 players, 1
    // reserved place and a minimum of 2 bots the result is 7, or 5 when bots are disabled.
    return room.playerCount + GetPlaceReserve(room.properties) +
           (GameData::isBotsEnabled ? GameData::minBotCount : 0);
}

int MatchMaker::TrimmedVehicleCountInRoom(const RoomInfo& room) {
    // Here the bots actually reported count, not their minimum. If maxPlayers is 10, a sum of 12
    // is shown as 9.
    const int vehicles =
        room.playerCount + GetPlaceReserve(room.properties) + CountIn(room.properties, RoomKey::BOT_COUNT);
    return std::min(vehicles, GameData::maxPlayers - 1);
}

bool MatchMaker::RoomIsOpenForMe(const RoomInfo& room) const {
    // Deathmatch has no sides to test; CheckRoomInfo has already compared the total with
    // maxPlayers.
    if (room.properties[RoomKey::GAME_MODE].ToInt() == static_cast<int>(GameMode::Deathmatch)) return true;
    const auto teams = RoomCountryInfo::ReadTeams(room.properties);
    // The teams' counts include bots, and those beyond the minimum make way for players.
    const bool hasSpareBots = CountIn(room.properties, RoomKey::BOT_COUNT) > GameData::minBotCount;
    // With maxPlayers 10 a team of 5 is full, yet passes if the room has a spare bot. The bot
    // count covers both teams, so this is an estimate from the lobby's data; MakeRoomInTeam
    // decides by the members present once the player is in the room.
    return teams && std::ranges::any_of(*teams, [&](const RoomCountryInfo& team) {
               return DoesForCountry(team, gameData.CountryCode()) &&
                      (team.players < MaxPlayersPerTeam() || hasSpareBots);
           });
}

bool MatchMaker::CheckRoomInfo(const RoomInfo& room, int mapId) const {
    return room.properties[RoomKey::MAP_ID].ToInt() == mapId && room.isOpen && IsInCurrentMode(room) &&
           !room.properties.Has(RoomKey::PLATOON_ID) && BusyPlaces(room) < GameData::maxPlayers &&
           RoomIsOpenForMe(room);
}

/// How much stronger the player's side is than the other; the lower, the more the room needs him.
int MatchMaker::CalcCountryMajorityForRoom(const RoomInfo& room) const {
    // Without teams the number of busy places serves as the measure, so emptier rooms rank first.
    if (!GameData::IsTeamMode()) return BusyPlaces(room);
    // The starting values are the extremes for min and max. With "**" at 2 players and "xx" at 4,
    // an ordinary player gets 2 - 4 = -2. If both teams take him, at 3 and 5, own becomes 3 and
    // other stays 0.
    int own = GameData::maxPlayers, other = 0;
    // value() throws if the teams can't be read, so HasValidParameters must have accepted the room
    // before it is ranked.
    const RoomCountryInfo::Teams teams = RoomCountryInfo::ReadTeams(room.properties).value();
    for (const RoomCountryInfo& team : teams) {
        const int players = std::clamp(team.players, 0, GameData::maxPlayers);
        if (DoesForCountry(team, gameData.CountryCode()))
            own = std::min(own, players);
        else
            other = std::max(other, players);
    }
    return own - other;
}

// An empty result has two meanings, told apart by playersCount: -1 means that the client wasn't in
// the lobby and nothing was searched, 0 that no listed room fitted. In the second case a new room
// may have been requested.
std::string MatchMaker::SelectNewRoom(int mapId, bool createIfNeeded, int& playersCount) {
    playersCount = -1;
    if (RoomClient::Current().State() != RoomState::JoinedLobby) return {};

    const RoomInfo* best = nullptr;
    const auto rank = [this](const RoomInfo& room) {
        // Pairs compare the first member first, so busy places only break ties: a majority of -2
        // with 6 busy places beats 0 with 1.
        return std::pair(CalcCountryMajorityForRoom(room), BusyPlaces(room));
    };
    for (const RoomInfo* room : roomInfoManager.GetAllRoomsList()) {
        if (!HasValidParameters(*room)) {
            LogError("MatchMaker.SelectNewRoom: room has invalid parameters. Skipping.");
            continue;
        }
        // An unset matchMakingGroup equals no number, so no room is eligible before
        // UpdateMatchMakingGroup has run. CheckRoomInfo must also pass before rank is called,
        // which leaves out rooms where no team takes the player.
        const bool isEligible =
            room->properties[RoomKey::ROOM_LEVEL].ToInt() == matchMakingGroup && CheckRoomInfo(*room, mapId);
        // The strict comparison keeps the room listed earlier when two rank the same.
        if (isEligible && (!best || rank(*room) < rank(*best))) best = room;
    }

    playersCount = best ? TrimmedVehicleCountInRoom(*best) : 0;
    if (best) return best->name;
    // The battle is reported only if the request could be sent. Joining a room that was found
    // isn't reported here.
    if (createIfNeeded && CreateRoom(mapId, matchMakingGroup.value_or(1), GameData::Mode()))
        ReportJoinBattle(profile, mapId);
    return {};
}

std::string MatchMaker::SelectExistingRoom(const std::string& roomName) {
    const RoomInfo* room = roomInfoManager.GetRoomInfo(roomName);
    // For a room asked for by name only the mode and the free places count; its map, level and
    // teams aren't compared.
    return room && IsInCurrentMode(*room) && BusyPlaces(*room) < GameData::maxPlayers ? roomName : "";
}

bool MatchMaker::HasRoomNameJustChanged() {
    constexpr double kPrecision = 1;  // of the players' clocks, in seconds; the lobby's list is faster
    // Names change when the time passes a multiple of 10 seconds: at 1230.4 the remainder is 0.4
    // and the answer is yes, at 1234.5 it is 4.5 and the answer is no.
    return std::fmod(GameData::CurrentTimeStamp(), kRoomNameLifetime) < kPrecision;
}

RoomOptions MatchMaker::NewRoomOptions(int mapId, int selectedGroup, GameMode gameMode) {
    using namespace RoomKey;
    constexpr int kSpawnChoices = 1'000'000;  // far more than a map has points
    // The division is cut to a whole number, so all times from 1230 up to 1240 give 123. Map 5,
    // level 3 and mode 1 are then named "5-3-1-123" on each client that asks in that span.
    const auto period = static_cast<std::int64_t>(GameData::CorrectedCurrentTimeStamp() / kRoomNameLifetime);
    // CREATION_TIME starts as an integer on purpose: RoomMaster stamps a room whose value isn't a
    // Double, so 0.0 here would pass for a stamp. The lobbyKeys have to include what room
    // selection reads from a listed room, such as the level, the team records and the counts.
    return {.name = Format("{0}-{1}-{2}-{3}", mapId, selectedGroup, static_cast<int>(gameMode), period),
            .maxPlayers = GameData::maxPlayers,
            .isOpen = false,
            .isVisible = true,
            .emptyLifetime = static_cast<float>(GameData::reconnectTimeout),
            .properties = Value::Table({{ROOM_LEVEL, selectedGroup},
                                        {MAP_ID, mapId},
                                        {GAME_MODE, static_cast<int>(gameMode)},
                                        {RESERVED_PLACES_COUNT, 0},
                                        {COUNTRY_INFO, RoomCountryInfo::ToValue({})},
                                        {BOT_COUNT, 0},
                                        {CREATION_TIME, 0},
                                        {NEXT_BONUS_REFRESH_TIME, 0.0},
                                        {MAP_BONUS_COUNT, 0},
                                        {CURRENT_EFFECT_ID, 1},
                                        {LAST_MASTER_ID, -1},
                                        {FIRST_SPAWN, Random::Shared().Int(0, kSpawnChoices)}}),
            .lobbyKeys = {MAP_ID, ROOM_LEVEL, GAME_MODE, RESERVED_PLACES_COUNT, COUNTRY_INFO, BOT_COUNT},
            .onlyMasterWrites = true,
            .joinSeconds = 60};
}

bool MatchMaker::CreateRoom(int mapId, int selectedGroup, GameMode gameMode) {
    return RoomClient::Current().CreateRoom(NewRoomOptions(mapId, selectedGroup, gameMode));
}

// --- The team

std::array<int, 2> MatchMaker::CountTeamMembers(bool withBots, const TankData* newcomer) {
    std::array<int, 2> members{};
    const BattleControllerVehicles* const vehicles = BattleController::vehicles;
    const Room* const room = RoomClient::Current().CurrentRoom();
    // Outside a battle or a room both counts are 0, which callers see as two empty teams.
    if (!vehicles || !room) return members;
    for (const auto& vehicle : withBots ? vehicles->GetAllVehicles() : vehicles->GetNonBotVehicles()) {
        if (!vehicle->GetObject().IsDestroyed()) ++members[vehicle->data.teamId != 0];
    }
    std::set<std::string> returning;  // user ids
    // A reserved place counts for its team even when bots are left out. The user id is remembered
    // so that the loop below doesn't count a returning player a second time.
    for (const Disconnect::PlayerDisconnectInfo& place : BattleConnectManager::ReservedPlaces()) {
        ++members[place.TeamId != 0];
        returning.insert(std::to_string(place.InnerId));
    }
    for (const RoomPlayerRef& player : room->players) {
        // RoomMaster writes this property under the profile id, so a player's user id has to be
        // the same number as text.
        const Value& team = room->properties[RoomKey::TEAM_OF_PLAYER + player->userId];
        // He has a team but no vehicle yet. Leaving him out would let several newcomers arriving
        // together get the same last place.
        const bool isOnHisWay = !team.IsNone() && !vehicles->ContainsVehicle(player->number);
        if (isOnHisWay && !returning.contains(player->userId) &&
            (!newcomer || newcomer->playerId != player->number))
            ++members[team.ToInt() != 0];
    }
    return members;
}

int MatchMaker::SmallerTeam(const TankData& newcomer) {
    const std::array<int, 2> members = CountTeamMembers(true, &newcomer),
                             people = CountTeamMembers(false, &newcomer);
    if (members[0] != members[1]) return members[1] < members[0] ? 1 : 0;
    const bool isBot = BotDispatcher::IsBotId(newcomer.playerId);
    // With equal totals and people at 2 against 1, a player gets team 1 and a bot team 0. If
    // people are equal too, both get team 0.
    return (isBot ? people[0] < people[1] : people[1] < people[0]) ? 1 : 0;
}

bool MatchMaker::KickBotFromTeam(int teamId) {
    for (const auto& bot : BattleController::vehicles->GetBotVehicles()) {
        if (bot->data.teamId != teamId || bot->GetObject().IsDestroyed()) continue;
        BotDispatcher::Instance->RemoveBot(*bot, true);
        // Leaving at once limits this to one bot and avoids iterating further over vehicles that
        // the removal may have changed.
        return true;
    }
    return false;
}

bool MatchMaker::MakeRoomInTeam(int teamId, const TankData& newcomer) {
    // This can remove a bot, so call it only after every other condition for the team holds. The
    // right side runs only when the team is full.
    return CountTeamMembers(true, &newcomer)[teamId != 0] < MaxPlayersPerTeam() || KickBotFromTeam(teamId);
}

int MatchMaker::GetTeamForNewPlayer(const TankData& playerData) {
    const int teamId = GetTeamIdForNewPlayer(playerData);
    // Bots don't claim a team for a country; only a player who got a place does.
    if (teamId != kNoPlace && !BotDispatcher::IsBotId(playerData.playerId))
        CreateTeamIfNeeded(GetCorrectCountryForTeam(playerData.country, GameData::Mode()), teamId);
    return teamId;
}

int MatchMaker::GetTeamIdForNewPlayer(const TankData& playerData) {
    if (!GameData::IsTeamMode()) return 0;
    const bool isBot = BotDispatcher::IsBotId(playerData.playerId);
    // His reserved place is already among the team's members, so neither a free place nor the
    // country is checked again.
    if (const auto place = BattleConnectManager::GetDisconnectInfoForPlayer(playerData.profileId);
        place && !isBot)
        return place->TeamId != 0;
    const Room* room = RoomClient::Current().CurrentRoom();
    if (!room || !room->properties.Has(RoomKey::COUNTRY_INFO)) return 0;

    const int smaller = SmallerTeam(playerData);
    if (isBot) return smaller;
    // Nobody could reserve his place when he and the master dropped together. Whoever names a team follows a call for
    // help, maybe from the side that he fought against, or comes back to his own.
    const bool namesTeam = playerData.teamId >= 0;
    const Value earlier = room->properties[RoomKey::TEAM_OF_PLAYER + std::to_string(playerData.profileId)];
    // The earlier team is only a preference: if it is full and has no bot to remove, the choice
    // goes on below.
    if (const int team = earlier.ToInt(); !namesTeam && !earlier.IsNone() && MakeRoomInTeam(team, playerData))
        return team != 0;

    const auto teams = RoomCountryInfo::ReadTeams(room->properties);
    if (!teams) {
        LogError(room->properties[RoomKey::COUNTRY_INFO].IsList() ? "Incorrect RoomCountryInfo[] length"
                                                                  : "RoomCountryInfo[] is NULL");
        return kNoPlace;
    }
    const auto accepts = [&](int team) { return DoesForCountry((*teams)[team != 0], playerData.country); };
    if (IfCountryIsSpecial(playerData.country)) {
        // A country has one team, even when that is the larger one.
        const int team = accepts(0) ? 0 : 1;
        return accepts(team) && MakeRoomInTeam(team, playerData) ? team : kNoPlace;
    }
    const int first = namesTeam ? playerData.teamId != 0 : smaller;
    // The preferred team is tried first, then the other; accepts comes before MakeRoomInTeam so
    // that no bot is removed from a team that refuses the player.
    for (const int team : {first, 1 - first}) {
        if (accepts(team) && MakeRoomInTeam(team, playerData)) return team;
    }
    return kNoPlace;
}

void MatchMaker::CreateTeamIfNeeded(const std::string& country, int teamId) {
    RoomClient& client = RoomClient::Current();
    auto teams =
        client.IsInRoom() ? RoomCountryInfo::ReadTeams(client.CurrentRoom()->properties) : std::nullopt;
    // An empty country comes from deathmatch, and a team that already has a name keeps it.
    if (!teams || country.empty() || !(*teams)[teamId != 0].IsShared()) return;
    (*teams)[teamId != 0].countryName = country;
    client.SetRoomProperties(Value::Table({{RoomKey::COUNTRY_INFO, RoomCountryInfo::ToValue(*teams)}}));
}

}  // namespace Matchmaking
