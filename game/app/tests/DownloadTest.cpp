/*
 * Runs the bundle downloader against a local web server and checks which bundles it asks for, what
 * it keeps on disk and what it tells the player. Each Start stands for one start of the game: it
 * makes a new downloader and steps the world until that is done or shows a message, while the
 * downloaded copies stay from one Start to the next. Tests change the source by writing files and
 * packing them again, or make the server misbehave through trouble.
 */
#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "engine/content/TextAsset.h"
#include "engine/content/tests/SmallContent.h"
#include "engine/system/tests/TestServer.h"
#include "game/app/bundles/AssetBundleDownloader.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/ui/windows/IMessageBox.h"

using namespace engine;
using namespace AssetBundles;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct MessageBox : IMessageBox {
    void Show(Type type, std::string_view text, std::function<void(Answer)> answered) override {
        // Texts add up until Start clears them, so an empty string means that no message was
        // shown. The callback is kept for the test to answer later.
        shown.append(NameOf(type)).append(": ").append(text);
        answer = std::move(answered);
    }
    std::string shown;
    std::function<void(Answer)> answer;
};

/// A source of four bundles and a device that starts again and again.
struct DownloadTest : testing::Test {
    // The folder before ".bundle" names the bundle, so "c/c.bundle" becomes "c/c", a bundle inside
    // a folder.
    SmallContent files{{"a.bundle/a.txt", "Ann"},
                       {"b.bundle/b.txt", "Bob"},
                       {"c/c.bundle/c.txt", "Cid"},
                       {"d.bundle/d.txt", "Dan"}};
    Container container;
    World world;
    Content content;
    LogRecorder log;
    MessageBox box;

    // The server's handler holds it while it uses the four members below, since several requests
    // can be open at once.
    std::mutex mutex;
    std::vector<std::string> asked;                                             // without what follows "?"
    std::function<bool(TestServer::Client&, const std::string& path)> trouble;  // true when it has answered
    int open = 0, mostOpen = 0;
    // Declared after the members that the handler uses, so it is destroyed before them.
    TestServer server{[this](TestServer::Client& client) {
        // A path without "?" stays whole, because find then gives npos.
        const std::string path = client.Path().substr(0, client.Path().find('?'));
        {
            const std::scoped_lock lock(mutex);
            asked.push_back(path);
            mostOpen = std::max(mostOpen, ++open);
            // Called under the lock, so what a test counts in it needs no lock of its own. It may
            // answer in place of the server, and the request must then be taken off the count
            // here.
            if (trouble && trouble(client, path)) return void(--open);
        }
        // Outside the lock, or requests would be served one by one and mostOpen would say nothing.
        const std::string file = files.Folder("packed" + path);
        FileExists(file) ? client.Answer(200, ReadFile(file)) : client.Answer(404, "<html>not here</html>");
        const std::scoped_lock lock(mutex);
        --open;
    }};

    void SetUp() override {
        // The bindings have to be in place before Start.
        container.Bind<IMessageBox>().Instance(box);
        container.Bind<AssetBundleManager>().AtStart();
        container.Start();
        AssetBundleManager::SetLogMode(AssetBundleManager::LogMode::JustErrors);
        AssetBundleManager::SetSourceAssetBundleURL(server.Url());
    }

    /// Gives the bundles that the device has asked for.
    template <class Downloader = AssetBundleDownloader>
    std::vector<std::string> Start() {
        {
            const std::scoped_lock lock(mutex);
            asked.clear();
        }
        box.shown.clear();
        SceneObject& object = SceneObject::Create("downloader");
        Downloader& downloader = container.Add<Downloader>(object);
        // Gives up after 2000 frames, which are 200 seconds of world time, so a download that
        // hangs fails the test instead of blocking it.
        for (int frame = 0; frame < 2000 && !downloader.IsDone() && box.shown.empty(); ++frame) {
            // Lets real work go on before world time moves, or waits in the downloader could run
            // out too early.
            WaitForWorkers();
            WaitForWeb(10);
            world.Step(0.1);
            EXPECT_LE(downloader.LoadingBytes(), downloader.LoadingBytesFull());
        }
        // Must hold after a failure as well, not only after a complete download.
        EXPECT_EQ(downloader.LoadingBytes(), downloader.LoadingBytesFull());
        bytes = downloader.LoadingBytesFull();
        object.DestroyNow();
        const std::scoped_lock lock(mutex);
        std::vector<std::string> bundles;
        for (const std::string& path : asked) {
            // Leaves out the manifest and its JSON, then cuts off "/Android/", which is 9
            // characters: "/Android/c/c" becomes "c/c".
            if (!path.starts_with("/Android/Android")) bundles.push_back(path.substr(9));
        }
        return bundles;
    }
    std::int64_t bytes = 0;
    static std::string Copy(const std::string& name) {
        return JoinPath(AssetBundleDownloader::AssetsPath(), "Android/" + name);
    }
    // Nothing is expected to listen there, so every request fails as it would without a network.
    void Unplug() { AssetBundleManager::SetSourceAssetBundleURL("http://127.0.0.1:1"); }
};

}  // namespace

TEST_F(DownloadTest, FirstRunDownloadsAllAndLaterRunsOnlyChanges) {
    EXPECT_THAT(Start(), testing::UnorderedElementsAre("a", "b", "c/c", "d"));
    // Four bundles are wanted, but no more than three requests may be open together.
    EXPECT_LE(mostOpen, 3);
    std::int64_t size = 0;
    for (const char* name : {"a", "b", "c/c", "d"})
        size += FileSize(Copy(name));
    EXPECT_EQ(bytes, size);
    EXPECT_THAT(Start(), ElementsAre());

    files.Write("b.bundle/b.txt", "Ben");
    files.Pack();
    EXPECT_THAT(Start(), ElementsAre("b"));

    // With a complete local copy a missing source is no error, so no message may appear.
    Unplug();
    EXPECT_THAT(Start(), ElementsAre());
    EXPECT_EQ(box.shown, "");
    // Uses the local copy as the source, which proves that the new content of b has reached the
    // disk.
    AssetBundleManager::SetSourceAssetBundleURL(AssetBundleDownloader::AssetsPath());
    ASSERT_TRUE(WaitFor(AssetBundleManager::Initialize()));
    EXPECT_EQ(WaitFor(AssetBundleManager::LoadAssetAsync<TextAsset>("b", "b"))->Text(), "Ben");
}

TEST_F(DownloadTest, BundlesRemovedFromTheSourceAreDeleted) {
    Start();
    files.Delete("a.bundle/a.txt");
    files.Pack();
    EXPECT_THAT(Start(), ElementsAre());
    EXPECT_FALSE(FileExists(Copy("a")));
    // The first round still has the server, the second runs without it. Neither may miss the
    // deleted bundle.
    for (int i = 0; i < 2; ++i) {
        EXPECT_THAT(Start(), ElementsAre());
        EXPECT_EQ(box.shown, "");
        Unplug();
    }
}

TEST_F(DownloadTest, BundlesAndFoldersCanReplaceEachOther) {
    Start();
    for (const char* old : {"a.bundle/a.txt", "c/c.bundle/c.txt"})
        files.Delete(old);
    // The file "a" has to make way for a folder of that name, and the folder "c" for a file.
    files.Write("a/a.bundle/a.txt", "Ann");
    files.Write("c.bundle/c.txt", "Cid");
    files.Pack();
    const std::string manifest = ReadFile(Copy("Android"));
    EXPECT_THAT(Start(), testing::UnorderedElementsAre("a/a", "c"));
    WriteFile(Copy("Android"), manifest);  // as when the game was ended before it had everything
    // The old manifest doesn't list the new copies, yet they must be recognised and not downloaded
    // again.
    EXPECT_THAT(Start(), ElementsAre());
    EXPECT_EQ(box.shown, "");
}

TEST_F(DownloadTest, CorruptCopiesAreDownloadedAgain) {
    Start();
    // One byte too many, which the size gives away.
    WriteFile(Copy("a"), ReadFile(Copy("a")) + "!");
    std::string same = ReadFile(Copy("b"));
    // The size stays right here, so only a check of the content can find the change.
    same[40] = static_cast<char>(same[40] + 1);
    WriteFile(Copy("b"), same);
    DeleteFile(Copy("d"));
    EXPECT_THAT(Start(), testing::UnorderedElementsAre("a", "b", "d"));
    EXPECT_THAT(Start(), ElementsAre());
    EXPECT_THAT(log.Text(), HasSubstr("Loaded bundle size not equal required in JSON manifest: 'a'"));
    EXPECT_THAT(log.Text(), HasSubstr("Local bundle does not exist: 'd'"));
}

TEST_F(DownloadTest, FailedDownloadsAreRetriedEvenWhilePaused) {
    std::map<std::string, int> tries;
    trouble = [&](TestServer::Client& client, const std::string& path) {
        // Each bundle fails on its first try, and b also gets a web page with status 200 on its
        // second. That makes three requests for b and two for each of the others.
        const int number = ++tries[path];
        if (path.ends_with(".json")) return client.Answer(404, "<html>"), true;
        if (number == 1) return client.Answer(path.ends_with("/a") ? 404 : 503, "<html>sorry</html>"), true;
        if (number == 2 && path.ends_with("/b")) return client.Answer(200, "<html>log in first</html>"), true;
        return false;
    };
    // World time stands still, so the waits between tries must not depend on it.
    world.SetTimeScale(0);
    EXPECT_THAT(Start(), testing::UnorderedElementsAre("a", "a", "b", "b", "b", "c/c", "c/c", "d", "d"));
    EXPECT_EQ(tries["/Android/Android"], 2);
    EXPECT_EQ(tries["/Android/Android.json"], 1) << "what isn't there won't come";
    EXPECT_EQ(bytes, 0) << "without sizes";
    EXPECT_EQ(box.shown, "");
    // The last run meets a healthy server and must accept the copies that were stored without
    // known sizes.
    trouble = {};
    EXPECT_THAT(Start(), ElementsAre());
}

TEST_F(DownloadTest, FullDiskKeepsTheLocalCopyUsable) {
    Start();
    // A folder takes the name of the file that the new manifest would be written to.
    MakeFolder(JoinPath(CacheFolder(), "manifest.part"));  // nothing can be written there
    EXPECT_THAT(Start(), ElementsAre());
    EXPECT_EQ(box.shown, "");
}

TEST_F(DownloadTest, ShowsAnErrorWithoutSourceOrLocalCopy) {
    Unplug();
    const double before = world.RealTime();
    Start();
    // Allows 1 to 5 seconds for all tries and the waits between them.
    EXPECT_NEAR(world.RealTime() - before, 3, 2) << "four tries";
    EXPECT_EQ(box.shown, "Critical: Can't download game assets.");
    // The game may quit only once the player has answered.
    EXPECT_FALSE(world.IsQuitting());
    box.answer(IMessageBox::Answer::Yes);
    EXPECT_TRUE(world.IsQuitting());
}

TEST_F(DownloadTest, RejectsPathTraversalInTheManifest) {
    // Each name leads out of the bundle folder in another way: by parent steps, as an absolute
    // path, through a subfolder, and with a backslash. The last has two backslashes here, which
    // JSON reads as one.
    for (const char* name : {"../../escaped", "/tmp/escaped", "a/../../escaped", "a\\\\escaped"}) {
        files.Write("evil.bundle/AssetBundleManifest.asset.json",
                    R"({"class": "BundleManifest", "bundles": [{"name": ")" + std::string(name) +
                        R"(", "hash": "00000000000000000000000000000001"}]})");
        ASSERT_THAT(files.Pack().errors, ElementsAre());
        // Serves the packed bundle in place of the real manifest, so the names arrive by the
        // normal route.
        trouble = [&](TestServer::Client& client, const std::string& path) {
            client.Answer(200,
                          path == "/Android/Android" ? ReadFile(files.Folder("packed/Android/evil")) : "{}");
            return true;
        };
        // The whole manifest is refused before any bundle is asked for.
        EXPECT_THAT(Start(), ElementsAre()) << name;
        EXPECT_EQ(box.shown, "Critical: Can't download game assets.");
    }
}

TEST_F(DownloadTest, CacheCanBePrefilled) {
    trouble = [](TestServer::Client& client, const std::string&) {
        // Compares the path with its query, so only a plain request gets the old content. "Ann"
        // below shows that the cacher didn't take it.
        const bool isOld = client.Path() == "/Android/a";  // a proxy has kept it
        if (isOld) client.Answer(200, "old");
        return isOld;
    };
    EXPECT_THAT(Start<AssetBundleCacher>(), testing::UnorderedElementsAre("a", "b", "c/c", "d"));
    EXPECT_THAT(Start<AssetBundleCacher>(), ElementsAre());
    ASSERT_TRUE(WaitFor(AssetBundleManager::Initialize()));
    EXPECT_EQ(WaitFor(AssetBundleManager::LoadAssetAsync<TextAsset>("a", "a"))->Text(), "Ann");
    // The manifest was the last thing asked for, so the bundle itself was loaded from the cache.
    EXPECT_EQ(asked.back(), "/Android/Android");
}
