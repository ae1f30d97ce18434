/*
 * Tests the asset bundle manager against a small set of packed content: addresses, lookup by name
 * and variant, scenes, dependencies, reference counts, sprites and downloads. The fixture starts
 * the manager in a container and points it at the content folder, but leaves Initialize to the
 * tests, since loading before it is itself a case. Results are judged by the loaded text and by
 * the recorded log.
 */
#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "engine/content/Packing.h"
#include "engine/content/TextAsset.h"
#include "engine/content/tests/SmallContent.h"
#include "engine/interface/UIImage.h"
#include "engine/system/tests/TestServer.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/app/bundles/SpriteFromAssetBundle.h"
#include "game/util/tests/Prepared.h"

using namespace engine;
using AssetBundles::AssetBundleManager;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Ignores its source, which is why flags.flags can be empty, and writes an atlas with two sprites
// of one pixel each, side by side.
void PackFlags(PackSource&, ByteWriter& packed) {
    const SpriteAtlas::Entry entries[] = {{"red", {0, 0, 1, 1}, {}, {}}, {"blue", {1, 0, 1, 1}, {}, {}}};
    SpriteAtlas::Write(Image(2, 1), entries, 100, packed);
}
// Ties the .flags extension to PackFlags. As a global it exists before any fixture packs its
// files.
const PackStep flags(".flags", SpriteAtlas::Class(), &PackFlags);

struct AssetBundlesTest : testing::Test {
    // The names are chosen to collide: icons has two variants and a neighbour, icons-old, with the
    // same beginning, and yard_1 is the beginning of yard_10. The yard_1 scene uses a material
    // from the paints bundle, which makes that bundle a dependency.
    SmallContent files{
        {"common/names.bundle/names.txt", "Ann"},
        {"icons.hd.bundle/coin.txt", "sharp"},
        {"icons.sd.bundle/coin.txt", "coarse"},
        {"icons-old.bundle/coin.txt", "old"},
        {"velloa2/maps.bundle/flags.flags", ""},
        {"velloa2/texts.bundle/a.txt", "A"},
        {"velloa2/texts.bundle/b.txt", "B"},
        {"velloa2/paints.bundle/green.material.json", "{}"},
        {"velloa2/scenes/yard_10.bundle/yard_10.scene.json", R"({"objects": [{"name": "Ten"}]})"},
        {"velloa2/scenes/yard_1.bundle/yard_1.scene.json",
         R"({"objects": [
            {"name": "One", "components": {"MeshRenderer": {"materials": ["/velloa2/paints/green"]}}}]})"},
    };
    Container container;
    World world;
    Content content;
    LogRecorder log;

    void SetUp() override {
        container.Bind<AssetBundleManager>().AtStart();
        container.Start();
        // Keeps ordinary messages out of the log, so that a test can expect it to be empty.
        AssetBundleManager::SetLogMode(AssetBundleManager::LogMode::JustErrors);
        AssetBundleManager::SetSourceAssetBundleURL(ContentFolder());
    }
    // Turns a missing asset into "none", so that tests can compare plain strings. Exceptions pass
    // through.
    static std::string Read(const std::string& bundle, const std::string& name) {
        const auto text = WaitFor(AssetBundleManager::LoadAssetAsync<TextAsset>(bundle, name));
        return text ? text->Text() : "none";
    }
};

}  // namespace

TEST_F(AssetBundlesTest, UrlsIncludeThePlatformFolder) {
    // Plain paths get the file scheme, addresses that have a scheme keep it, and a slash already
    // at the end is not doubled.
    for (const auto& [source, address] : std::initializer_list<std::pair<const char*, const char*>>{
             {"/data/x", "file:///data/x/Android/"},
             {"C:/b", "file://C:/b/Android/"},
             {"http://host/b/", "http://host/b/Android/"},
             {"content:base", "content:base/Android/"}}) {
        AssetBundleManager::SetSourceAssetBundleURL(source);
        EXPECT_EQ(AssetBundleManager::BaseDownloadingURL(), address);
    }
    AssetBundleManager::SetDevelopmentAssetBundleServer();
    EXPECT_THAT(log.Text(), HasSubstr("Development Server URL could not be found."));
}

TEST_F(AssetBundlesTest, AssetsLoadByBundleNameAfterTheManifest) {
    // Without the manifest the manager does not know the bundles, so loading throws instead of
    // returning null.
    EXPECT_THROW(Read("common/names", "names"), Error);
    ASSERT_TRUE(WaitFor(AssetBundleManager::Initialize()));
    EXPECT_EQ(Read("common/names", "names"), "Ann");
    EXPECT_EQ(Read("common", "names"), "Ann") << "the beginning of the name is enough";
    // The game variants of the calls find velloa2/texts by its short name.
    EXPECT_EQ(WaitFor(AssetBundleManager::LoadGameAssetAsync<TextAsset>("texts", "a"))->Text(), "A");
    const auto all = WaitFor(AssetBundleManager::LoadAllGameAssetsAsync<TextAsset>("texts"));
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[1]->Text(), "B");
    EXPECT_EQ(log.Text(), "");

    // A missing asset in a known bundle and an unknown bundle both give null.
    EXPECT_EQ(Read("common/names", "other"), "none");
    EXPECT_EQ(Read("nowhere", "names"), "none");
    EXPECT_THAT(log.Text(), HasSubstr("No assets bundle found with name starts with 'nowhere'"));
}

TEST_F(AssetBundlesTest, TheBestVariantIsTaken) {
    ASSERT_TRUE(WaitFor(AssetBundleManager::Initialize()));
    AssetBundleManager::SetActiveVariants({"uhd", "sd", "hd"});
    // The order of the list decides, not the quality: there is no uhd variant, and sd stands
    // before hd.
    EXPECT_EQ(Read("icons", "coin"), "coarse");
    AssetBundleManager::SetActiveVariants({});
    AssetBundleManager::SetLogMode(AssetBundleManager::LogMode::All);
    // With no active variants hd is still chosen, but the choice is logged as ambiguous. Neither
    // case may pick icons-old.
    EXPECT_EQ(Read("icons", "coin"), "sharp");
    EXPECT_THAT(log.Text(), HasSubstr("Ambigious asset bundle variant"));
}

TEST_F(AssetBundlesTest, SceneLoadsFromTheBundleWithItsExactName) {
    ASSERT_TRUE(WaitFor(AssetBundleManager::Initialize()));
    // Counts the callbacks that receive a container other than the fixture's, which shows that the
    // scene gets its own.
    int bound = 0;
    const auto load = [&](const char* name) {
        return WaitFor(
            AssetBundleManager::LoadLevelAsync(std::string("velloa2/scenes/") + name, name, false,
                                               [&](Container& scene) { bound += &scene != &container; }));
    };
    EXPECT_TRUE(load("yard_1"));
    EXPECT_EQ(world.ActiveScene().Name(), "yard_1");
    EXPECT_TRUE(world.FindObject("/One"));
    EXPECT_EQ(bound, 1);
    // A failed load must leave the current scene active.
    EXPECT_FALSE(load("yard_2"));
    EXPECT_EQ(world.ActiveScene().Name(), "yard_1");
    EXPECT_TRUE(load("yard_10"));
    EXPECT_TRUE(world.FindObject("/Ten"));
}

TEST_F(AssetBundlesTest, BundleFailsWhenADependencyFails) {
    ASSERT_TRUE(WaitFor(AssetBundleManager::Initialize()));
    // Deleted after Initialize, so the manifest still names paints as a dependency of the yard_1
    // scene.
    DeleteFile(files.Folder("packed/Android/velloa2/paints"));
    // The second round checks that a repeated request fails too, rather than finding a half-loaded
    // bundle.
    for (int i = 0; i < 2; ++i)
        EXPECT_FALSE(WaitFor(AssetBundleManager::LoadLevelAsync("velloa2/scenes/yard_1", "yard_1", false)));
    EXPECT_THAT(
        log.Text(),
        HasSubstr("Failed downloading bundle velloa2/paints from content:base/Android/velloa2/paints"));
}

TEST_F(AssetBundlesTest, BundlesCloseOnTheLastRelease) {
    ASSERT_TRUE(WaitFor(AssetBundleManager::Initialize()));
    // Each load counts as one use, so the bundle needs two releases.
    Read("common/names", "names");
    Read("common/names", "names");
    // Switched on after the loads, so that the log holds nothing but messages about unloading.
    AssetBundleManager::SetLogMode(AssetBundleManager::LogMode::All);
    AssetBundleManager::UnloadAssetBundle("common/names");
    EXPECT_EQ(log.Text(), "");
    AssetBundleManager::UnloadAssetBundle("common/names");
    // One release too many: the exact comparison below shows that it neither fails nor logs a
    // second line.
    AssetBundleManager::UnloadAssetBundle("common/names");
    EXPECT_EQ(log.Text(), "[AssetBundleManager] common/names has been unloaded successfully\n");
}

TEST_F(AssetBundlesTest, LastRequestedSpriteWins) {
    ASSERT_TRUE(WaitFor(AssetBundleManager::Initialize()));
    SceneObject& object = SceneObject::Create("image");
    object.Add<UIRect>();
    auto& image = object.Add<UIImage>();
    auto& filler = AddPrepared<SpriteFromAssetBundle>(object, [](Component& added) {
        SetField<std::string>(added, "assetBundleName", "maps");
        SetField<std::string>(added, "assetName", "flags");
    });
    // Not awaited, so that the request for blue begins while this one may still be running. Red
    // must not replace blue, whichever finishes first.
    const Task<> first = filler.SetSpriteFromAtlas("red");
    WaitFor(filler.SetSpriteFromAtlas("blue"));
    WaitFor(first);
    EXPECT_EQ(image.GetSprite()->Name(), "blue");
    // An unknown sprite name leaves the current image as it was.
    WaitFor(filler.SetSpriteFromAtlas("green"));
    EXPECT_EQ(image.GetSprite()->Name(), "blue") << "there is no green one";

    // The object goes away while the request may still be running; the task must end without
    // touching the destroyed image.
    const Task<> late = filler.SetSpriteFromAtlas("red");
    object.DestroyNow();
    WaitFor(late);
}

TEST_F(AssetBundlesTest, EachVersionIsDownloadedOnce) {
    std::mutex mutex;
    // The paths requested from the server, in order. They show what was really downloaded and what
    // came from the cache.
    std::vector<std::string> asked;
    TestServer server([&](TestServer::Client& client) {
        {
            const std::scoped_lock lock(mutex);
            asked.push_back(client.Path());
        }
        const std::string file = files.Folder("packed" + client.Path());
        // The error page has a body, so the manager has to go by the status and not take the text
        // for a bundle.
        FileExists(file) ? client.Answer(200, ReadFile(file))
                         : client.Answer(404, "<html>no such page</html>");
    });
    AssetBundleManager::SetSourceAssetBundleURL(server.Url());
    ASSERT_TRUE(WaitFor(AssetBundleManager::Initialize()));
    EXPECT_EQ(Read("common/names", "names"), "Ann");
    AssetBundleManager::UnloadAssetBundle("common/names");
    // The bundle was unloaded in between, yet the list below has one request for it: the second
    // load uses the cached download. The first path is the manifest.
    EXPECT_EQ(Read("common/names", "names"), "Ann");
    EXPECT_THAT(asked, ElementsAre("/Android/Android", "/Android/common/names"));

    // The manifest still lists this bundle, so caching all bundles runs into a 404 for it.
    DeleteFile(files.Folder("packed/Android/velloa2/texts"));
    WaitFor(AssetBundleManager::CachingBundles());
    // Two paths were requested before, so caching must add at least six.
    EXPECT_THAT(asked, testing::SizeIs(testing::Ge(8u)));
    EXPECT_THAT(log.Text(), HasSubstr("404"));
    // The reported space equals the size of common/names, the one bundle downloaded before the
    // caching began.
    EXPECT_THAT(log.Text(), HasSubstr(Format("spaceOccupied: {0}\n",
                                             FileSize(files.Folder("packed/Android/common/names")))));
    // Compared below to show that a failed bundle is not requested again.
    const std::size_t before = asked.size();
    EXPECT_EQ(Read("velloa2/texts", "a"), "none") << "it stays failed";
    EXPECT_EQ(asked.size(), before);
}
