/*
 * Runs ImageFromUrl against a local server whose answer depends on the requested path. An avatar
 * starts with a placeholder sprite, and the tests step the world until another sprite appears or a
 * problem is logged. The server counts its requests, which tells a cached picture from a new
 * download.
 */
#include "engine/base/Bytes.h"
#include "engine/interface/UIImage.h"
#include "engine/system/tests/TestServer.h"
#include "game/ui/tests/ScreenTest.h"
#include "game/ui/widgets/graphics/ImageFromUrl.h"

using namespace engine;
using testing::HasSubstr;

namespace {

std::string Png(int width, int height) {
    const std::vector<std::byte> bytes = EncodePng(Image(width, height, {200, 0, 0, 255}));
    return std::string(engine::AsText(bytes));
}

struct ImageFromUrlTest : ScreenTest {
    struct Avatar {
        UIImage& image;
        ImageFromUrl& loader;
    };
    Avatar Add(std::string_view path) {
        SceneObject& object = SceneObject::Create("Avatar");
        object.Add<UIRect>();
        const Avatar avatar = {object.Add<UIImage>(), object.Add<ImageFromUrl>()};
        avatar.image.SetSprite(placeholder);
        avatar.loader.Download(server.Url(path));
        return avatar;
    }
    /// The world's clock all but stands still, so that no download times out on a busy machine.
    void RunUntil(const std::function<bool()>& holds) {
        for (int frame = 0; frame < 3000 && !holds(); ++frame) {
            WaitForWorkers();
            WaitForWeb(0.01);
            world.Step(0.001);
        }
        // A failed ASSERT returns from this function only; the calling test goes on.
        ASSERT_TRUE(holds()) << log.Text();
    }
    void RunUntilShown(const Avatar& avatar) {
        RunUntil([&] { return avatar.image.GetSprite() != placeholder; });
    }

    std::shared_ptr<Sprite> placeholder = std::make_shared<Sprite>();
    // Declared before the server, whose handler uses it, so it is created earlier and destroyed
    // later.
    std::atomic<int> requests = 0;
    TestServer server{[this](TestServer::Client& client) {
        // Counts over the whole test, so /flaky fails only as the very first request.
        const int number = ++requests;
        const std::string path = client.Path();
        if (path == "/hang") return client.Hold();
        if (path == "/missing" || (path == "/flaky" && number == 1)) return client.Answer(404, "");
        if (path == "/text") return client.Answer(200, "<html>");
        // One byte over the limit, as /wide is one pixel over its own.
        if (path == "/long") return client.Answer(200, std::string(ImageFromUrl::kMaxDownloadBytes + 1, 'x'));
        client.Answer(200, Png(path == "/wide" ? ImageFromUrl::kMaxImageSide + 1 : 8, 4));
    }};
};

TEST_F(ImageFromUrlTest, OneDownloadIsSharedAndCachedOnDisk) {
    const Avatar first = Add("/a"), second = Add("/a");
    first.loader.GetObject().DestroyNow();  // its download goes on for the other
    RunUntilShown(second);
    EXPECT_EQ(second.image.GetSprite()->Size(), Vector2(8, 4));
    second.loader.GetObject().DestroyNow();  // and the memory cache with it
    RunUntilShown(Add("/a"));
    // Three avatars but one request: the second shared the download, and the third was served from
    // disk.
    EXPECT_EQ(requests, 1);
}

TEST_F(ImageFromUrlTest, BadResponsesLeaveThePlaceholder) {
    const std::pair<const char*, const char*> cases[] = {{"/missing", "404"},
                                                         {"/text", "neither a PNG nor a JPEG"},
                                                         {"/long", "too large"},
                                                         {"/wide", "too large"}};
    for (const auto& [path, problem] : cases) {
        log.Clear();
        const Avatar avatar = Add(path);
        RunUntil([&] { return !log.Lines().empty(); });
        // Runs on after the message, so that a sprite set late would be noticed.
        Run(0.1f);
        EXPECT_THAT(log.Text(), HasSubstr(problem));
        EXPECT_EQ(avatar.image.GetSprite(), placeholder);
    }
    // No frame runs between this call and the check, so the address has to be refused at once.
    Add("/a").loader.Download("file:///etc/passwd");
    EXPECT_THAT(log.Text(), HasSubstr("ImageFromUrl: incorrect url!file:"));
}

TEST_F(ImageFromUrlTest, FailuresAreRetriedAndAHangingServerDoesNotBlock) {
    const Avatar avatar = Add("/flaky");
    RunUntil([&] { return !log.Lines().empty(); });
    // Asks again without a new address; the second request for /flaky gets a picture.
    avatar.loader.Download({});
    RunUntilShown(avatar);

    const Avatar stuck = Add("/hang");
    RunUntilShown(Add("/b"));
    // One long step takes the held download past its limit without waiting in real time. The
    // picture of /b has arrived before that, so the held one did not block it.
    world.Step(ImageFromUrl::kMaxDownloadSeconds + 1);
    RunUntil([&] { return log.Contains("takes too long"); });
    EXPECT_EQ(stuck.image.GetSprite(), placeholder);
}

}  // namespace
