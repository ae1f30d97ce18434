/*
 * Keeps one SQLite connection and turns its rows into Values. Opening checks the file for damage
 * before anything else is done with it, then the migrations bring the schema up to date.
 * Statements are prepared once per text and kept for the life of the connection. Errors of SQLite
 * go through Fail, which sorts them for the start of the server and notes damage in isDamaged;
 * IsForNow reads and clears that note, so that Salvage can tell a damaged record from a disk that
 * is full or a file that can't be opened. Transactions nest by means of savepoints.
 */
#include "servers/game/Database.h"

#include <sqlite3.h>
#include <utility>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/base/OrderedMap.h"
#include "engine/base/Text.h"
#include "engine/system/Files.h"
#include "game/server/StartFailure.h"

using engine::Value;

// The statements have to go before the connection does: sqlite3_close refuses to close while one
// of them is left.
struct Database::Statements {
    engine::OrderedMap<std::string, sqlite3_stmt*> byText;
    ~Statements() {
        for (const auto& [text, statement] : byText)
            sqlite3_finalize(statement);
    }
};

namespace {

/// Columns of these names hold JSON, in every table.
constexpr std::string_view kDocuments = "'data', 'state', 'revisions', 'start', 'tally', 'result', 'body'";
constexpr int kBusyMilliseconds = 5000;  // another process may look into the file

bool IsCorrupt(int result) {
    return result == SQLITE_CORRUPT || result == SQLITE_NOTADB;
}

int Bind(sqlite3_stmt* statement, int index, const Value& value) {
    if (value.IsNone()) return sqlite3_bind_null(statement, index);
    if (value.IsText()) {
        const std::string_view text = value.ToText();
        // SQLITE_TRANSIENT lets SQLite take its own copy, as the statement is kept longer than the
        // caller's text.
        return sqlite3_bind_text64(statement, index, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
    }
    if (value.GetKind() == Value::Kind::Bool) return sqlite3_bind_int(statement, index, value.ToBool());
    if (value.GetKind() == Value::Kind::Double || value.GetKind() == Value::Kind::Float)
        return sqlite3_bind_double(statement, index, value.ToDouble());
    return sqlite3_bind_int64(statement, index, value.ToLong());
}

Value Column(sqlite3_stmt* statement, int index) {
    switch (sqlite3_column_type(statement, index)) {
        case SQLITE_INTEGER:
            return static_cast<std::int64_t>(sqlite3_column_int64(statement, index));
        case SQLITE_FLOAT:
            return sqlite3_column_double(statement, index);
        case SQLITE_TEXT: {
            const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, index));
            // SQLite has just called this column text, so a null pointer here means that memory
            // ran out.
            if (!text) throw std::bad_alloc();
            return std::string_view(text, static_cast<std::size_t>(sqlite3_column_bytes(statement, index)));
        }
        default:
            return {};
    }
}

/// isReadable(document): SQLite's own json_valid doesn't look into the strings.
void IsReadable(sqlite3_context* context, int, sqlite3_value** values) {
    // NULL and numbers count as readable, since only text is parsed.
    bool isReadable = true;
    if (sqlite3_value_type(values[0]) == SQLITE_TEXT) {
        try {
            const auto* text = reinterpret_cast<const char*>(sqlite3_value_text(values[0]));
            engine::ParseJson({text, static_cast<std::size_t>(sqlite3_value_bytes(values[0]))});
        } catch (const engine::Error&) {
            isReadable = false;
        }
    }
    sqlite3_result_int(context, isReadable);
}

}  // namespace

// The other constructor has finished by the time Upgrade runs, so the destructor still closes the
// connection if a migration throws.
Database::Database(const std::string& file, std::span<const char* const> migrations) : Database(file) {
    Upgrade(migrations);
}

Database::Database(const std::string& file) : file(file), statements(std::make_unique<Statements>()) {
    // SQLite would create the file with the default permissions. It accepts an empty file as a new
    // database and gives its -wal file the same permissions.
    if (!engine::FileExists(file)) engine::WriteFile(file, "", engine::Readers::Owner);
    sqlite3* opened = nullptr;
    const int result = sqlite3_open(engine::SystemPath(file).c_str(), &opened);
    // Taken over before the result is looked at: SQLite usually hands out a connection even when
    // opening fails, and Fail reads the message from it.
    connection.reset(opened);
    if (result == SQLITE_IOERR) RequireReadableFile();
    if (result != SQLITE_OK) Fail("opening it");
    sqlite3_busy_timeout(opened, kBusyMilliseconds);
    // Has to be known before Check, whose search for damaged documents calls it from SQL.
    sqlite3_create_function(opened, "isReadable", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, &IsReadable,
                            nullptr, nullptr);
    Check();
    // What is committed is on the disk.
    RunScript(
        "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON; PRAGMA temp_store = "
        "MEMORY;");
}
// Defined here because Statements is complete only in this file.
Database::~Database() = default;
void Database::Close::operator()(sqlite3* connection) const {
    sqlite3_close(connection);
}

// Always throws. It has to follow the failed call directly, because SQLite keeps just the latest
// error of a connection. SQLITE_NOTADB, for example, gives DataUnreadable and sets isDamaged,
// SQLITE_READONLY gives DataUnreadable alone, and a broken constraint gives Other.
void Database::Fail(std::string_view doing) {
    const int reason = sqlite3_errcode(connection.get());
    isDamaged |= IsCorrupt(reason);
    const StartFailure failure = reason == SQLITE_FULL ? StartFailure::DiskFull
                                 : reason == SQLITE_IOERR || reason == SQLITE_CANTOPEN ||
                                         reason == SQLITE_READONLY || IsCorrupt(reason)
                                     ? StartFailure::DataUnreadable
                                     : StartFailure::Other;
    throw StartError(failure, engine::Format("{0}: {1}: {2}", file, sqlite3_errmsg(connection.get()), doing));
}

void Database::Check() {
    // Gives a description of the first damage, or empty text when there is none. Corruption that
    // stops the check itself becomes a description too; other errors, such as a locked database,
    // go on to the caller.
    const auto findDamage = [this]() -> std::string {
        try {
            const std::string found(First("PRAGMA integrity_check(1)")["integrity_check"].ToText());
            return found == "ok" ? FindDamagedDocument() : found;
        } catch (const StartError& error) {
            const int reason = sqlite3_errcode(connection.get());
            if (reason == SQLITE_IOERR) RequireReadableFile();
            if (!IsCorrupt(reason)) throw;
            return error.what();
        }
    };
    if (findDamage().empty()) return;
    RequireReadableFile();  // what the disk can't read looks damaged too, even when it fails only once
    const std::string damage = findDamage();
    if (damage.empty()) return;
    isDamaged = true;
    throw StartError(StartFailure::DataDamaged,
                     engine::Format("{0} is damaged: restore a backup, or move it away to start over ({1})",
                                    file, engine::ReplaceAll(damage, "\n", " ")));
}

// Reads the files without SQLite to tell a failing disk from wrong contents. The -wal file counts
// as well, since committed pages may still be there alone.
void Database::RequireReadableFile() {
    try {
        engine::ReadFile(file);
        if (engine::FileExists(file + "-wal")) engine::ReadFile(file + "-wal");
    } catch (const engine::Error& error) {
        isDamaged = true;
        throw StartError(StartFailure::DataUnreadable,
                         engine::Format("{0}. If it stays so, put a copy in its place: "
                                        "dd if=FILE of=COPY conv=noerror,sync",
                                        error.what()));
    }
}

/// SQLite looks at the structure only, not at what the pages of a long record hold.
std::string Database::FindDamagedDocument() {
    // SQLite lists the columns itself, so a new table is covered without a change here as long as
    // its documents use one of the known column names.
    const Value columns = Run(engine::Format(
        "SELECT tables.name AS inTable, columns.name AS name FROM sqlite_schema AS tables, "
        "pragma_table_info(tables.name) AS columns WHERE tables.type = 'table' AND columns.name IN ({0})",
        kDocuments));
    for (const Value& column : columns.Items()) {
        const std::string_view table = column["inTable"].ToText();
        // Table names go into the text without quotes here and in Salvage, so they have to be
        // plain identifiers.
        if (!First(engine::Format("SELECT 1 FROM {0} WHERE NOT isReadable({1}) LIMIT 1", table,
                                  column["name"].ToText()))
                 .IsNone())
            return engine::Format("a record of the table {0} can't be read", table);
    }
    return "";
}

void Database::CopyTo(const std::string& copy) {
    sqlite3* opened = nullptr;
    int result = sqlite3_open(engine::SystemPath(copy).c_str(), &opened);
    const std::unique_ptr<sqlite3, Close> target(opened);
    if (result == SQLITE_OK) {
        sqlite3_backup* const backup = sqlite3_backup_init(opened, "main", connection.get(), "main");
        // -1 copies all pages in one step, which ends with SQLITE_DONE. When the backup can't even
        // begin, the reason is kept by the target's connection.
        result = backup ? sqlite3_backup_step(backup, -1) : sqlite3_errcode(opened);
        sqlite3_backup_finish(backup);
    }
    // The copy's own state would say nothing of a locked database.
    if (result != SQLITE_DONE) throw engine::Error(engine::Format("{0}: {1}", copy, sqlite3_errstr(result)));
}

// Builds a new database in file from what can be read of the damaged one. A table in expendable
// may lose rows, and its condition chooses which rows are wanted at all; any other table has to be
// copied whole, or the result is false. Trouble that may pass is thrown instead, so that the
// caller can try again.
bool Database::Salvage(const std::string& damaged, const std::string& file,
                       const std::map<std::string_view, std::string_view>& expendable,
                       const std::function<bool(Database&)>& complete) {
    Database saved(file);
    try {
        // In no transaction: once one has met damage, SQLite lets it write nothing more. The lasting lock makes that quick.
        saved.RunScript(
            "PRAGMA main.locking_mode = EXCLUSIVE; PRAGMA journal_mode = MEMORY; PRAGMA synchronous = OFF; "
            "PRAGMA foreign_keys = OFF");
        saved.Run("ATTACH ? AS damaged", {engine::SystemPath(damaged)});
        // type <> 'table' is 0 for tables, which puts them first: rows are copied before indexes
        // and triggers exist, so no trigger fires for them. Automatic indexes have no sql, and
        // SQLite creates sqlite_sequence itself.
        const Value schema = saved.Run(
            "SELECT name, type, sql FROM damaged.sqlite_schema "
            "WHERE sql IS NOT NULL AND name <> 'sqlite_sequence' ORDER BY type <> 'table', rowid");
        if (schema.Size() == 0) return false;
        for (const Value& part : schema.Items()) {
            saved.RunScript(std::string(part["sql"].ToText()).c_str());
            if (part["type"].ToText() != "table") continue;
            const std::string_view table = part["name"].ToText();
            const auto condition = expendable.find(table);
            const bool isExpendable = condition != expendable.end();
            // The condition also keeps SQLite from copying the indexes.
            const std::string take =
                engine::Format("INSERT INTO main.{0} SELECT * FROM damaged.{0} WHERE {1}", table,
                               isExpendable ? condition->second : "true");
            try {
                saved.Run(take);
            } catch (const StartError& error) {
                // The order matters: IsForNow clears isDamaged, so it isn't asked about a table
                // that must be whole. The handler below then still finds the damage noted and
                // returns false.
                if (!isExpendable || saved.IsForNow(error)) throw;
                // The failed INSERT has been undone as a whole, so the table is empty and no row
                // is taken twice.
                saved.TakeReadableRows(table, take);
            }
        }
        // Copying has set the counters by the rows that were saved. The old ones keep the ids of
        // lost rows from being given out again.
        saved.RunScript(
            "DELETE FROM sqlite_sequence; INSERT INTO sqlite_sequence SELECT * FROM damaged.sqlite_sequence");
        // Keeps the count of applied migrations, so that a later Upgrade doesn't repeat them on
        // the copied schema.
        const Value version = saved.First("PRAGMA damaged.user_version")["user_version"];
        saved.RunScript(engine::Format("PRAGMA user_version = {0}", version.ToLong()).c_str());
        // The damaged database is still attached here, so complete can read from it.
        if (!complete(saved)) return false;
        // Before the check, because integrity_check without a name looks at attached databases
        // too.
        saved.Run("DETACH damaged");
        saved.Check();
        return true;
    } catch (const StartError& error) {
        if (saved.IsForNow(error)) throw;
        engine::LogWarning("{0}", error.what());
        return false;
    }
}

// Asks for the rows one by one, so that damage costs just the rows it touches: with a last id of 5
// and row 3 unreadable, 1, 2, 4 and 5 are still taken. The table needs an AUTOINCREMENT id. The
// text goes on after the condition, so a condition with OR needs its own parentheses.
void Database::TakeReadableRows(std::string_view table, const std::string& take) {
    const Value last = First("SELECT seq FROM damaged.sqlite_sequence WHERE name = ?", {table})["seq"];
    for (std::int64_t id = 1; id <= last.ToLong(); ++id) {
        try {
            Run(take + " AND id = ?", {id});
        } catch (const StartError& error) {
            if (IsForNow(error)) throw;
        }
    }
}

/// Whether it may work later, unlike what has failed because of damage.
bool Database::IsForNow(const StartError& error) {
    // Asking uses up the note of damage, so the next error is judged by itself. Call it once for
    // an error that is dealt with, and again only after rethrowing one that it has called
    // temporary.
    return error.failure == StartFailure::DiskFull ||
           (error.failure == StartFailure::DataUnreadable && !std::exchange(isDamaged, false));
}

// user_version is the number of migrations applied, so new ones may only be added at the end of
// the list.
void Database::Upgrade(std::span<const char* const> migrations) {
    const auto version = [this] { return First("PRAGMA user_version")["user_version"].ToLong(); };
    const auto newest = static_cast<std::int64_t>(migrations.size());
    if (version() == newest) return;
    Transaction transaction(*this);  // another server may do the same
    // The version is read again under the write lock, since another process may have upgraded the
    // file after the first look. Then nothing is left to run.
    RunMigrations(migrations, version());
    RunScript(engine::Format("PRAGMA user_version = {0}", newest).c_str());
    transaction.Commit();
}

// Like Upgrade, but with a version for each feature, kept in a table within the same transaction
// as its changes. A feature without a row begins at 0.
void Database::Migrate(std::string_view feature, std::span<const char* const> migrations) {
    if (migrations.empty()) return;
    Transaction transaction(*this);
    RunScript(
        "CREATE TABLE IF NOT EXISTS featureVersions (feature TEXT PRIMARY KEY, version INTEGER NOT NULL) "
        "STRICT");
    const std::int64_t version =
        First("SELECT version FROM featureVersions WHERE feature = ?", {feature})["version"].ToLong();
    RunMigrations(migrations, version);
    if (version != std::ssize(migrations))
        Run("REPLACE INTO featureVersions VALUES (?, ?)", {feature, std::int64_t{std::ssize(migrations)}});
    transaction.Commit();
}

void Database::RunMigrations(std::span<const char* const> migrations, std::int64_t version) {
    if (version < 0 || version > std::ssize(migrations))
        throw engine::Error(file + " was written by a newer version of the game: update this one");
    // With version 2 of 5 migrations, those at index 2, 3 and 4 run; with version 5 the span is
    // empty.
    for (const char* migration : migrations.subspan(static_cast<std::size_t>(version)))
        RunScript(migration);
}

// Runs several statements in a row, while Prepare compiles just the first of a text. It takes no
// values and drops any rows.
void Database::RunScript(const char* text) {
    if (sqlite3_exec(connection.get(), text, nullptr, nullptr, nullptr) != SQLITE_OK) Fail(text);
}

sqlite3_stmt* Database::Prepare(std::string_view text) {
    // A reference into the map, so preparing fills the entry. After a failure it stays null and
    // the next call tries again. Each different text adds an entry for good, so changing values
    // are better bound than written into the text.
    sqlite3_stmt*& known = statements->byText[text];
    if (!known && sqlite3_prepare_v3(connection.get(), text.data(), static_cast<int>(text.size()),
                                     SQLITE_PREPARE_PERSISTENT, &known, nullptr) != SQLITE_OK)
        Fail(text);
    return known;
}

// Give a value for every ? of the text: bindings outlast the reset, so one left out would keep the
// value of an earlier call.
Value Database::Run(std::string_view text, Values values) {
    sqlite3_stmt* const statement = Prepare(text);
    // Also after an exception: a running statement would keep its old values.
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> reset(statement, sqlite3_reset);
    int index = 0;
    for (const Value& value : values) {
        if (Bind(statement, ++index, value) != SQLITE_OK) Fail(text);
    }

    Value rows = Value::List();
    int result;
    while ((result = sqlite3_step(statement)) == SQLITE_ROW) {
        Value row = Value::Table();
        // Columns are stored by name, so two of the same name in one query need an AS to keep
        // both.
        for (int i = 0; i < sqlite3_column_count(statement); ++i)
            row.Set(sqlite3_column_name(statement, i), Column(statement, i));
        rows.Add(std::move(row));
    }
    if (result != SQLITE_DONE) Fail(text);
    return rows;
}

std::int64_t Database::LastId() const {
    return sqlite3_last_insert_rowid(connection.get());
}

std::int64_t Database::WriteCount() const {
    // Counts since the connection was opened, including changes by triggers; two readings show
    // whether something was written in between.
    return sqlite3_total_changes64(connection.get());
}

bool Database::IsInTransaction() const {
    return !sqlite3_get_autocommit(connection.get());
}

// BEGIN IMMEDIATE takes the write lock at once, so what is read inside can't be outdated by
// another writer. Savepoints share one name, and SQLite takes the innermost, so nested
// transactions have to end in reverse order. What a nested one commits lasts only if the outer one
// commits too.
Transaction::Transaction(Database& database) : database(database), isNested(database.IsInTransaction()) {
    database.Run(isNested ? "SAVEPOINT nested" : "BEGIN IMMEDIATE");
}

void Transaction::Commit() {
    database.Run(isNested ? "RELEASE nested" : "COMMIT");
    // Set after the statement has succeeded, so a failed COMMIT is still rolled back by the
    // destructor.
    isCommitted = true;
}

Transaction::~Transaction() {
    if (isCommitted || !database.IsInTransaction())
        return;  // SQLite rolls back by itself when the disk is full
    // An exception that left the destructor would end the program.
    try {
        database.Run(isNested ? "ROLLBACK TO nested" : "ROLLBACK");
        // ROLLBACK TO undoes the changes but leaves the savepoint open, and the next RELEASE of an
        // outer one would meet it instead of its own.
        if (isNested) database.Run("RELEASE nested");
    } catch (...) {
        engine::LogCurrentException("rolling back a transaction");
    }
}
