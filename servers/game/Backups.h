// Copies of the players' database, and the way back to them.
#pragma once

#include <string>

#include "engine/system/Files.h"
#include "servers/game/Database.h"

/// One from each of the last three days, beside the file: "players.db.backup1" is the newest.
class Backups {
public:
    explicit Backups(std::string file) : file(std::move(file)) {}

    bool Exist() const { return engine::FileExists(Name(1)); }
    /// Makes a copy unless there is one of today. `now` is in seconds since 1970. A failure is logged.
    void Update(Database& database, double now);
    /// Puts the newest good copy in the place of the damaged file, which is kept beside it. False when there is none.
    bool Restore() const;

private:
    std::string Name(int age) const { return file + ".backup" + std::to_string(age); }

    const std::string file;
};
