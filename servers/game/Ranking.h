// Leaderboards: scores by owner (a player or a clan), indexed for ranking.
//
//     Ranking week(call.database, "players/week");
//     week.Add(call.player->Id(), battle.experience);
//     for (const Ranking::Entry& entry : week.Range(1, 10)) ...
#pragma once

#include <cstdint>
#include <string>
#include <vector>

class Database;

/// A view of one board in the database. Equal scores are ordered by owner, so every place has one owner.
class Ranking {
public:
    struct Entry {
        std::int64_t owner, score;
        int place;  // from 1
    };

    Ranking(Database& database, std::string board) : database(database), board(std::move(board)) {}

    /// Both enter the owner when he is not on the board.
    void Add(std::int64_t owner, std::int64_t points);
    void Set(std::int64_t owner, std::int64_t score);
    void Remove(std::int64_t owner);
    void Clear();

    /// Both are 0 for an owner who is not on the board.
    std::int64_t Score(std::int64_t owner) const;
    int Place(std::int64_t owner) const;
    /// At most `count` entries, from that place downwards.
    std::vector<Entry> Range(int firstPlace, int count) const;

private:
    Database& database;
    std::string board;
};

/// All clans by their total score.
inline constexpr const char* kClansBoard = "clans";
