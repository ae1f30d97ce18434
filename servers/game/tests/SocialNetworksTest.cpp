#include "engine/base/Text.h"
#include "servers/game/features/Cards.h"
#include "servers/game/tests/GameServerTest.h"

namespace {

struct SocialNetworksTest : GameServerTest {
    void Report(SignedClient& who, const char* action, const char* uid) {
        who.Ask("/player/socialActivity", {{"action", action}, {"vkontakte", uid}});
    }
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
    Report(client, "joined", "");
    Report(client, "joined", "../1");
    Report(client, "Joined", "123");
    EXPECT_EQ(Has("Gold"), gold);

    Report(client, "joined", "123");
    Report(client, "joined", "124");
    Report(client, "shared", "123");
    EXPECT_EQ(Has("Gold"), gold + 7 + 10);
    server->Run([&](Call& call) { EXPECT_EQ(PlayerCard(call, client.player)["vkontakte"].ToText(), "123"); });

    SignedClient stranger(server->Url());
    const Value session = stranger.Ask("/options/load", {{"SystemInfo", "{}"}, {"vkontakte", "123"}});
    EXPECT_GT(session["playerId"].ToLong(), client.player);
}

TEST_F(SocialNetworksTest, OnlyThePlayersLatestJpegsAreServed) {
    const std::string jpeg = "\xFF\xD8\xFF\r\n\r\n--picture";
    EXPECT_EQ(Upload("guessed", jpeg), "");
    EXPECT_EQ(Upload(client.token, "<script>"), "");

    const std::string first = Upload(client.token, jpeg);
    EXPECT_EQ(Fetch(engine::WebRequest::Get(first)).Body(), jpeg);
    for (int i = 0; i < 5; ++i) {
        const Value response = client.Ask("/upload/screenshot",
                                          {{"image", engine::EncodeBase64(std::as_bytes(std::span(jpeg)))}});
        EXPECT_EQ(Fetch(engine::WebRequest::Get(response["url"].ToText())).Body(), jpeg);
    }
    EXPECT_EQ(Fetch(engine::WebRequest::Get(first)).Status(), 404);
}

}  // namespace
