/*
 * Opens database files that are old, new, damaged or unreadable and checks that the players
 * survive or that the refusal names the reason. A test builds a good file, changes its bytes or
 * makes the disk fail, and opens it again. Refusal also compares the file before and after, so a
 * failed start that alters the file fails the test. Temporary Database objects close the file at
 * the end of their statement, before the next step reads it.
 */
#include <filesystem>

#include "engine/base/Object.h"
#include "engine/system/Files.h"
#include "game/server/StartFailure.h"
#include "servers/game/Database.h"
#include "servers/game/tests/BadDisk.h"

using testing::HasSubstr;

namespace {

constexpr const char* kFirst = "CREATE TABLE players (name TEXT)";
constexpr const char* kSecond = "ALTER TABLE players ADD COLUMN gold INTEGER DEFAULT 7";
// Versions are applied in order. A span of length 1 acts as an older program that knows just the
// first one.
constexpr const char* kVersions[] = {kFirst, kSecond};

struct DatabaseTest : testing::Test {
    engine::TemporaryFolder folder;
    const std::string file = folder.Path() + "/players.db";

    /// What it says when it can't be opened; it must not be changed then.
    std::string Refusal(std::span<const char* const> versions) const {
        const std::string before = engine::ReadFile(file);
        try {
            const Database database(file, versions);
        } catch (const engine::Error& error) {
            EXPECT_EQ(engine::ReadFile(file), before);
            return error.what();
        }
        return "";
    }
};

}  // namespace

TEST_F(DatabaseTest, PlayersSurviveMigrations) {
    Database(file, std::span(kVersions, 1)).Run("INSERT INTO players VALUES ('Fox')");
    // The second start finds the column there already; running the ALTER TABLE again would fail.
    for (int start = 0; start < 2; ++start) {
        const engine::Value fox = Database(file, kVersions).First("SELECT * FROM players");
        EXPECT_EQ(fox["name"].ToText(), "Fox");
        EXPECT_EQ(fox["gold"].ToInt(), 7);
    }
    EXPECT_THAT(Refusal(std::span(kVersions, 1)), HasSubstr("newer"));
}

TEST_F(DatabaseTest, ADamagedFileIsReportedAndKept) {
    Database(file, kVersions).Run("INSERT INTO players VALUES ('Fox', 1)");
    const std::string whole = engine::ReadFile(file);
    std::string torn = whole;
    torn.replace(4096, 2000, 2000, 'x');  // a page behind the first
    // No header at all, a cut within the second page (5000 lies between 4096 and 8192), and a
    // second page overwritten at its full length.
    for (const std::string& damaged : {std::string("no database at all"), whole.substr(0, 5000), torn}) {
        engine::WriteFile(file, damaged);
        EXPECT_THAT(Refusal(kVersions), HasSubstr(file + " is damaged"));
    }
}

/// SQLite's own check doesn't look into the pages of a long record.
TEST_F(DatabaseTest, ADamagedRecordIsDamage) {
    const char* const tables[] = {"CREATE TABLE players (name TEXT UNIQUE, data TEXT)"};
    // 20,000 characters don't fit into a page of 4096 bytes, so the record goes on in further
    // pages.
    const std::string data = R"({"Tanks": ")" + std::string(20'000, 'x') + R"("})";
    Database(file, tables).Run("INSERT INTO players VALUES ('Fox', ?)", {data});
    EXPECT_EQ(Refusal(tables), "");
    const std::string whole = engine::ReadFile(file);
    // The division rounds down to the start of the page that holds the end of the record: 21000 /
    // 4096 * 4096 would be 20480.
    const std::size_t end = whole.find(R"("})"), page = end / 4096 * 4096;
    std::string zeroed = whole, flipped = whole, misfiled = whole;
    zeroed.replace(page, 4096, 4096, '\0');
    // 0x78 becomes 0xF8, a byte that valid UTF-8 doesn't contain. The length and the structure of
    // the file stay as they were.
    flipped[end - 1] = static_cast<char>('x' | 0x80);
    for (const std::string& damaged : {zeroed, flipped}) {
        engine::WriteFile(file, damaged);
        EXPECT_THAT(Refusal(tables), HasSubstr("a record of the table players can't be read"));
    }
    misfiled[whole.rfind("Fox")] = 'B';  // in the index: nobody would find him by his name
    engine::WriteFile(file, misfiled);
    EXPECT_THAT(Refusal(tables), HasSubstr("index"));
}

TEST_F(DatabaseTest, AFileWhoseBeginningIsUnreadableCanBeSaved) {
    std::filesystem::create_symlink("/proc/self/mem", file);  // reading there fails like a bad sector
    try {
        const Database database(file, kVersions);
        ADD_FAILURE();
    } catch (const StartError& error) {
        EXPECT_EQ(error.failure, StartFailure::DataUnreadable);
        EXPECT_THAT(error.what(), HasSubstr("dd if="));
    }
}

TEST_F(DatabaseTest, AReadErrorIsNoDamage) {
    std::string tables;  // whose description takes several pages
    for (int i = 0; i < 50; ++i)
        tables += "CREATE TABLE another" + std::to_string(i) + " (name TEXT, gold INTEGER);";
    // The array holds pointers into tables, which must stay unchanged and alive while the versions
    // are in use.
    const char* const versions[] = {kFirst, tables.c_str()};
    Database(file, versions).Run("INSERT INTO players VALUES ('Fox')");
    BadDisk disk;
    bool hasFailed = true;
    // The failing read moves back by one with each start, until a start gets through without
    // meeting it. So each read of the opening fails once, and a report of damage, which isn't
    // caught here, would fail the test.
    for (int after = 0; hasFailed; ++after) {
        disk.Fail(BadDisk::Call::Read, after);
        try {
            const Database database(file, versions);
        } catch (const StartError& error) {
            EXPECT_EQ(error.failure, StartFailure::DataUnreadable) << error.what();
        }
        hasFailed = disk.Mend();
    }
    EXPECT_EQ(Database(file, versions).First("SELECT * FROM players")["name"].ToText(), "Fox");
}
