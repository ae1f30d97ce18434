// The keys of a battle room's properties. As a rule only the master client writes them.
#pragma once

namespace Vequor::Constants::RealtimePropertyKey {

// Listed in the lobby
inline constexpr const char* ROOM_LEVEL = "lv";              // int: the matchmaking group
inline constexpr const char* MAP_ID = "mp";                  // int: a MapId
inline constexpr const char* GAME_MODE = "gm";               // int: a GameData::GameMode
inline constexpr const char* RESERVED_PLACES_COUNT = "rp";   // int: the length of RESERVED_PLACES_ARRAY
inline constexpr const char* COUNTRY_INFO = "cntr";          // a RoomCountryInfo for each team
inline constexpr const char* BOT_COUNT = "bcn";              // int
inline constexpr const char* PLATOON_ID = "pl";              // int; only in platoon rooms
inline constexpr const char* PLATOON_MEMBERS_COUNT = "plc";  // int; only in platoon rooms

// Only visible inside the room. Times are on the room service's clock.
inline constexpr const char* CREATION_TIME = "ct";  // double; the int 0 until a master has stamped it
inline constexpr const char* NEXT_BONUS_REFRESH_TIME = "nbr";  // double
inline constexpr const char* MAP_BONUS_COUNT = "bc";           // int
inline constexpr const char* CURRENT_EFFECT_ID = "eid";        // int
inline constexpr const char* LAST_MASTER_ID = "lm";            // int: a master who left on purpose
inline constexpr const char* FIRST_SPAWN = "fs";               // int: random; where the players begin
// With a profile id: the team that he fights for, also after he has dropped.
inline constexpr const char* TEAM_OF_PLAYER = "tm";
// With the id of a player or bot who has left: his team, and what he has scored for it.
inline constexpr const char* LEAVER_SCORE = "ls";
inline constexpr const char* RESERVED_PLACES_ARRAY = "bs";  // a PlayerDisconnectInfo for each dropped player

}  // namespace Vequor::Constants::RealtimePropertyKey
