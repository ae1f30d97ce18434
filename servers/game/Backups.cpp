#include "servers/game/Backups.h"

#include <filesystem>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "game/server/StartFailure.h"
#include "servers/game/Period.h"

namespace fs = std::filesystem;

namespace {

constexpr int kKept = 3;

// The files carry the server's time, which may be ahead of the computer's.
double TimeOf(const std::string& file) {
    using namespace std::chrono;
    const auto time = file_clock::to_sys(fs::last_write_time(file));
    return duration<double>(time.time_since_epoch()).count();
}
void SetTime(const std::string& file, double time) {
    using namespace std::chrono;
    const sys_time<file_clock::duration> asSystemTime(
        duration_cast<file_clock::duration>(duration<double>(time)));
    fs::last_write_time(file, file_clock::from_sys(asSystemTime));
}

}  // namespace

void Backups::Update(Database& database, double now) {
    try {
        if (engine::FileExists(Name(1)) && kDay.EndAfter(TimeOf(Name(1))) == kDay.EndAfter(now)) return;
        const std::string copy = file + ".new";
        engine::DeleteFile(copy);
        database.CopyTo(copy);
        Database::Verify(copy);
        SetTime(copy, now);
        for (int age = kKept; age > 1; --age) {
            if (engine::FileExists(Name(age - 1))) fs::rename(Name(age - 1), Name(age));
        }
        fs::rename(copy, Name(1));
    } catch (...) {
        engine::LogCurrentException("copying the players");
    }
}

bool Backups::Restore() const {
    for (int age = 1; age <= kKept; ++age) {
        if (!engine::FileExists(Name(age))) continue;
        try {
            Database::Verify(Name(age));
        } catch (const std::exception& error) {
            engine::LogWarning("{0}", error.what());
            continue;
        }
        // The file is never missing, whatever fails: the next start would make a new one.
        engine::DeleteFile(file + ".damaged");
        fs::create_hard_link(file, file + ".damaged");
        for (const char* part : {"-wal", "-shm"}) {
            if (engine::FileExists(file + part)) fs::rename(file + part, file + ".damaged" + part);
        }
        engine::WriteFile(file, engine::ReadFile(Name(age)), engine::Readers::Owner);
        return true;
    }
    return false;
}
