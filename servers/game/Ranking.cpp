/*
 * Reads and writes the scores of one board, and works out places when asked instead of storing
 * them. Place and Range must keep the same order, higher scores first and then lower owners, or a
 * list would contradict an owner's own place.
 */
#include "servers/game/Ranking.h"

#include <algorithm>

#include "servers/game/Database.h"

using engine::Value;

void Ranking::Add(std::int64_t owner, std::int64_t points) {
    Set(owner, Score(owner) + points);
}

void Ranking::Set(std::int64_t owner, std::int64_t score) {
    // An equal score updates no row, so repeating it is not a write.
    database.Run(
        "INSERT INTO scores (board, owner, score) VALUES (?1, ?2, ?3) "
        "ON CONFLICT DO UPDATE SET score = ?3 WHERE score <> ?3",
        {board, owner, score});
}

void Ranking::Remove(std::int64_t owner) {
    database.Run("DELETE FROM scores WHERE board = ? AND owner = ?", {board, owner});
}

void Ranking::Clear() {
    database.Run("DELETE FROM scores WHERE board = ?", {board});
}

std::int64_t Ranking::Score(std::int64_t owner) const {
    return database.First("SELECT score FROM scores WHERE board = ? AND owner = ?", {board, owner})["score"]
        .ToLong();
}

// Counts those ahead: with 50 for owner 3 and 40 for owners 2 and 7, owner 7 gets 1 + 1 + 1 = 3.
// An absent owner yields no row, hence 0.
int Ranking::Place(std::int64_t owner) const {
    return database
        .First(
            "SELECT 1 + (SELECT count(*) FROM scores WHERE board = ?1 AND score > own.score) "
            "+ (SELECT count(*) FROM scores WHERE board = ?1 AND score = own.score AND owner < ?2) AS place "
            "FROM scores AS own WHERE board = ?1 AND owner = ?2",
            {board, owner})["place"]
        .ToInt();
}

std::vector<Ranking::Entry> Ranking::Range(int firstPlace, int count) const {
    int place = std::max(firstPlace, 1);
    // Place 11 skips 10 rows. A negative limit would mean no limit to SQLite, so it becomes 0.
    const Value rows = database.Run(
        "SELECT owner, score FROM scores WHERE board = ? ORDER BY score DESC, owner LIMIT ? OFFSET ?",
        {board, std::max(count, 0), place - 1});
    std::vector<Entry> entries;
    for (const Value& row : rows.Items())
        entries.push_back({row["owner"].ToLong(), row["score"].ToLong(), place++});
    return entries;
}
