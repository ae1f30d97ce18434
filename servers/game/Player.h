// A player as the server keeps him: the document that clients read, and the rules of what changes it.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Value.h"

class Catalogue;
class Database;
struct Nick;

/// Handlers get players from their Call, which stores the changes and sends them to the client.
class Player {
public:
    /// Adds a player to the database and returns his id. `now` is in seconds since 1970.
    static std::int64_t Create(Database& database, const Catalogue& catalogue, double now);
    /// Refuses the request when there is no such player.
    Player(Database& database, const Catalogue& catalogue, std::int64_t id, double now);
    Player(const Player&) = delete;

    std::int64_t Id() const { return id; }
    /// A member of the document, "Silver"; none when it isn't there.
    const engine::Value& operator[](std::string_view key) const { return data[key]; }
    void Set(std::string_view key, engine::Value value);
    /// After a change inside a list or table of the document.
    void Touch(std::string_view key) { Set(key, data[key]); }
    /// Part of the next "profileChanges" only, never of the document: for messages that the client must see once.
    void SendOnce(std::string_view key, engine::Value value);
    /// What waits for the next "profileChanges" under that key; none when nothing does.
    const engine::Value& Unsent(std::string_view key) const { return changes[key]; }

    /// A second document that only the server reads: counters, cooldowns, "country".
    const engine::Value& State(std::string_view key) const { return state[key]; }
    void SetState(std::string_view key, engine::Value value);

    /// False when the name is taken.
    bool Rename(const Nick& nick);

    /// {"currency": "Gold", "value": 10}. Too little money refuses the request, and nothing of it is done.
    void Pay(const engine::Value& price);
    void Earn(const engine::Value& price);
    void EarnExperience(std::int64_t amount);
    int Level() const;
    /// Clamped to 0..MaxFuel.
    void AddFuel(double amount);
    /// Client and server count the refuelling, each by its own clock, and may differ by so much.
    static constexpr double kFuelDrift = 0.5;
    bool IsVip() const;

    /// One of the owned vehicles, to be changed in place; then Touch("Tanks").
    const engine::Value& Tank(std::int64_t tank) const { return data["Tanks"][std::to_string(tank)]; }
    static engine::Value NewTank(std::int64_t tank);

    // --- What the client saves itself: settings and progress without value
    /// Whether a session whose data is based on that save is up to date. It may have missed the response to its last save.
    bool IsUpToDate(std::int64_t save, std::string_view session) const;
    /// Refuses a save that is too large.
    void ApplySave(const engine::Value& saved, std::int64_t time, std::string_view session);
    /// {playerId, timestamp, data}: the whole player for his client.
    engine::Value Profile() const;

    // --- For the request processor
    /// The unsent changes, which count as delivered from now on.
    engine::Value TakeChanges();
    /// Changes that never reached the client become unsent again; members of the document with their current values.
    void Resend(const engine::Value& lost);
    /// Writes nothing when nothing has changed.
    void Save();

private:
    void Refresh();

    Database& database;
    const Catalogue& catalogue;
    std::int64_t id = 0;
    std::int64_t timestamp = 0,
                 lastTimestamp = 0;  // of the last save and the one before, by their clients' clocks
    std::string saver;               // the session of the last one
    double now = 0;
    engine::Value data, state, changes;
    bool isDirty = false;
};
