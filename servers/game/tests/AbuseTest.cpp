// Clients that cheat, flood or send what no game would.
#include <future>
#include <list>

#include "engine/base/tests/LogRecorder.h"
#include "servers/game/Secret.h"
#include "servers/game/tests/GameServerTest.h"
#include "servers/game/tests/RawConnection.h"

using testing::HasSubstr;

namespace {

// The worker fulfils the first when it has started, and the test fulfils the second to let it
// finish. They are global because WorkSlowly stands in a table of requests and can't capture
// anything.
std::promise<void> slowWorkBegins, slowWorkMayEnd;

// Splits a request in two: the work runs apart and doesn't touch the call, then the second
// function gets the resumed call and stores the result as the player's gold.
void WorkSlowly(Call& call) {
    const auto work = [] {
        slowWorkBegins.set_value();
        // The limit lets the work end even if the test never fulfils the promise.
        slowWorkMayEnd.get_future().wait_for(std::chrono::seconds(20));
        return engine::Value(7);
    };
    call.Defer(work, [](Call& resumed, const engine::Value& result) { resumed.player->Set("Gold", result); });
}

// Constructed before main runs, so the request is registered before a test starts its server.
const RegisterFeature slowFeature({.name = "slow", .requests = {{"/test/slow", Access::Player, WorkSlowly}}});

using Abuse = GameServerTest;

}  // namespace

// The clock stands still while the player reports one victory after the other; it moves only for
// the honest battle at the end.
TEST_F(Abuse, BattlesPayForNoMoreTimeThanHasPassed) {
    const auto cheat = [&] {
        // Returns by how much the gold has grown after a hundred battles.
        const std::int64_t gold = Has("Gold");
        for (int i = 0; i < 100; ++i) {
            Report(Begin("room"),
                   {Event(0, "takeItem", R"(,"item":"Fuel","amount":1)"),
                    Event(1, "takeItem", R"(,"item":"Gold","amount":1)"), Event(2, "end", kWon)});
            // Keeps fuel in stock, so that a lack of it isn't what ends the earnings.
            Give(client, "Fuel", 10);
        }
        return Has("Gold") - gold;
    };
    // A hundred battles each claim a piece of gold besides the victory, yet bring 30 together. The
    // next hundred bring 0, as no time has passed in between.
    EXPECT_EQ(cheat(), 30);
    // Taken after the first round, so the second must leave these unchanged too.
    const std::int64_t silver = Has("Silver"), experience = Has("Experience");
    EXPECT_EQ(cheat(), 0);
    EXPECT_EQ(Has("Silver"), silver);
    EXPECT_EQ(Has("Experience"), experience);

    // Once 300 seconds have passed, the same player is paid in full for them and for one kill: the
    // refused battles don't count against him.
    const Value honest = Begin("honest");
    now += 300;
    const Value result = Report(honest, {Event(0, "kill"), Event(1, "end", kWon)});
    EXPECT_EQ(result["stats"]["silverBase"].ToInt(), SilverFor(300, 1));
    EXPECT_EQ(result["result"]["award"]["value"].ToInt(), 400);
}

TEST_F(Abuse, SilentConnectionsHoldUpNeitherRequestsNorShutdown) {
    // Both ends of a connection are in this process, so a thousand of them can take two thousand
    // descriptors.
    RawConnection::RaiseFileLimit();
    RawConnection slow(server->Port(), INADDR_LOOPBACK + 1);
    // The blank line that ends the headers is missing until later, so this request is unfinished
    // while the flood arrives.
    slow.Send("GET /options/realtime HTTP/1.1\r\n");
    std::list<RawConnection> idle;
    // Odd ones send nothing and even ones stop inside a header. The list keeps this end of them
    // open, also while the server shuts down.
    for (int i = 0; i < 1000; ++i)  // more than the server keeps
        ASSERT_TRUE(
            idle.emplace_back(server->Port()).Send(i % 2 ? "" : "POST /player/save HTTP/1.1\r\nContent-Le"));
    const auto start = std::chrono::steady_clock::now();
    EXPECT_TRUE(SignedClient(server->Url()).Start());
    slow.Send("\r\n");
    EXPECT_THAT(slow.Receive(), HasSubstr(" 200 ")) << "another machine loses its connection";
    server.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(8))
        << "it waited for their timeout";
}

TEST_F(Abuse, LargeRequestsAreCutOffEarly) {
    const std::string head = "POST /rooms/session HTTP/1.1\r\n";
    RawConnection announced(server->Port());
    // Four bytes of the eight million are sent, so the refusal must rest on the announced length
    // alone.
    announced.Send(head + "Content-Length: 8000000\r\n\r\n&&&&");
    EXPECT_THAT(announced.Receive(), HasSubstr(" 413 "));

    const std::string filler(0x10000, 'a');
    // Three ways to go on without end: chunk after chunk, the extension of a single chunk, and one
    // header. Chunk sizes are hexadecimal, so "10000" is the filler's 0x10000, or 65536 bytes.
    const std::pair<std::string, std::string> endless[] = {
        {"Transfer-Encoding: chunked\r\n\r\n", "10000\r\n" + filler + "\r\n"},
        {"Transfer-Encoding: chunked\r\n\r\n1;", filler},
        {"X-Header: ", filler}};
    for (const auto& [start, piece] : endless) {
        RawConnection connection(server->Port());
        connection.Send(head + start);
        int pieces = 0;
        // Sending fails once the server has closed the connection. Reaching 1000 pieces would mean
        // that it had let some 65 MB pass.
        while (pieces < 1000 && connection.Send(piece))
            ++pieces;
        EXPECT_LT(pieces, 1000) << start;
    }

    // Many fields in few bytes: this one gets a regular answer with an error instead of a cut
    // connection.
    SignedClient::Fields fields(5000, {"a", ""});
    EXPECT_EQ(client.Ask("/player/eula/accept", fields)["error"].ToInt(), 1000);
}

TEST_F(Abuse, FewLongRequestsAreInMemoryAtOnce) {
    const std::string start = "POST /rooms/session HTTP/1.1\r\nContent-Length: 1000000\r\n\r\n";
    std::list<RawConnection> senders;
    for (int i = 0; i < 100; ++i)
        senders.emplace_back(server->Port()).Send(start);
    // The first sender is dropped without an answer, while the last can still deliver its whole
    // megabyte and have it judged.
    EXPECT_EQ(senders.front().Receive(), "") << "it makes room for later ones";
    senders.back().Send(std::string(1'000'000, 'a'));
    EXPECT_THAT(senders.back().Receive(), HasSubstr(" 403 "));
}

TEST_F(Abuse, NothingIsStoredThatCannotBeReadBack) {
    // The byte 0xff occurs nowhere in valid UTF-8.
    EXPECT_EQ(client.Ask("/player/registration/register", {{"email", "a\xff@example.org"}})["error"].ToInt(),
              1000);
    // nested(2) is "[[]]". The object around it in the requests below adds a level, which makes
    // 500 of 499.
    const auto nested = [](std::size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    for (const std::string& value : {nested(499), '"' + std::string(20'000, 'x') + '"'}) {
        const Value response = client.Ask("/player/save", {{"data", R"({"Achievements":)" + value + "}"}});
        EXPECT_EQ(response["error"].ToInt(), 1000);
    }
    EXPECT_EQ(Report(Begin("room"), {Event(0, "end", R"(,"deep":)" + nested(499))})["error"].ToInt(), 1000);
    // A new start has to read the stored profile, which shows that the refused values left it
    // whole.
    ASSERT_TRUE(client.Start());
    EXPECT_EQ(Has("Gold"), 25);
}

TEST_F(Abuse, SlowWorkHoldsUpNobodyElse) {
    // A promise can be fulfilled only once, so new ones let the test run repeatedly in one
    // process.
    slowWorkBegins = {};
    slowWorkMayEnd = {};
    SignedClient other = NewClient();
    auto slow = std::async(std::launch::async, [&] { return other.Ask("/test/slow"); });
    // Without this wait the next request might be answered before the slow work has even begun,
    // and prove nothing.
    slowWorkBegins.get_future().wait();
    EXPECT_EQ(Has("Gold"), 25);
    // The slow request is still open, so the answer above has overtaken it.
    EXPECT_EQ(slow.wait_for(std::chrono::seconds(0)), std::future_status::timeout);
    slowWorkMayEnd.set_value();
    EXPECT_EQ(slow.get()["profileChanges"]["Gold"].ToInt(), 7);
}

TEST_F(Abuse, UnsignedRequestsDontFillTheLog) {
    engine::LogRecorder log;
    // Spares the console; the recorder has to get the lines all the same, which the lower bound
    // below confirms.
    engine::SetLogToConsole(false);
    for (int i = 0; i < 300; ++i)
        client.AskOpenly("/options/load", {});
    engine::SetLogToConsole(true);
    EXPECT_GT(log.Lines().size(), 0u);
    EXPECT_LT(log.Lines().size(), 30u);
}

TEST_F(Abuse, PasswordGuessesAreLimitedPerAccountAndPlayer) {
    // The UPDATE names no player, so it must run before NewClient adds others, who would get this
    // address too.
    server->Run([&](Call& call) {
        call.database.Run("UPDATE players SET email = 'fox@example.org', password = ?",
                          {HashPassword("a long password")});
    });
    constexpr int kWrong = 1000, kTooMany = 1005;
    const auto logIn = [](auto&& who, const char* email, const char* password) {
        return who.Ask("/player/login", {{"email", email}, {"password", password}})["error"].ToInt();
    };
    // A new client for each guess leaves only the account's own count to stop them. The capitals
    // show that both spellings count as one account.
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(logIn(NewClient(), "FOX@example.org", "guess"), kWrong);
    // Even the right password is refused now; 12 seconds later it is accepted.
    EXPECT_EQ(logIn(NewClient(), "fox@example.org", "a long password"), kTooMany);
    now += 12;
    EXPECT_EQ(logIn(NewClient(), "fox@example.org", "a long password"), 0);

    // The reverse: one client and a new address each time. The sixth is refused although nobody
    // has tried that address before.
    SignedClient guesser = NewClient();
    for (const char* email : {"a@b", "b@b", "c@b", "d@b", "e@b"})
        EXPECT_EQ(logIn(guesser, email, "guess"), kWrong);
    EXPECT_EQ(logIn(guesser, "f@b", "guess"), kTooMany) << "his guesses count for all addresses";
}

TEST(Secret, APasswordIsVerifiedAtTheCostThatItsHashNames) {
    const std::string hash = HashPassword("Fox");
    // The first ones named none: of "Fox" with the salt "salt".
    const std::string first = "salt:4d7f4522d040be6c5037bce43de06b52e7d23722925aafee566a523ebee3f12e";
    // Both forms must accept the right password and refuse one that differs only in a capital.
    for (const std::string& stored : {hash, first}) {
        EXPECT_TRUE(VerifyPassword("Fox", stored));
        EXPECT_FALSE(VerifyPassword("fox", stored));
    }
    EXPECT_FALSE(VerifyPassword("", "")) << "he has none";
}

TEST_F(Abuse, AnOldRequestNeverRunsAgainButAnOvertakenOneRuns) {
    client.Ask("/player/changeNickName", {{"nick", "Fox"}});
    // Prepared now but sent after a later request, as when a slow network changes the order. It
    // must still run.
    const auto purchase = client.Prepare("/player/changeNickName", {{"nick", "Red Fox"}});
    client.Ask("/player/eula/accept");
    EXPECT_EQ(client.Send(purchase)["status"].ToInt(), 1);
    // With the old name back, a second run of the purchase would change something again and show
    // in the gold.
    Give(client, "NickName", "Fox");
    for (int i = 0; i < 60; ++i)
        client.Ask("/player/eula/accept");
    EXPECT_EQ(client.Send(purchase)["error"].ToInt(), 1002);
    // One purchase has taken 10 from the first 25; a repeated one would have left less.
    EXPECT_EQ(Has("Gold"), 15);
}
