// Bundles whose hashes are right and whose content is not, as somebody between the player and the server could make them.
#include <fstream>
#include <gmock/gmock.h>
#include <random>

#include "engine/base/Bytes.h"
#include "engine/base/Json.h"
#include "engine/base/tests/LogRecorder.h"
#include "engine/content/BundleFile.h"
#include "engine/content/tests/SmallContent.h"

using namespace engine;

namespace {

// SetUp opens the game's bundles twice: through Content, to keep them loaded while forged assets
// refer to them, and as a BundleFile, to read the packed assets. Forge then writes a bundle of one
// altered asset, which the test loads like any other.
struct ForgedContent : testing::Test {
    World world;
    Content content;
    std::vector<std::shared_ptr<Bundle>> bundles;  // all of the game's, for the references
    // Both pointers lead into an entry of files, whose BundleFile lives behind a unique_ptr and so
    // stays in place while the vector grows.
    struct Original {
        const BundleFile* file;
        const PackedAsset* asset;
    };
    std::vector<std::unique_ptr<const BundleFile>> files;
    std::map<std::string, std::vector<Original>> originals;  // by class
    TemporaryFolder folder;
    // Googletest reports 0 as the seed unless tests are shuffled, so a plain run repeats the same
    // changes.
    std::mt19937 random{static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed())};

    void SetUp() override {
        constexpr std::uint64_t kMaxSize = 200'000;  // larger ones take long and have nothing new
        const std::string all = JoinPath(ContentFolder(), "Android");
        for (const std::string& name : FilesBelow(all)) {
            if (name.ends_with(".json")) continue;
            bundles.push_back(WaitFor(content.OpenFile(JoinPath(all, name))));
            const auto& file = files.emplace_back(std::make_unique<BundleFile>(JoinPath(all, name)));
            for (const PackedAsset& asset : file->Index().assets) {
                if (asset.size <= kMaxSize) originals[asset.assetClass].push_back({file.get(), &asset});
            }
        }
    }

    // The result is 0 to end - 1; end must not be 0, as the remainder would be undefined.
    std::size_t Below(std::size_t end) { return random() % end; }

    /// Replaces a value somewhere in a template, a scene or settings.
    void Change(Value node) {
        static constexpr const char* kValues[] = {
            "-1",   "0",    "7",  "0.5", "1e30", "1000000000", "-1000000000000",
            "true", "null", "[]", "{}",  "\"\"", "[0, 1]"};
        // Walks down at random. A value without children is replaced when picked; one with
        // children is replaced whole one time in eight and entered otherwise. An empty root is
        // left as it is.
        while (node.Size() > 0) {
            const std::size_t i = Below(node.Size());
            if (node[i].Size() == 0 || random() % 8 == 0)
                return void(node.SetAt(i, ParseJson(kValues[Below(std::size(kValues))])));
            node = Value(node[i]);
        }
    }
    /// Replaces a number of a binary asset, most of which begin at multiples of four bytes.
    void Change(std::string& bytes) {
        static constexpr std::uint32_t kNumbers[] = {0,
                                                     1,
                                                     0xFF,
                                                     0xFFFF,
                                                     0x7FFFFFFF,
                                                     0x80000000,
                                                     0xFFFFFFFF,
                                                     0x7FC00000 /* NaN */,
                                                     0x7F800000 /* infinity */,
                                                     0x7F000000};
        if (bytes.size() < 4) return;
        // The last start is size - 4, so that four bytes fit. Three times in four it is rounded
        // down to a multiple of four: of 10 bytes the pick is 0 to 6, and 6 becomes 4.
        const std::size_t at = Below(bytes.size() - 3) & (random() % 4 ? ~std::size_t(3) : ~std::size_t(0));
        std::uint32_t number;
        std::memcpy(&number, &bytes[at], 4);
        // Either a number from the list or the present one moved by -4 to 4. The arithmetic is
        // unsigned and wraps, so 0 can become 0xFFFFFFFC.
        number = random() % 2 ? kNumbers[Below(std::size(kNumbers))] : number + random() % 9 - 4;
        std::memcpy(&bytes[at], &number, 4);
    }

    /// A bundle with a changed copy of that asset.
    std::string Forge(const Original& original) {
        const std::vector<std::byte> good = original.file->Read(*original.asset);
        std::string bytes(AsText(good));
        // Text is recognised by its first two characters; anything else is changed as binary.
        const bool isJson = bytes.starts_with("{\"") || bytes.starts_with("[{");
        const Value fields = isJson ? ParseJson(bytes) : Value();
        for (auto changes = 1 + random() % 3; changes > 0; --changes)
            isJson ? Change(fields) : Change(bytes);
        if (isJson) bytes = WriteJson(fields);
        // Once in twenty times the end is cut off, after the text was written, so JSON can stop in
        // the middle. The + 1 permits the full length and keeps Below valid for empty bytes.
        if (random() % 20 == 0) bytes.resize(Below(bytes.size() + 1));

        const std::vector<std::byte> packed = Compress(std::as_bytes(std::span(bytes)));
        // Path and class stay those of the original. Sizes and hash are taken from the new bytes,
        // so that the changed content itself is what gets tested.
        PackedAsset asset = *original.asset;
        asset.size = bytes.size();
        asset.packedSize = packed.size();
        asset.packedHash = HashOf(packed);
        ByteWriter file;
        file.AddBytes(WriteIndex({"forged", {}, {asset}}));
        file.AddBytes(packed);
        const std::string path = JoinPath(folder.Path(), "forged");
        // The temporary stream closes at the end of this statement, so the file is complete before
        // its path is returned. Each call overwrites the same file.
        std::ofstream(path, std::ios::binary) << AsText(file.bytes);
        return path;
    }
};

}  // namespace

// (With --gtest_shuffle --gtest_repeat=1000 each round has another seed.)
TEST_F(ForgedContent, EachClassOfAssetsIsLoadedOrRefused) {
    const LogRecorder log;
    SetLogToConsole(false);
    int loaded = 0, refused = 0;
    for (const auto& [assetClass, assets] : originals) {
        for (int round = 0; round < 20; ++round) {
            const Original& original = assets[Below(assets.size())];
            SCOPED_TRACE(original.asset->path);
            // Only engine::Error counts as a refusal; another exception leaves the test and fails
            // it.
            try {
                const auto bundle = WaitFor(content.OpenFile(Forge(original)));
                const std::string& path = original.asset->path;
                if (assetClass == "SceneFile")
                    WaitFor(bundle->LoadScene(path.substr(path.rfind('/') + 1)));
                else if (assetClass == "Template")
                    WaitFor(bundle->LoadAll<Template>()).at(0)->Copy();
                else
                    WaitFor(bundle->LoadAll<Asset>());
                ++loaded;
            } catch (const Error&) {
                ++refused;
            }
        }
    }
    SetLogToConsole(true);
    // Neither outcome may crowd out the other. Both together need at least 202 rounds, which at
    // twenty a class takes eleven classes.
    EXPECT_GT(loaded, 100);
    EXPECT_GT(refused, 100);
}
