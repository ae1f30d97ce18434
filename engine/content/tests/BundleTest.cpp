/*
 * Packs small contents into bundles, opens them from files or through a local server and checks
 * what can be loaded from them. The tests follow assets from the bundle's index to the finished
 * object, including references into other bundles, how long assets live and what the download
 * cache keeps. Others feed in forged or damaged bytes and expect an Error instead of a crash.
 * Loading goes on in later frames, so most results are fetched with WaitFor.
 */
#include <fstream>
#include <gmock/gmock.h>
#include <random>

#include "engine/base/Bytes.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/content/BundleFile.h"
#include "engine/content/TextAsset.h"
#include "engine/content/TreeReader.h"
#include "engine/content/tests/Parts.h"
#include "engine/content/tests/SmallContent.h"
#include "engine/system/tests/TestServer.h"

namespace {

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

struct BundleTest : testing::Test {
    // The references form a chain across three bundles: the scene uses Tank, Tank uses Camo_2, and
    // Camo_2 is based on red. Two assets end in "hull" but just one in "turret", which matters
    // when an asset is asked for by its last name.
    SmallContent files{
        {"common/colors.bundle/red.asset.json", R"({"class": "Paint", "color": "#FF0000"})"},
        {"game/tanks.bundle/Camo_2.asset.json", R"({"class": "Paint", "base": "/common/colors/red"})"},
        {"game/tanks.bundle/Camo_11.asset.json", R"({"class": "Paint"})"},
        {"game/tanks.bundle/box.paints", "blue\n"},
        {"game/tanks.bundle/Painted.template.json", R"({"components": {"Gun": {"paint": "box:blue"}}})"},
        {"game/tanks.bundle/07/hull.txt", "seven"},
        {"game/tanks.bundle/08/hull.txt", "eight"},
        {"game/tanks.bundle/08/turret.txt", "small"},
        {"game/tanks.bundle/Tank.template.json", R"({"components": {"Gun": {"paint": "Camo_2"}}})"},
        {"game/scenes/yard.bundle/yard.scene.json", R"({"objects": [
            {"template": "/game/tanks/Tank", "name": "A", "components": {"Gun": {"loaded": 1, "barrel": "/B"}}},
            {"template": "/game/tanks/Tank", "name": "B"}]})"},
    };
    World world;
    Content content;

    std::shared_ptr<Bundle> Open(const std::string& name) {
        return WaitFor(content.OpenFile(JoinPath(ContentFolder(), "Android/" + name)));
    }
    // Gives an empty text when the task succeeds, so a test that expects part of a message fails
    // then too.
    template <class T>
    std::string ErrorOf(const Task<T>& task) {
        try {
            WaitFor(task);
        } catch (const Error& error) {
            return error.what();
        }
        return "";
    }
};

// Enough for trees without references, where it is not asked for anything.
struct LoadedNothing : FieldReader {
    Object* FindObject(const Value&, const WantedType&) override { return nullptr; }
    std::shared_ptr<Asset> FindAsset(const Value&, const WantedType&) override { return nullptr; }
};

// The same bytes with the right hash of the index, as a peer with bad intent would send them.
void Reseal(std::string& file) {
    // Has the layout of the first bytes of a bundle file. They are copied out and back, since a
    // string's bytes need not be aligned for these types.
    struct {
        std::uint32_t mark, version;
        std::uint64_t indexSize;
        Hash128 indexHash;
    } head;
    if (file.size() < sizeof(head)) return;
    std::memcpy(&head, file.data(), sizeof(head));
    // The check above keeps this subtraction from wrapping around. A file whose index size is
    // itself damaged stays as it is.
    if (head.indexSize > file.size() - sizeof(head)) return;
    head.indexHash = HashOf(std::string_view(file).substr(sizeof(head), head.indexSize));
    std::memcpy(file.data(), &head, sizeof(head));
}

}  // namespace

TEST_F(BundleTest, GivesAssetsByNameAndClassInLaterFrames) {
    const auto tanks = Open("game/tanks");
    EXPECT_EQ(tanks->Name(), "game/tanks");
    // The names are in the order of their text, not of their numbers: "Camo_11" stands before
    // "Camo_2" because '1' is less than '2'. LoadAll keeps this order, so below paints[1] is
    // Camo_2, the one with a base.
    EXPECT_THAT(tanks->AssetNames(), ElementsAre("07/hull", "08/hull", "08/turret", "Camo_11", "Camo_2",
                                                 "Painted", "Tank", "box"));
    EXPECT_THAT(tanks->AssetNames<Paint>(), ElementsAre("Camo_11", "Camo_2"));
    EXPECT_THAT(tanks->Dependencies(), ElementsAre("common/colors"));

    const auto loading = tanks->Load<TextAsset>("08/hull");
    EXPECT_FALSE(loading.IsDone());
    const auto hull = WaitFor(loading);
    EXPECT_EQ(hull->Text(), "eight");
    EXPECT_EQ(hull->Name(), "hull");
    EXPECT_EQ(hull->Path(), "game/tanks/08/hull");
    // Even an asset that is already loaded arrives in a later frame, so callers see the same order
    // of events both times.
    EXPECT_FALSE(tanks->Load<TextAsset>("08/hull").IsDone());
    EXPECT_EQ(WaitFor(tanks->Load<TextAsset>("08/hull")), hull);
    EXPECT_EQ(WaitFor(tanks->Load<TextAsset>("turret"))->Text(), "small");
    // An asset of another class gives null and no error, unlike a name that fits several assets.
    EXPECT_FALSE(WaitFor(tanks->Load<TextAsset>("Camo_2")));
    EXPECT_THAT(ErrorOf(tanks->Load<TextAsset>("hull")), HasSubstr("several assets called hull"));

    // Opening a bundle doesn't open those it depends on. The failed attempt must not stick: the
    // same call succeeds once the other bundle is open.
    EXPECT_THAT(ErrorOf(tanks->LoadAll<Paint>()),
                HasSubstr("game/tanks/Camo_2: it needs common/colors/red, and no open bundle has it"));
    const auto colors = Open("common/colors");
    const auto paints = WaitFor(tanks->LoadAll<Paint>());
    ASSERT_EQ(paints.size(), 2u);
    EXPECT_EQ(paints[0]->Name(), "Camo_11");
    EXPECT_EQ(paints[1]->base->color, (Color{1, 0, 0, 1}));
    EXPECT_EQ(paints[1]->base, WaitFor(colors->Load<Paint>("red")));
}

TEST_F(BundleTest, AssetsLiveAsLongAsTheyAreReferenced) {
    auto colors = Open("common/colors"), tanks = Open("game/tanks");
    auto tank = WaitFor(tanks->Load<Template>("Tank"));
    // The handles only watch the paints and turn false when these are gone, so they can tell when
    // that happens.
    const Handle<Paint> camo = tank->Get<Gun>()->paint.get(), red = camo->base.get();
    WaitFor(content.ReleaseUnused());
    EXPECT_TRUE(camo && red);

    SceneObject& copy = tank->Copy().Place();
    // From here on the placed copy is what keeps the paints, through its Gun. Neither the template
    // nor the open bundles are needed for that, and when the copy goes the paints go without
    // another ReleaseUnused.
    tank = nullptr;
    WaitFor(content.ReleaseUnused());
    tanks = colors = nullptr;
    EXPECT_TRUE(camo && red);
    copy.DestroyNow();
    world.Step(0.01);
    EXPECT_FALSE(camo || red);
}

TEST_F(BundleTest, AUsedPartKeepsTheWholeSoThatItIsNotLoadedTwice) {
    const auto tanks = Open("game/tanks");
    const auto painted = WaitFor(tanks->Load<Template>("Painted"));
    WaitFor(content.ReleaseUnused());
    // Only the part "blue" was in use when unused assets were released. Had the box gone, loading
    // it again would make a second "blue", and the pointers would differ.
    EXPECT_EQ(WaitFor(tanks->Load<PaintBox>("box"))->Part("blue"), painted->Get<Gun>()->paint);
}

TEST_F(BundleTest, ASceneIsBuiltDetachedAndThenPlaced) {
    const auto colors = Open("common/colors"), tanks = Open("game/tanks"), yard = Open("game/scenes/yard");
    NewTree tree = WaitFor(yard->LoadScene("yard"));
    // The tree is complete, yet the world can't find its components until Place has put them into
    // a scene.
    EXPECT_FALSE(world.Find<Gun>(true));
    EXPECT_EQ(tree.Components().size(), 2u);
    world.ChangeScene("yard", [&](Scene& scene) { tree.Place(scene); });
    Gun& gun = *world.FindObject("/A")->Get<Gun>();
    EXPECT_EQ(gun.loaded, 1);
    // The reference points forward: B comes after A in the list.
    EXPECT_EQ(gun.barrel, world.FindObject("/B"));
    EXPECT_EQ(gun.paint->Name(), "Camo_2");
    // An unknown scene is reported by the call itself, so nothing has to be waited for here.
    EXPECT_THAT([&] { yard->LoadScene("field"); },
                testing::ThrowsMessage<Error>(HasSubstr("no scene field")));
}

TEST_F(BundleTest, TheManifestListsAllBundlesInOrder) {
    const auto bundle = Open("Android");
    const auto manifest = WaitFor(bundle->Load<BundleManifest>("AssetBundleManifest"));
    std::vector<std::string> names;
    for (const auto& entry : manifest->Bundles())
        names.push_back(entry.name);
    EXPECT_THAT(names, ElementsAre("common/colors", "game/scenes/yard", "game/tanks"));
    const BundleManifest::Entry& yard = *manifest->Find("game/scenes/yard");
    // The scene names nothing in common/colors. That bundle is listed because Camo_2, which the
    // tanks' guns use, is based on red.
    EXPECT_THAT(yard.dependencies, ElementsAre("common/colors", "game/tanks"));
    EXPECT_EQ(yard.hash, Open("game/scenes/yard")->Hash().ToText());
    EXPECT_EQ(yard.size, FileSize(files.Folder("packed/Android/game/scenes/yard")));
    EXPECT_FALSE(manifest->Find("game"));
}

TEST_F(BundleTest, DownloadsOnlyVersionsThatAreNotCached) {
    std::string answer = ReadFile(files.Folder("packed/Android/common/colors"));
    const std::string good = answer;
    const Hash128 hash = Open("common/colors")->Hash();
    int requests = 0, status = 200;
    // Answer and status are captured by reference, so the test changes what the server sends next
    // by assigning to them. The count of requests shows whether an open was served from the cache.
    TestServer server([&](TestServer::Client& client) {
        ++requests;
        client.Answer(status, answer);
    });
    const auto open = [&](std::optional<Hash128> version) {
        return content.OpenWeb(server.Url("/colors"), version);
    };

    status = 404;
    EXPECT_THAT(ErrorOf(open(hash)), HasSubstr("404"));
    status = 200;
    answer.resize(answer.size() - 1);
    EXPECT_THAT(ErrorOf(open(hash)), HasSubstr("cut off"));
    answer = good;
    // The bytes are whole, but they aren't the version asked for. They must be cached neither
    // under the hash that was wanted nor under their own.
    EXPECT_THAT(ErrorOf(open(Hash128{1, 2})), HasSubstr("not the version"));
    EXPECT_FALSE(content.IsCached(hash) || content.IsCached({1, 2}));

    EXPECT_EQ(WaitFor(WaitFor(open(hash))->Load<Paint>("red"))->color.r, 1);
    EXPECT_EQ(requests, 4);
    EXPECT_TRUE(content.IsCached(hash));
    WaitFor(open(hash));
    // Three failed downloads and one good one make 4, and opening the cached version again adds
    // none.
    EXPECT_EQ(requests, 4);
    const std::string cached = JoinPath(CacheFolder(), "bundles/" + hash.ToText());
    // This isn't a bundle at all, which shows on opening, so the download is repeated at once and
    // the caller notices nothing.
    WriteFile(cached, "damaged");
    WaitFor(open(hash));
    EXPECT_EQ(requests, 5);
    std::string damaged = good;  // in an asset, which is checked when it is read
    damaged.back() = static_cast<char>(damaged.back() ^ 1);
    WriteFile(cached, damaged);
    // One flipped bit at the end leaves the index intact, so the cached file still opens and the
    // error comes with the asset. After that the cached file must not be used again: the next open
    // downloads anew, which makes 6.
    EXPECT_THAT(ErrorOf(WaitFor(open(hash))->Load<Paint>("red")), HasSubstr("it is damaged"));
    EXPECT_EQ(WaitFor(WaitFor(open(hash))->Load<Paint>("red"))->color.r, 1);
    EXPECT_EQ(requests, 6);
    // Without a version there is nothing to look up, so the server is asked each time, and the
    // cache still holds one file afterwards.
    WaitFor(open({}));
    EXPECT_EQ(requests, 7);
    EXPECT_EQ(FilesBelow(JoinPath(CacheFolder(), "bundles")).size(), 1u);
}

TEST_F(BundleTest, ConcurrentRequestsShareOneDownload) {
    const std::string answer = ReadFile(files.Folder("packed/Android/common/colors"));
    const Hash128 hash = Open("common/colors")->Hash();
    int requests = 0;
    TestServer server(
        [&](TestServer::Client& client) { client.Answer(++requests == 1 ? 503 : 200, answer); });
    // All three are asked for before any is waited for. The first request gets 503 and fails one
    // caller alone; the other two share the second request, hence 2 in all.
    const auto failing = content.OpenWeb(server.Url(), hash), first = content.OpenWeb(server.Url(), hash),
               second = content.OpenWeb(server.Url(), hash);
    EXPECT_THAT(ErrorOf(failing), HasSubstr("503"));
    EXPECT_EQ(WaitFor(WaitFor(first)->Load<Paint>("red"))->color.r, 1);
    EXPECT_EQ(WaitFor(second)->Hash(), hash);
    EXPECT_EQ(requests, 2);
}

// What is read by recursion ends before the stack does.
TEST_F(BundleTest, CyclesAndEndlessChainsAreRejected) {
    // Writes a bundle by hand, since such references have to be forged. All assets have the same
    // packed fields; what differs is the base that the index names for each.
    const auto open = [&](const std::vector<std::pair<std::string, std::string>>& paints) {
        const std::string fields = R"({"base": 0})";
        const std::vector<std::byte> packed = Compress(std::as_bytes(std::span(fields)));
        BundleIndex index{"forged", {}, {}};
        ByteWriter assets;
        for (const auto& [name, base] : paints) {
            index.assets.push_back(
                {name, "Paint", {{base, "Paint"}}, fields.size(), packed.size(), HashOf(packed)});
            assets.AddBytes(packed);
        }
        const std::string path = files.Folder("forged");
        WriteFile(path, std::string(AsText(WriteIndex(index))).append(AsText(assets.bytes)));
        return WaitFor(content.OpenFile(path));
    };
    const auto ring = open({{"forged/a", "forged/b"}, {"forged/b", "forged/a"}});
    EXPECT_THAT(ErrorOf(ring->Load<Paint>("a")), HasSubstr("refers to itself"));

    std::vector<std::pair<std::string, std::string>> chain;
    // All numbers have five digits, so the order of the names as text is also that of the numbers.
    // The last paint refers to one that doesn't exist, but the length of the chain must be noticed
    // before that.
    for (int i = 10'000; i < 40'000; ++i)
        chain.emplace_back("forged/" + std::to_string(i), "forged/" + std::to_string(i + 1));
    EXPECT_THAT(ErrorOf(open(chain)->Load<Paint>("10000")), HasSubstr("too long a chain"));

    std::string tree = R"([{"name": "Top"})";
    // Each object is the child of the one before, so object n has n ancestors. Reading should stop
    // at number 201 of the 100,000.
    for (int i = 0; i < 100'000; ++i)
        tree += R"(,{"name": "Below", "parent": )" + std::to_string(i) + "}";
    LoadedNothing nothing;
    EXPECT_THAT([&] { TreeReader(ParseJson(tree + "]"), nothing).ReadAll(); },
                testing::ThrowsMessage<Error>(HasSubstr("too deep")));
}

TEST_F(BundleTest, DamagedBundlesGiveErrorsThatNameThem) {
    // Kept open so that the tanks find their base paint. Otherwise even an undamaged file would be
    // refused, and the count below would prove nothing.
    const auto colors = Open("common/colors");
    const std::string good = ReadFile(files.Folder("packed/Android/game/tanks"));
    const std::string path = files.Folder("damaged");
    // The fixed seed makes each run try the same damage, so a failure can be repeated.
    std::mt19937 random(7);
    int refused = 0;
    SetLogToConsole(false);
    for (int round = 0; round < 400; ++round) {
        std::string bytes = good;
        for (auto changes = 1 + random() % 4; changes > 0; --changes) {
            const std::size_t at = random() % bytes.size();
            switch (random() % 4) {
                case 0:
                    bytes[at] = static_cast<char>(random());
                    break;
                case 1:
                    bytes[at] = random() % 2 ? '\xFF' : '\0';
                    break;
                case 2:
                    // Takes away up to 39 bytes. With at most four changes a round loses no more
                    // than 156, and the file must be longer than that, as its size is used as a
                    // divisor.
                    bytes.erase(at, random() % 40);
                    break;
                case 3:
                    bytes.insert(at, bytes.substr(random() % bytes.size(), random() % 40));
                    break;
            }
        }
        // In every other round the hash of the index is put right again. Without this, damage to
        // the index would be caught by its hash, and the code that reads the index would hardly be
        // tested.
        if (round % 2) Reseal(bytes);
        std::ofstream(path, std::ios::binary) << bytes;
        try {
            const auto bundle = WaitFor(content.OpenFile(path));
            // Loads everything, because damage inside an asset shows only when that asset is read.
            WaitFor(bundle->LoadAll<Asset>());
        } catch (const Error& error) {
            ++refused;
            EXPECT_THAT(error.what(), HasSubstr(path));
        }
    }
    SetLogToConsole(true);
    // Not every round has to be refused: a change may, for example, write the byte that was there
    // already.
    EXPECT_GT(refused, 300);

    // The index knows the assets of this bundle by a class, but not of assets.
    std::string strange = good;
    // Both words have five letters, so all sizes and positions in the file stay right. The class
    // that follows the name of the red paint is left alone, since that asset lies in the other,
    // undamaged bundle.
    for (std::size_t at = 0; (at = strange.find("Paint", at)) != strange.npos; ++at) {
        if (!std::string_view(strange).substr(0, at - 4).ends_with("common/colors/red"))
            strange.replace(at, 5, "Wheel");
    }
    Reseal(strange);
    WriteFile(path, strange);
    const auto bundle = WaitFor(content.OpenFile(path));
    EXPECT_THAT(ErrorOf(bundle->Load<Template>("Tank")), HasSubstr("there is no kind of asset Wheel"));
}

TEST(Loading, AnyVariantOfABundleServes) {
    SmallContent files{{"paints.hd.bundle/red.asset.json", R"({"class": "Paint", "color": "#FF0000"})"},
                       {"paints.sd.bundle/red.asset.json", R"({"class": "Paint", "color": "#880000"})"},
                       {"tanks.bundle/camo.asset.json", R"({"class": "Paint", "base": "/paints/red"})"}};
    World world;
    Content content;
    const auto open = [&](const char* name) { return WaitFor(content.OpenFile(files.Folder(name))); };
    const auto tanks = open("packed/Android/tanks"), paints = open("packed/Android/paints.sd");
    EXPECT_THAT(tanks->Dependencies(), ElementsAre("paints.hd"));
    // The tanks were packed against the hd variant, but only sd is open. Its red is 0x88, and 136
    // / 255 is about 0.53; the paint from hd would give 1.
    EXPECT_LT(WaitFor(tanks->Load<Paint>("camo"))->base->color.r, 0.6f);
    EXPECT_THAT(paints->AssetNames(), ElementsAre("red"));
}

TEST(Loading, KeepsToItsTimeBudgetPerFrame) {
    SmallContent files;
    for (int i = 0; i < 20; ++i)
        files.Write("a.bundle/" + std::to_string(i) + ".asset.json", R"({"class": "Paint"})");
    // The files were written after the content was set up, so they have to be packed here.
    ASSERT_TRUE(files.Pack().errors.empty());
    World world;
    // No asset can be made in so short a time, so the budget is used up after the first one in
    // each frame.
    Content content(1e-9);
    const auto bundle = WaitFor(content.OpenFile(JoinPath(ContentFolder(), "Android/a")));
    const auto loading = bundle->LoadAll<Paint>();
    Paint::made = 0;
    while (!loading.IsDone()) {
        // Lets the work in the background finish first. Otherwise a frame might make a single
        // paint just because no other was ready, and the limit would not be tested.
        WaitForWorkers();
        const int before = Paint::made;
        world.Step(0.01);
        EXPECT_LE(Paint::made, before + 1);
    }
    EXPECT_EQ(Paint::made, 20);
}
