// The server's file: SQLite with prepared statements only.
//
//     const Value player = database.First("SELECT id, data FROM players WHERE device = ?", {device});
//     Transaction all(database);
//     database.Run("UPDATE players SET data = ? WHERE id = ?", {data, id});
//     all.Commit();
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/base/Value.h"

struct sqlite3;
struct sqlite3_stmt;

/// For one thread at a time. Everything that fails raises an engine::Error.
class Database {
public:
    using Values = std::initializer_list<engine::Value>;

    /// Opens the file, or makes it; only its owner can read it. Versions are the statements that each version of the
    /// server has added, the oldest first; those that the file hasn't seen run now. A damaged file, or one of a newer
    /// server, is left as it is.
    Database(const std::string& file, std::span<const char* const> versions);
    ~Database();

    /// Each ? takes a number, a text or none. The result is a list of tables by column.
    engine::Value Run(std::string_view statement, Values values = {});
    /// The first of them; none when there is none.
    engine::Value First(std::string_view statement, Values values = {}) { return Run(statement, values)[0]; }
    /// Of the row that was inserted last.
    std::int64_t LastId() const;

private:
    struct Close {
        void operator()(sqlite3* connection) const;
    };
    struct Statements;
    void Check();
    void Upgrade(std::span<const char* const> versions);
    /// Several statements without values.
    void Prepare(const char* text);
    sqlite3_stmt* Find(std::string_view statement);
    [[noreturn]] void Fail(std::string_view doing) const;
    [[noreturn]] void FailDamaged(std::string_view reason) const;

    const std::string file;
    std::unique_ptr<sqlite3, Close> connection;
    std::unique_ptr<Statements> statements;  // these go first
};

/// All changes since its beginning, or none: what isn't committed is undone when this goes.
class Transaction {
public:
    explicit Transaction(Database& database) : database(database) { database.Run("BEGIN IMMEDIATE"); }
    ~Transaction();
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;
    /// They last from here on, whatever happens to program and machine.
    void Commit();

private:
    Database& database;
    bool isOver = false;
};
