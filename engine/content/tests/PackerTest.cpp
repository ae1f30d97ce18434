#include <gmock/gmock.h>
#include <unistd.h>

#include "engine/content/Packing.h"
#include "engine/content/TextAsset.h"
#include "engine/content/tests/Parts.h"
#include "engine/content/tests/SmallContent.h"

namespace {

using namespace engine;
using testing::EndsWith;
using testing::HasSubstr;

// "sum.sum.json" adds numbers and lets a text of another file follow.
struct SumRecipe {
    ENGINE_RECORD(SumRecipe)
    std::vector<int> numbers;
    std::string unit;
    AssetNumber<TextAsset> note;
};
void PackSum(PackSource& source, ByteWriter& packed) {
    const auto recipe = source.Read<SumRecipe>();
    int sum = 0;
    for (const int number : recipe.numbers)
        sum += number;
    if (sum > 100) throw Error("the sum is too large");
    if (sum < 0) _exit(1);  // as a crash would
    packed.AddBytes(std::to_string(sum) + source.ReadFile(recipe.unit));
}
const PackStep sums(".sum.json", TextAsset::Class(), &PackSum);

std::string ErrorsOf(const PackReport& report) {
    std::string all;
    for (const std::string& error : report.errors)
        all += error + "\n";
    return all;
}

}  // namespace

ENGINE_MEMBERS(SumRecipe) {
    members.Field("numbers", &SumRecipe::numbers);
    members.Field("unit", &SumRecipe::unit);
    members.Field("note", &SumRecipe::note);
}

TEST(Packer, NamesFileAndLineOfEachWrongName) {
    SmallContent files;
    files.Write("resources/Texts/English.texts", "lblGun=Gun\n");
    files.Write("resources/Texts/German.texts", "lblNo=Nein\n");
    files.Write("resources/note.txt", "a note");
    files.Write("resources/box.paints", "green");
    files.Write("a.bundle/paint.asset.json", R"({"class": "Paint"})");
    const std::pair<const char*, const char*> cases[] = {
        {R"({"components": {"Gunn": {}}})", "1: there is no component class Gunn"},
        {"{\"components\": {\"Gun\": {\n\"load\": 3}}}", "2: Gun has no field load"},
        {"{\"components\": {\"Gun\":\n {\"loaded\": \"x\"}}}", "2: Gun.loaded: \"x\" is not a whole number"},
        {R"({"components": {"Gun": {"barrel": "Turret"}}})", "1: Gun.barrel: there is no object Turret"},
        {R"({"components": {"Wheel": {}, "Gun": {"barrel": ":Wheel"}}})", "no fitting component Wheel"},
        {R"({"components": {"Gun": {"paint": "blue"}}})", "1: Gun.paint: there is no blue"},
        {R"({"components": {"Gun": {"paint": "note"}}})", "1: Gun.paint: note is a TextAsset"},
        {R"({"components": {"Gun": {"paint": "/a/paint"}}})", "can't refer to a bundle"},
        {R"({"components": {"Gun": {"paint": "box:red"}}})", "1: resources/box has no red"},
        {R"({"components": {"Gun": {"title": "lblNone"}}})", "no language has a text lblNone"},
        {R"({"components": {"Gun": {"title": "lblGun"}}})", "German.texts has no text lblGun"},
        {R"({"components": {"Gun": {"onHit": [{"target": ".", "call": "Explode"}]}}})",
         "no operation SceneObject.Explode"},
        {R"({"components": {"Gun": {"magazines": [{"shell": 3}]}}})", "Magazine has no field shell"},
        {R"({"components": {"Gun": {"stabilizer": {"class": "Gun"}}}})", "is not a Stabilizer"},
        {R"({"components": {"Gun": {"spareWheel": "other"}}})", "other has no Wheel"},
        {R"({"layer": "Nowhere"})", "1: there is no layer Nowhere"},
        {R"({"colour": 1})", "1: an object has no \"colour\""},
        {R"({"template": "nothing"})", "1: there is no template nothing"},
        {R"({"template": "wrong"})", "1: this template holds itself"},
        {R"({"children": [{}]})", "1: an object needs a \"name\""},
        {"{\"name\": \"a\",\n \"tag\" \"b\"}", ":2:"},
    };
    files.Write("resources/other.template.json", "{}");
    for (const auto& [source, problem] : cases) {
        files.Write("resources/wrong.template.json", source);
        const PackReport report = files.Pack();
        ASSERT_EQ(report.errors.size(), 1u) << source << ErrorsOf(report);
        EXPECT_THAT(report.errors[0], HasSubstr("content/resources/wrong.template.json:")) << source;
        EXPECT_THAT(report.errors[0], HasSubstr(problem)) << source;
    }
    files.Delete("resources/wrong.template.json");
    EXPECT_EQ(ErrorsOf(files.Pack()), "");
}

TEST(Packer, RefusesFilesThatCanNotStandWhereTheyAre) {
    const std::pair<std::vector<const char*>, const char*> cases[] = {
        {{"resources/a.unknown"}, "nothing packs files that end like this"},
        {{"Big.bundle/a.txt"}, "small letters"},
        {{"a.bundle/b.bundle/a.txt"}, "a bundle can't stand in another one"},
        {{"a.bundle/a.txt", "a/b.bundle/a.txt"}, "needs a folder where this one's file would be"},
        {{"a.bundle/x.txt", "a.bundle/x.texts"}, "has the same name and class"},
    };
    for (const auto& [names, problem] : cases) {
        SmallContent files;
        for (const char* name : names)
            files.Write(name, "x=y");
        EXPECT_THAT(ErrorsOf(files.Pack()), HasSubstr(problem));
    }
    SmallContent circle;
    circle.Write("a.bundle/x.asset.json", R"({"class": "Paint", "base": "y"})");
    circle.Write("a.bundle/y.asset.json", R"({"class": "Paint", "base": "x"})");
    EXPECT_THAT(ErrorsOf(circle.Pack()), HasSubstr("a/x -> a/y -> a/x"));
}

TEST(Packer, PacksAgainOnlyWhatChangedAndAlwaysTheSame) {
    SmallContent files;
    files.Write("a/b.bundle/sum.sum.json", R"({"numbers": [1, 2], "unit": "unit", "note": "note"})");
    files.Write("a/b.bundle/note.txt", "");
    files.Write("unit", " m");
    for (int i = 0; i < 12; ++i)
        files.Write("a/b.bundle/" + std::to_string(i) + ".asset.json", R"({"class": "Paint"})");
    const auto output = [&] {
        return ReadFile(files.Folder("packed/Android/a/b")) +
               ReadFile(files.Folder("packed/Android/Android"));
    };

    EXPECT_EQ(files.Pack(4).packed, 14);
    const std::string first = output();
    EXPECT_EQ(files.Pack().packed, 0);
    files.Write("unit", " km");
    EXPECT_EQ(files.Pack().packed, 1);
    files.Write("a/unit", " m");  // nearer
    EXPECT_EQ(files.Pack().packed, 1);
    EXPECT_EQ(output(), first);

    files.Write("a/b.bundle/sum.sum.json", "{\"numbers\": [99, 2], \"unit\": \"unit\"}");
    EXPECT_THAT(ErrorsOf(files.Pack()), EndsWith("sum.sum.json: the sum is too large\n"));
    files.Write("a/b.bundle/sum.sum.json", "{\n\"number\": 1}");
    EXPECT_THAT(ErrorsOf(files.Pack()), EndsWith("sum.sum.json:2: SumRecipe has no field number\n"));
    EXPECT_EQ(output(), first);
}

TEST(Packer, NamesTheSourceThatCrashesItsStep) {
    SmallContent files;
    for (int i = 0; i < 12; ++i)
        files.Write("a.bundle/" + std::to_string(i) + ".sum.json",
                    "{\"unit\": \"unit\", \"numbers\": [" + std::to_string(i == 7 ? -1 : i) + "]}");
    files.Write("unit", "");
    EXPECT_THAT(ErrorsOf(files.Pack(2)), EndsWith("a.bundle/7.sum.json: packing this ended the packer\n"));
}
