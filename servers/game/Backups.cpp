#include "servers/game/Backups.h"

#include <filesystem>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "game/server/StartFailure.h"
#include "servers/game/Period.h"

namespace fs = std::filesystem;

namespace {

constexpr int kKept = 3;

/// Most of the file is about battles that are paid, and responses that have arrived: damage there costs nobody his progress.
/// Without its session a game must be started again, and missing players may be in the latest copy.
const std::map<std::string_view, std::string_view> kExpendable{
    {"battles", "isReadable(tally) AND isReadable(start) AND isReadable(result)"},
    {"messages", "true"},
    {"players", "isReadable(data) AND isReadable(state) AND isReadable(revisions)"},
    {"responses", "false"},
    {"sessions", "true"}};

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
        try {
            database.CopyTo(copy);
            Database::Verify(copy);
        } catch (...) {
            engine::DeleteFile(copy);  // the disk may be full
            database.Check();          // or the database itself damaged
            throw;
        }
        SetTime(copy, now);
        for (int age = kKept; age > 1; --age) {
            if (engine::FileExists(Name(age - 1))) fs::rename(Name(age - 1), Name(age));
        }
        fs::rename(copy, Name(1));
    } catch (...) {
        engine::LogCurrentException("copying the players");
    }
}

Restored Backups::Restore() const {
    if (Salvage()) return Restored::Players;
    if (Salvage(true)) return Restored::Copy;
    for (int age = 1; age <= kKept; ++age) {
        if (!engine::FileExists(Name(age))) continue;
        try {
            Database::Verify(Name(age));
        } catch (const std::exception& error) {
            engine::LogWarning("{0}", error.what());
            continue;
        }
        ReplaceBy(Name(age));
        return Restored::Copy;
    }
    return Restored::Nothing;
}

bool Backups::Salvage(bool mayGoBack) const {
    const std::string saved = file + ".saved";
    engine::DeleteFile(saved);
    try {
        const bool isSaved = Database::Salvage(
            file, saved, kExpendable, [&](Database& players) { return Complete(players, mayGoBack); });
        if (isSaved) ReplaceBy(saved);
        engine::DeleteFile(saved);
        return isSaved;
    } catch (...) {
        engine::DeleteFile(saved);  // the disk may be full
        throw;
    }
}

/// Takes the missing players from the latest copy, which has the same progress if they haven't fought since. Returns whether
/// nobody is missing then: each player has begun on a device.
bool Backups::Complete(Database& saved, bool mayGoBack) const {
    const auto isComplete = [&] { return saved.First("PRAGMA main.foreign_key_check(devices)").IsNone(); };
    if (isComplete()) return true;
    if (!engine::FileExists(Name(1))) return false;
    saved.Run("ATTACH ? AS copy", {engine::SystemPath(Name(1))});
    // Nobody knows whose battle it was that can't be read.
    const engine::Value lostBattle = saved.First(
        "SELECT 1 FROM main.sqlite_sequence AS latest LEFT JOIN copy.sqlite_sequence AS copied USING (name) "
        "WHERE name = 'battles' AND latest.seq - ifnull(copied.seq, 0) > "
        "(SELECT count(*) FROM main.battles WHERE id > ifnull(copied.seq, 0))");
    if (!lostBattle.IsNone() && !mayGoBack) return false;
    saved.Run(
        "INSERT OR IGNORE INTO main.players SELECT * FROM copy.players WHERE (? OR id NOT IN "
        "(SELECT battle.player FROM main.battles AS battle LEFT JOIN copy.battles AS copied USING (id) "
        "WHERE battle.tally IS NOT copied.tally)) "
        // A copy from before an update would need its migrations.
        "AND NOT EXISTS (SELECT * FROM main.featureVersions EXCEPT SELECT * FROM copy.featureVersions)",
        {mayGoBack});
    saved.Run("DETACH copy");
    return isComplete();
}

void Backups::ReplaceBy(const std::string& source) const {
    const std::string content = file + ".new";
    engine::WriteFile(content, engine::ReadFile(source), engine::Readers::Owner);
    std::string damaged = file + ".damaged";
    for (int number = 2; engine::FileExists(damaged); ++number)
        damaged = file + ".damaged" + std::to_string(number);
    // The file is never missing, whatever fails: the next start would make a new one.
    std::error_code noLink;
    fs::create_hard_link(file, damaged, noLink);
    for (const char* part : {"-wal", "-shm"}) {
        if (engine::FileExists(file + part)) fs::rename(file + part, damaged + part);
    }
    // exFAT has none, so it is missing for a moment there: see FinishRepair.
    if (noLink) fs::rename(file, damaged);
    fs::rename(content, file);
    engine::LogError("{0} was damaged; it is kept as {1}", file, damaged);
}

void Backups::FinishRepair() const {
    const std::string content = file + ".new";
    if (!engine::FileExists(file) && engine::FileExists(content)) fs::rename(content, file);
}
