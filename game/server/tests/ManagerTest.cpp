/*
 * Runs the real HTTP client against small scripted servers and checks what it sends, logs, stores
 * and reports. A test starts a TestServer with a handler, points the client at it with UseServer,
 * and sends a request, mostly through Post, which runs frames until a callback has come. Handlers
 * share local variables with their test, so changing the answer between two requests changes the
 * next response. Those variables are declared before the server, so they outlive it. Most answers
 * go through AnswerSigned, because the client takes a response with a missing or wrong signature
 * for a failure.
 */
#include <gmock/gmock.h>

#include "engine/base/Text.h"
#include "game/server/tests/ServerWorld.h"
#include "game/ui/localization/Localizer.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Client = TestServer::Client;
using Code = Http::Error;

namespace {

struct ManagerTest : testing::Test, ServerWorld {};

// Keeps the order and any duplicates, so the test can check the exact sequence: "a=1&b=2" gives
// "a" and "b". A field without an equals sign is returned whole.
std::vector<std::string> FieldNames(const std::string& body) {
    std::vector<std::string> names;
    for (const std::string_view field : Split(body, '&'))
        names.emplace_back(field.substr(0, field.find('=')));
    return names;
}

}  // namespace

TEST_F(ManagerTest, RequestsCarryIdentityAndSignature) {
    std::vector<std::string> requests;
    TestServer server([&](Client& client) {
        requests.push_back(client.request);
        AnswerSigned(client, R"({"status": 1, "device": "a phone", "token": "page secret"})");
    });
    UseServer(server.Url(""));
    http.Login("fox@example.org", "my secret", {});
    // The GUID comes from "device" in the response, so once it is there the log-in has been
    // answered and the next request can carry it.
    RunUntil([&] { return !profile->AppGuid().empty(); });
    // Replaces whatever token the log-in left. The slash is there to show that the token is
    // escaped in the body, where it becomes %2F.
    http.SetSessionToken("a/token");
    EXPECT_EQ(Post("/player/eula/accept").successes, 1);

    // The body starts after the blank line; the 4 skips the two line breaks that find has located.
    const std::string first = requests[0].substr(requests[0].find("\r\n\r\n") + 4);
    EXPECT_THAT(FieldNames(first), ElementsAre("email", "password", "application", "version", "device",
                                               "platform", "market", "requestNum", "revision"));
    // At the first request the client has no GUID yet, so "device" is sent empty rather than left
    // out, and the count starts at 1.
    EXPECT_THAT(first, testing::EndsWith("&device=&platform=android&market=google&requestNum=1&revision=0"));
    // The signature is the hash of the key followed by the body exactly as sent, escapes included.
    // A change to the order of fields or to the escaping changes it too.
    EXPECT_THAT(requests[0], HasSubstr("X-SIGNATURE: " + Sha512(kKey + first) + "\r\n"));
    // The second request shows what the first one left behind: the GUID from the response, the
    // token and the next number.
    EXPECT_THAT(requests[1],
                HasSubstr("&device=a%20phone&platform=android&market=google&token=a%2Ftoken&requestNum=2"));
    // The GUID is stored per region, and UseServer always chooses Europe.
    EXPECT_EQ(Preferences::Current().GetText("GUID_Europe"), "a phone");

    setenv("VELLOA_BROWSER", "true", 1);  // a program that does nothing
    http.OpenURL(Http::Manager::ROUTE_PROFILE);
    RunUntil([&] { return httpLog.lines.find("Opening URL") != std::string::npos; });
    EXPECT_THAT(httpLog.lines, HasSubstr("email=fox@example.org"));
    // Each secret is searched for both as it is and as it looks in a URL or body, since hiding
    // only one form would let the other into the log.
    for (const char* secret :
         {"my secret", "my%20secret", "a/token", "a%2Ftoken", "page secret", "page%20secret", kKey})
        EXPECT_THAT(httpLog.lines, Not(HasSubstr(secret)));
}

TEST_F(ManagerTest, EveryFailureOfTheServerReachesTheCallerOnce) {
    // The handler runs after this call has returned, so it holds its own copy of the text.
    const auto body = [](std::string_view text) {
        return [text = std::string(text)](Client& client) { AnswerSigned(client, text); };
    };
    // Each case pairs a server's behaviour with the code and a part of the error text that the
    // caller must see. A 503 counts as InternalDeploying only if it brings a message. Error
    // numbers may come as text, like "3000". A refusal without a number is still a failure, though
    // its code is NoError.
    const struct {
        const char* name;
        std::function<void(Client&)> server;
        Code code;
        const char* error;
        bool isNetworkError = false;
    } cases[] = {
        {"an error", [](Client& client) { client.Answer(500, "oh"); }, Code::InternalServerError, "500"},
        {"an update",
         [](Client& client) { client.Answer(503, R"({"status":0,"error":1503,"message":"Back at 8"})"); },
         Code::InternalDeploying, "503"},
        {"an update without a word",
         [](Client& client) { client.Answer(503, R"({"status":0,"error":1503})"); },
         Code::InternalServerError, "503"},
        {"a page", [](Client& client) { client.Answer(200, "<html>Log in to this network</html>"); },
         Code::InternalServerError, "doesn't contain header"},
        {"a stranger", [](Client& client) { AnswerSigned(client, "{}", "other"); }, Code::InternalServerError,
         "HACK"},
        {"half an answer",
         [](Client& client) {
             // Promises 100 bytes but sends 9 of them, so the connection ends in the middle of the
             // body.
             client.Send("HTTP/1.1 200 OK\r\nContent-Length: 100\r\nX-SIGNATURE: a\r\n\r\n{\"status\"");
         },
         Code::InternalServerError, "", true},
        {"nothing", [](Client& client) { client.Reset(); }, Code::InternalServerError, "", true},
        {"half a JSON", body(R"({"status": 1, "token": "secret)"), Code::InternalServerError,
         "JSON parse error"},
        {"a list", body("[1]"), Code::InternalServerError, "JSON parse result is NULL"},
        {"no status", body("{}"), Code::InternalServerError, "doesn't contain key 'status'"},
        {"a wrong status", body(R"({"status": "abc"})"), Code::InternalServerError, "Can't convert 'status'"},
        {"a refusal", body(R"({"status": 0, "error": "3000"})"), Code::ShopNotEnoughMoney,
         "equals to 0, error: 3000 (ShopNotEnoughMoney)"},
        {"a refusal without sense", body(R"({"status": 0, "error": {}})"), Code::InternalServerError, "1002"},
        {"a bare refusal", body(R"({"status": 0})"), Code::NoError, "equals to 0"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        TestServer server(test.server);
        UseServer(server.Url(""));
        const Outcome outcome = Post("/any");
        EXPECT_EQ(outcome.successes, 0);
        // Both counts are checked, so a request that called both callbacks, or one of them twice
        // in the same frame, would be noticed.
        EXPECT_EQ(outcome.failures, 1);
        EXPECT_EQ(outcome.code, test.code);
        EXPECT_THAT(outcome.error, HasSubstr(test.error));
        EXPECT_EQ(outcome.isNetworkError, test.isNetworkError);
    }
    // The half JSON holds a token, so the message about the parse error must not quote the text it
    // failed on.
    EXPECT_THAT(httpLog.lines, Not(HasSubstr("secret")));
    // Port 1 stands for a server that cannot be reached at all, where even the connection fails.
    UseServer("http://127.0.0.1:1");
    EXPECT_TRUE(Post("/any").isNetworkError);
    EXPECT_FALSE(world.IsQuitting());
}

TEST_F(ManagerTest, AfterALostResponseTheProfileIsSavedSoon) {
    int saves = 0;
    bool isLost = false;
    TestServer server([&](Client& client) {
        const bool isSave = client.request.starts_with("POST /player/save");
        saves += isSave;
        // Saves are answered even while other responses are lost. The status 0 makes every answer
        // a refusal, which the first half of the test needs.
        isLost && !isSave ? client.Reset() : AnswerSigned(client, R"({"status": 0, "revision": 1})");
    });
    UseServer(server.Url(""));
    EXPECT_EQ(Post("/shop/buyTank").failures, 1);
    Pass(11);
    EXPECT_EQ(saves, 0) << "a refusal is a response";
    isLost = true;
    // The client cannot know whether this purchase took place, so it must save without being
    // asked.
    EXPECT_EQ(Post("/shop/buyTank").failures, 1);
    RunUntil([&] { return saves > 0; });
}

TEST_F(ManagerTest, ProfileChangesApplyBeforeTheCallback) {
    LoadAll();
    std::string answer = R"({"status": "1", "profileChanges": {"Silver": 12}})";
    TestServer server([&](Client& client) { AnswerSigned(client, answer); });
    UseServer(server.Url(""));
    int silver = 0;
    // The callback copies the silver at the moment it runs. If the changes were applied after it,
    // the copy would not be 12.
    http.RateThisGame([&](Http::IResponse&) { silver = profile->Silver(); }, {});
    RunUntil([&] { return silver != 0; });
    EXPECT_EQ(silver, 12);
    // A list where an object belongs: the changes are skipped and logged, but the request itself
    // still succeeds.
    answer = R"({"status": 1, "profileChanges": [5]})";
    EXPECT_EQ(Post("/any").successes, 1);
    EXPECT_THAT(httpLog.lines, HasSubstr("Can't read profile changes"));
}

TEST_F(ManagerTest, GlobalServerCommandsAreObeyed) {
    std::string answer = R"({"status": 0, "error": 4003})";
    TestServer server([&](Client& client) { AnswerSigned(client, answer); });
    UseServer(server.Url(""));
    EXPECT_EQ(Post("/any").code, Code::PlayerEulaNotAccepted);
    EXPECT_EQ(neighbours.restarts, 1);
    EXPECT_FALSE(world.IsQuitting());
    // The key "banned" is enough to quit, even with the value false. A bare status 0 without it
    // does not quit, as the table of failures shows.
    answer = R"({"status": 0, "banned": false})";
    EXPECT_EQ(Post("/any").failures, 1);
    EXPECT_TRUE(world.IsQuitting());
}

TEST_F(ManagerTest, UnknownSessionQuitsWithoutFurtherRequests) {
    TestServer server([](Client& client) { AnswerSigned(client, R"({"status": 0, "error": 4001})"); });
    UseServer(server.Url(""));
    EXPECT_EQ(Post("/any").code, Code::PlayerUnknownToken);
    EXPECT_TRUE(world.IsQuitting());
    // Other refusals carry this text in their error. An unknown session is dealt with before that,
    // so the log must not contain it.
    EXPECT_THAT(httpLog.lines, Not(HasSubstr("equals to 0")));
}

TEST_F(ManagerTest, CallbackRunsWhenAResponseCannotBeStored) {
    // Loads the preferences while their path is still free. The folder made next then blocks only
    // the writing, which is what the test is about.
    Preferences::Current();
    MakeFolder(DataFolder() + "/preferences.json");  // where the file should be
    TestServer server([](Client& client) { AnswerSigned(client, R"({"status": 1, "device": "a phone"})"); });
    UseServer(server.Url(""));
    EXPECT_EQ(Post("/any").successes, 1);
    EXPECT_EQ(profile->AppGuid(), "a phone");
}

TEST_F(ManagerTest, ErrorCodesAreLocalized) {
    EXPECT_EQ(http.LocalizeServerErrCode(Http::Error::PlayerNotInClan), "serverErrCode_4002");
    // From here on there are no texts, so the code itself must appear. The check before it needs
    // the localizer, which explains the order.
    Localizer::TakeTextsFrom(nullptr);
    EXPECT_EQ(http.LocalizeServerErrCode(Http::Error::PlayerNotInClan), "Error 4002");
    EXPECT_EQ(Http::Manager::GetAvailableServers().size(), 1u);
    EXPECT_EQ(Http::Manager::GetServer(Interface::Velloa, WorldRegion::Asia)->realtimePostfix, "a");
    EXPECT_FALSE(Http::Manager::GetServer(Interface::Velloa2, WorldRegion::Asia));
}
