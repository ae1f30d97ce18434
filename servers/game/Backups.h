// Copies of the players' database, and the way back to them.
#pragma once

#include <string>

#include "engine/system/Files.h"
#include "servers/game/Database.h"

enum class Restored { Nothing, Players, Copy };

/// One from each of the last three days, beside the file: "players.db.backup1" is the newest.
class Backups {
public:
    explicit Backups(std::string file) : file(std::move(file)) {}

    bool Exist() const { return engine::FileExists(Name(1)); }
    /// Makes a copy unless there is one of today. `now` is in seconds since 1970. A failure is logged; when the reason is the
    /// database itself, it is damaged from then on.
    void Update(Database& database, double now);
    /// Replaces the damaged file, which is kept beside it, by what can be read of it or else by the newest good copy.
    Restored Restore() const;
    /// Replaces it only when that costs nobody his progress, or with `mayGoBack` only those who can't be read.
    bool Salvage(bool mayGoBack = false) const;
    /// Puts a missing file in place whose repair was cut short.
    void FinishRepair() const;

private:
    bool Complete(Database& saved, bool mayGoBack) const;
    void ReplaceBy(const std::string& source) const;
    std::string Name(int age) const { return file + ".backup" + std::to_string(age); }

    const std::string file;
};
