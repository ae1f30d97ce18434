// The server's database: SQLite with prepared statements only.
//
//     const Value player = database.First("SELECT id, data FROM players WHERE device = ?", {device});
//     Transaction transaction(database);
//     database.Run("UPDATE players SET data = ? WHERE id = ?", {data, id});
//     transaction.Commit();
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/base/Value.h"

struct StartError;
struct sqlite3;
struct sqlite3_stmt;

/// For one thread at a time. Everything that fails throws an engine::Error.
class Database {
public:
    using Values = std::initializer_list<engine::Value>;

    /// Opens or creates the file, readable only by its owner, and runs the migrations (oldest first) that it has not seen.
    /// A damaged file, or one of a newer server, is left as it is: a StartError says what is wrong.
    Database(const std::string& file, std::span<const char* const> migrations);
    ~Database();

    /// The same for the tables of one feature, which have a version of their own.
    void Migrate(std::string_view feature, std::span<const char* const> migrations);

    /// Also while others write to this database.
    void CopyTo(const std::string& copy);
    /// Throws when it is damaged or the disk can't read it; IsDamaged says so from then on.
    void Check();
    /// Throws unless that file is a whole database.
    static void Verify(const std::string& file) { const Database opened(file); }
    /// Copies the tables of a damaged file into a new one, and builds the indexes anew. False when a table can't be read as a
    /// whole, unless it is expendable: of those it takes the rows that can be read and meet the condition. `complete` may add
    /// rows from elsewhere, and returns whether enough is there.
    static bool Salvage(const std::string& damaged, const std::string& file,
                        const std::map<std::string_view, std::string_view>& expendable,
                        const std::function<bool(Database&)>& complete);

    /// Each ? takes a number, a text or none. The result is a list of tables by column.
    engine::Value Run(std::string_view statement, Values values = {});
    /// The first of them; none when there is none.
    engine::Value First(std::string_view statement, Values values = {}) { return Run(statement, values)[0]; }
    /// Of the row that was inserted last.
    std::int64_t LastId() const;
    /// Rows that were inserted, updated or deleted since the file was opened.
    std::int64_t WriteCount() const;
    bool IsInTransaction() const;
    /// Whether a statement has failed because the file is damaged, or a check has found that.
    bool IsDamaged() const { return isDamaged; }

private:
    struct Close {
        void operator()(sqlite3* connection) const;
    };
    struct Statements;
    explicit Database(const std::string& file);
    std::string FindDamagedDocument();  // empty for none
    void RequireReadableFile();         // throws how to save what the disk still reads of it
    void TakeReadableRows(std::string_view table, const std::string& take);
    bool IsForNow(const StartError& error);
    void Upgrade(std::span<const char* const> migrations);
    void RunMigrations(std::span<const char* const> migrations, std::int64_t version);
    /// Several statements without values.
    void RunScript(const char* text);
    sqlite3_stmt* Prepare(std::string_view statement);
    [[noreturn]] void Fail(std::string_view doing);

    const std::string file;
    std::unique_ptr<sqlite3, Close> connection;
    std::unique_ptr<Statements> statements;  // destroyed before the connection
    bool isDamaged = false;
};

/// Rolls back at the end of its scope unless it was committed. Inside another transaction it is a savepoint.
class Transaction {
public:
    explicit Transaction(Database& database);
    ~Transaction();
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;
    /// Once the outermost one is committed, the changes survive a crash of program or machine.
    void Commit();

private:
    Database& database;
    const bool isNested;
    bool isCommitted = false;
};
