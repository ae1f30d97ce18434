/*
 * Covers what the server does with social networks: rewards for reported activity, uploaded
 * pictures and wall photos passed on to a network. Rewards are read from the player's gold, and
 * pictures are fetched again from the link that the upload returned. For the wall photos two local
 * servers play the network and a host that must not be reached, and their request counters show
 * which of them the game server contacted.
 */
#include <atomic>

#include "engine/base/Text.h"
#include "engine/system/tests/ScopedSetting.h"
#include "engine/system/tests/TestServer.h"
#include "servers/game/features/Cards.h"
#include "servers/game/tests/GameServerTest.h"

using engine::TestServer;

namespace {

struct SocialNetworksTest : GameServerTest {
    // Hides the base fixture's Report for battles, which cannot be called by its plain name here.
    void Report(SignedClient& who, const char* action, const char* uid) {
        who.Ask("/player/socialActivity", {{"action", action}, {"vkontakte", uid}});
    }
    // Takes the request over, waits until it is done and hands it back with its answer.
    static engine::WebRequest Fetch(engine::WebRequest request) {
        request.Send();
        while (!request.IsDone())
            engine::WaitForWeb(1);
        return request;
    }
    /// The link; empty when the upload is refused.
    std::string Upload(const std::string& token, const std::string& image) {
        const std::vector<engine::WebPart> parts{{"token", token}, {"image", image, "a.jpg", "image/jpeg"}};
        const auto upload = Fetch(engine::WebRequest::Post(server->Url() + "/upload/fb", parts));
        return upload.HasFailed() ? "" : std::string(engine::ParseJson(upload.Body())["url"].ToText());
    }
};

TEST_F(SocialNetworksTest, RewardsArePaidOnceAndANetworkIdOpensNoAccount) {
    const auto gold = Has("Gold");
    // An id that is empty or is not a number earns nothing.
    Report(client, "joined", "");
    Report(client, "joined", "../1");
    EXPECT_EQ(Has("Gold"), gold);
    // Actions are matched by case: "Joined" is not "joined", so it brings just the 7 gold for
    // naming an account.
    Report(client, "Joined", "123");
    EXPECT_EQ(Has("Gold"), gold + 7) << "for the account, not for the action";

    // The three reports add 10 gold together. The second id does not replace the first, as the
    // card below still shows 123.
    Report(client, "joined", "123");
    Report(client, "joined", "124");
    Report(client, "shared", "123");
    EXPECT_EQ(Has("Gold"), gold + 7 + 10);
    server->Run([&](Call& call) { EXPECT_EQ(PlayerCard(call, client.player)["vkontakte"].ToText(), "123"); });

    // Naming a known network id in a new session leads to a new player, not to the one who
    // reported it.
    SignedClient stranger(server->Url());
    const Value session = stranger.Ask("/options/load", {{"SystemInfo", "{}"}, {"vkontakte", "123"}});
    EXPECT_GT(session["playerId"].ToLong(), client.player);
}

TEST_F(SocialNetworksTest, OnlyThePlayersLatestJpegsAreServed) {
    // Begins like a JPEG, then has an empty line and two dashes, which a careless reader of
    // multipart forms would take for the end of the part.
    const std::string jpeg = "\xFF\xD8\xFF\r\n\r\n--picture";
    EXPECT_EQ(Upload("guessed", jpeg), "");
    EXPECT_EQ(Upload(client.token, "<script>"), "");

    const std::string first = Upload(client.token, jpeg);
    EXPECT_EQ(Fetch(engine::WebRequest::Get(first)).Body(), jpeg);
    // Five more uploads are each served at once, but together they push the first one out.
    for (int i = 0; i < 5; ++i) {
        const Value response = client.Ask("/upload/screenshot",
                                          {{"image", engine::EncodeBase64(std::as_bytes(std::span(jpeg)))}});
        EXPECT_EQ(Fetch(engine::WebRequest::Get(response["url"].ToText())).Body(), jpeg);
    }
    EXPECT_EQ(Fetch(engine::WebRequest::Get(first)).Status(), 404);
}

TEST_F(SocialNetworksTest, WallPhotosAreRelayedOnlyToAllowedOrigins) {
    const std::string jpeg = "\xFF\xD8\xFFpicture";
    std::atomic<int> internalRequests = 0, networkRequests = 0;
    TestServer internal([&](TestServer::Client& caller) {
        ++internalRequests;
        caller.Answer(200, R"({"server":1,"photo":"p","hash":"h"})");
    });
    TestServer network([&](TestServer::Client& caller) {
        ++networkRequests;
        // Sends the caller on to the other server. A 307 keeps the method and the body, so
        // following it would deliver the picture there.
        if (caller.Path() == "/moved")
            return caller.Answer(307, "", "Location: " + internal.Url("/") + "\r\n");
        // The picture has to arrive byte for byte; without it the answer is a page instead of
        // JSON, which the relay refuses.
        if (caller.Path() == "/broken" || caller.Body().find(jpeg) == std::string::npos)
            return caller.Answer(200, "<html>");
        caller.Answer(200,
                      R"({"server":1,"photo":"p","hash":"h","photos":{"a":{"token":"t"}},"banned":true})");
    });
    const auto relay = [&](const char* path, const std::string& url) {
        return client.Ask(
            path, {{"uploadUrl", url}, {"image", engine::EncodeBase64(std::as_bytes(std::span(jpeg)))}});
    };
    const auto isRefused = [&](const std::string& url) {
        return relay("/upload/vk/wall", url)["status"].ToInt() == 0;
    };
    EXPECT_TRUE(isRefused(network.Url("/"))) << "none is allowed by default";

    // Spaces after a comma and an empty entry at the end of the list must do no harm.
    const ScopedSetting origins("VELLOA_UPLOAD_ORIGINS", "https://upload.example, " + network.Url("") + ",");
    const std::string internalHost = internal.Url("/").substr(std::string_view("http://").size());
    // The origin has to match as a whole. In the second address the allowed one is merely the user
    // name before the @, in the third a 0 lengthens its port, and in the fourth it stands in the
    // query.
    for (const std::string& url :
         {internal.Url("/"), network.Url("@" + internalHost), network.Url("0/"),
          internal.Url("/?" + network.Url("/")), std::string("/"), std::string("file:///")})
        EXPECT_TRUE(isRefused(url)) << url;
    EXPECT_EQ(networkRequests, 0);
    // These two do reach the network, but neither the redirect nor the page counts as a result.
    EXPECT_TRUE(isRefused(network.Url("/moved")));
    EXPECT_TRUE(isRefused(network.Url("/broken")));
    EXPECT_EQ(internalRequests, 0);

    const Value vk = relay("/upload/vk/wall", network.Url("/upload?hash=1"));
    EXPECT_EQ(vk["photo"].ToText(), "p");
    EXPECT_FALSE(vk.Has("banned")) << "the network must not speak for the game server";
    EXPECT_EQ(relay("/upload/ok/wall", network.Url("/upload"))["photos"]["a"]["token"].ToText(), "t");
    EXPECT_FALSE(isRefused(network.Url("/upload")));
    // Moved, broken, vk, ok and the last upload make five that reached the network. Addresses
    // refused beforehand do not count towards the limit.
    EXPECT_TRUE(isRefused(network.Url("/upload"))) << "the sixth within a minute";
}

}  // namespace
