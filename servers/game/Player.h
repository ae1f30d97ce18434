// A player as the server keeps him: the document that clients read, and the rules of what changes it.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Value.h"

class Call;
struct Nick;

/// Handlers get players from their Call, which stores the changes and sends them to the client.
class Player {
public:
    /// Adds a player to the database and returns his id.
    static std::int64_t Create(const Call& call);
    /// Refuses the request when there is no such player.
    Player(const Call& call, std::int64_t id);
    Player(const Player&) = delete;

    std::int64_t Id() const { return id; }
    /// A member of the document, "Silver"; none when it isn't there.
    const engine::Value& operator[](std::string_view key) const { return data[key]; }
    void Set(std::string_view key, engine::Value value);
    /// After a change inside a list or table of the document.
    void Touch(std::string_view key) { Set(key, data[key]); }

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
    bool IsVip() const;

    /// One of the owned vehicles, to be changed in place; then Touch("Tanks").
    const engine::Value& Tank(std::int64_t tank) const { return data["Tanks"][std::to_string(tank)]; }
    static engine::Value NewTank(std::int64_t tank);

    // --- What the client saves itself: settings and progress without value
    /// Refuses a save that is too large.
    void ApplySave(const engine::Value& saved, std::string_view session);
    /// The session of the last save; empty when there was none.
    std::string_view Saver() const { return state["saver"].ToText(); }
    /// Whether another session has saved after that revision.
    bool HasOtherSaveSince(std::int64_t revision, std::string_view session) const;

    // --- For the client
    /// {playerId, timestamp, data}: the whole player.
    engine::Value Profile() const;
    /// The members of the document that have changed after that revision.
    engine::Value ChangesSince(std::int64_t revision) const;

    /// Writes nothing when nothing has changed.
    void Save();

private:
    void InstallKnownTank();
    void Refresh();
    void Stamp(std::string_view key);

    const Call& call;
    const std::int64_t id;
    engine::Value data, state;
    engine::Value revisions;  // by key of the document: which one changed it last
    bool isDirty = false;
};
