// The migrations of the server's own tables, oldest first. Append; never edit a released one. Features have their own.
#pragma once

/// They may be there already: the first servers left no version in the file.
inline constexpr const char* kFirstTables = R"(
    CREATE TABLE IF NOT EXISTS players (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        data TEXT NOT NULL,           -- the document that clients read
        timestamp INTEGER NOT NULL,   -- of the client's last save, by his clock
        lastTimestamp INTEGER NOT NULL,
        email TEXT UNIQUE COLLATE NOCASE,
        password TEXT,
        nick TEXT UNIQUE COLLATE NOCASE) STRICT;
    CREATE TABLE IF NOT EXISTS devices (
        name TEXT PRIMARY KEY,        -- hashed, as are the names of sessions
        player INTEGER NOT NULL REFERENCES players) STRICT;
    CREATE TABLE IF NOT EXISTS sessions (
        name TEXT PRIMARY KEY,
        player INTEGER NOT NULL REFERENCES players,
        device TEXT NOT NULL,
        begun REAL NOT NULL) STRICT;
    CREATE INDEX IF NOT EXISTS sessionsOfPlayers ON sessions (player);
    CREATE TABLE IF NOT EXISTS answers (
        session TEXT NOT NULL REFERENCES sessions ON DELETE CASCADE,
        number INTEGER NOT NULL,      -- the client's own count
        question TEXT NOT NULL,       -- its signature
        answer TEXT NOT NULL,
        PRIMARY KEY (session, number)) STRICT;
    CREATE TABLE IF NOT EXISTS battles (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL REFERENCES players,
        room TEXT NOT NULL,
        tank INTEGER NOT NULL,
        begun REAL NOT NULL,
        tally TEXT NOT NULL,          -- what the client has reported so far
        result TEXT) STRICT;          -- once it is paid
    CREATE INDEX IF NOT EXISTS battlesOfPlayers ON battles (player, result);
)";

/// A paid battle stays open until its end is reported; those paid before this migration are closed.
inline constexpr const char* kEndedBattles = R"(
    UPDATE battles SET tally = json_set(tally, '$.end', json('{}')) WHERE result IS NOT NULL;
)";

// SQLite adds a NOT NULL column to a table only with a default that isn't null, which the existing
// rows then take. kRevisions drops this column again, but the step must stay: on a file that never
// had the column, that DROP COLUMN would fail, and the migration with it.
inline constexpr const char* kSavers = "ALTER TABLE players ADD COLUMN saver TEXT NOT NULL DEFAULT ''";

// The table is renamed first, because the next two statements already use its new name; the stored
// rows survive all three. kRevisions relies on what is added here: it moves "weeklyAwards" from
// `unsent` into `state` before it drops `unsent`, and replaces `responses` with a table of another
// shape. In `scores` the primary key finds one owner's score on a board, and allows him only one
// there. The index reads a board from the highest score down, equal scores by the smaller owner:
// with 50 points each, owner 3 comes before owner 7.
inline constexpr const char* kFeatureSupport = R"(
    ALTER TABLE answers RENAME TO responses;
    ALTER TABLE responses RENAME COLUMN question TO signature;
    ALTER TABLE responses RENAME COLUMN answer TO body;
    ALTER TABLE players ADD COLUMN state TEXT NOT NULL DEFAULT '{}';   -- what only the server reads
    ALTER TABLE players ADD COLUMN unsent TEXT NOT NULL DEFAULT '{}';  -- the next "profileChanges"
    CREATE TABLE jobs (name TEXT PRIMARY KEY, due REAL NOT NULL) STRICT;
    CREATE TABLE scores (
        board TEXT NOT NULL,
        owner INTEGER NOT NULL,
        score INTEGER NOT NULL,
        PRIMARY KEY (board, owner)) STRICT, WITHOUT ROWID;
    CREATE INDEX ranking ON scores (board, score DESC, owner);
)";

/// See RequestProcessor.h. Prizes that a client hasn't heard of stay; everything else it gets with its next log-in.
inline constexpr const char* kRevisions = R"(
    CREATE TABLE latest (revision INTEGER NOT NULL, time REAL NOT NULL) STRICT;  -- one row
    INSERT INTO latest VALUES (1, 0);
    ALTER TABLE players ADD COLUMN revisions TEXT NOT NULL DEFAULT '{}';  -- which one changed each key last
    UPDATE players SET revisions = '{"weeklyAwards": 1}',
        state = json_set(state, '$.messages', json_object('weeklyAwards', json_extract(unsent, '$.weeklyAwards')))
        WHERE json_extract(unsent, '$.weeklyAwards') IS NOT NULL;
    ALTER TABLE players DROP COLUMN unsent;
    ALTER TABLE players DROP COLUMN timestamp;
    ALTER TABLE players DROP COLUMN lastTimestamp;
    ALTER TABLE players DROP COLUMN saver;
    ALTER TABLE sessions ADD COLUMN since INTEGER NOT NULL DEFAULT 1;  -- when it became this player's
    DROP TABLE responses;
    CREATE TABLE responses (
        session TEXT NOT NULL REFERENCES sessions ON DELETE CASCADE,
        revision INTEGER NOT NULL,    -- that the request made
        request TEXT NOT NULL,        -- a hash of what it asks for
        body TEXT NOT NULL,
        PRIMARY KEY (session, revision)) STRICT, WITHOUT ROWID;
)";

/// Who began on the device, whoever is logged in there now.
inline constexpr const char* kFirstPlayers = R"(
    ALTER TABLE devices ADD COLUMN firstPlayer INTEGER REFERENCES players;
    UPDATE devices SET firstPlayer = player;
)";

/// Each device keeps its latest sessions.
inline constexpr const char* kSessionsOfDevices = R"(
    DROP INDEX sessionsOfPlayers;
    CREATE INDEX sessionsOfDevices ON sessions (device, since);
)";

// The order matters, as later entries build on earlier ones. kRevisions drops columns that come
// from kFirstTables, kSavers and kFeatureSupport, and kSessionsOfDevices indexes `since`, which
// kRevisions adds. Only kFirstTables tolerates tables that exist already. The others must not run
// twice on a file: adding a column again is an error, and kEndedBattles would also close battles
// that were paid since and still wait for their end. A new migration therefore goes last, and may
// count on the tables as all entries before it leave them.
inline constexpr const char* kSchema[] = {kFirstTables, kEndedBattles, kSavers,           kFeatureSupport,
                                          kRevisions,   kFirstPlayers, kSessionsOfDevices};
