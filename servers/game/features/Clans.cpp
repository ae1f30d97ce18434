// Clans and their members.
#include "servers/game/Requests.h"

namespace {

constexpr const char* kTables = R"(
    CREATE TABLE clans (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        name TEXT NOT NULL,
        nameKey TEXT NOT NULL UNIQUE,  -- see Nick::key
        slogan TEXT NOT NULL,
        image TEXT NOT NULL,
        league INTEGER NOT NULL DEFAULT 0,
        lastLeague INTEGER NOT NULL DEFAULT 0) STRICT;
    CREATE TABLE clanMembers (
        player INTEGER PRIMARY KEY REFERENCES players,
        clan INTEGER NOT NULL REFERENCES clans ON DELETE CASCADE,
        rank TEXT NOT NULL,            -- "Commander" or "Fighter"
        joined REAL NOT NULL) STRICT;
    CREATE INDEX membersOfClans ON clanMembers (clan);
)";

const RegisterFeature clans({.name = "clans", .migrations = {kTables}});

}  // namespace
