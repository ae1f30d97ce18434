/*
 * Packs small content folders and checks the errors, the packed files and the objects loaded from
 * them. A test writes sources through SmallContent, packs them, and then either compares the
 * report's messages or places a template in a World. SumRecipe with its step and Hitch are
 * registered here, beside the classes of Parts.h, because the tests need a step that can fail or
 * crash and a component with a required field. Later packs in a test build on the files that
 * earlier ones left in the same folder, so the order of writes, deletes and packs matters.
 */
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
    // The recipe is read by PackSum alone; what gets packed is the text that the step makes from
    // it.
    ENGINE_RECORD(SumRecipe)
    std::vector<int> numbers;
    // Names a file whose text is appended to the sum, so the unit itself stands in that other
    // file.
    std::string unit;
    AssetNumber<TextAsset> note;
};
// Packs the sum and the unit's text as one string: the numbers 1 and 2 with a unit file holding "
// m" give "3 m". Reading the recipe and the unit file through the source is what lets a change of
// either one pack the sum again.
void PackSum(PackSource& source, ByteWriter& packed) {
    const auto recipe = source.Read<SumRecipe>();
    int sum = 0;
    for (const int number : recipe.numbers)
        sum += number;
    // 99 and 2 make 101 and end here. The report puts the source's path before this message, but
    // no line, since the fault is in no single field.
    if (sum > 100) throw Error("the sum is too large");
    // _exit runs no destructors and no exit handlers, so the process can't report anything about
    // this source itself.
    if (sum < 0) _exit(1);  // as a crash would
    packed.AddBytes(std::to_string(sum) + source.ReadFile(recipe.unit));
}
// Being a global, the step is registered before any test runs. It takes the files that end in
// ".sum.json" and makes TextAssets of them.
const PackStep sums(".sum.json", TextAsset::Class(), &PackSum);

// Holds a handle that must be set, a list of assets that may use wildcards, and a list of plain
// strings where a "*" has no such meaning.
class Hitch : public Component {
    ENGINE_CLASS(Hitch)
public:
    Handle<SceneObject> trailer;
    std::vector<std::shared_ptr<Paint>> paints;
    std::vector<std::string> notes;
};

// Ends each message with a line break and gives "" for a report without errors. Tests that match
// the end of the text must therefore include the "\n".
std::string ErrorsOf(const PackReport& report) {
    std::string all;
    for (const std::string& error : report.errors)
        all += error + "\n";
    return all;
}

}  // namespace

// All three fields may be left out: recipes without a note pack without an error.
ENGINE_MEMBERS(SumRecipe) {
    members.Field("numbers", &SumRecipe::numbers);
    members.Field("unit", &SumRecipe::unit);
    members.Field("note", &SumRecipe::note);
}

ENGINE_MEMBERS(Hitch, Component) {
    // An empty string counts as missing too: {} and {"trailer": ""} give the same error.
    members.Required("trailer", &Hitch::trailer);
    members.Field("paints", &Hitch::paints);
    members.Field("notes", &Hitch::notes);
}

// Each case puts one mistake into the same template and expects one error, with the file, mostly
// the line, and the name in question.
TEST(Packer, NamesFileAndLineOfEachWrongName) {
    SmallContent files;
    // lblGun stands only in English and lblNo only in German, so a title can be missing from one
    // language or, like lblNone, from both.
    files.Write("resources/Texts/English.dictionary", "lblGun=Gun\n");
    files.Write("resources/Texts/German.dictionary", "lblNo=Nein\n");
    files.Write("resources/note.txt", "a note");
    // The box has green but no red, so "box:red" fails at the part and not at the box.
    files.Write("resources/box.paints", "green");
    // This paint exists, so "/a/paint" is refused for pointing into a bundle and not for a missing
    // file.
    files.Write("a.bundle/paint.asset.json", R"({"class": "Paint"})");
    // A number before a colon is the line of the mistake. Some sources hold a "\n" to move the
    // wrong name: "load" stands after the first break, hence "2: Gun has no field load".
    const std::pair<const char*, const char*> cases[] = {
        {R"({"components": {"Gunn": {}}})", "1: there is no component class Gunn"},
        {"{\"components\": {\"Gun\": {\n\"load\": 3}}}", "2: Gun has no field load"},
        {"{\"components\": {\"Gun\":\n {\"loaded\": \"x\"}}}", "2: Gun.loaded: \"x\" is not an integer"},
        {R"({"components": {"Gun": {"barrel": "Turret"}}})", "1: Gun.barrel: there is no object Turret"},
        {R"({"components": {"Wheel": {}, "Gun": {"barrel": ":Wheel"}}})", "no fitting component Wheel"},
        {R"({"components": {"Gun": {"paint": "blue"}}})", "1: Gun.paint: there is no blue"},
        {R"({"components": {"Gun": {"paint": "note"}}})", "1: Gun.paint: note is a TextAsset"},
        {R"({"components": {"Gun": {"paint": "/a/paint"}}})", "can't refer to a bundle"},
        {R"({"components": {"Gun": {"paint": "box:red"}}})", "1: resources/box has no red"},
        {R"({"components": {"Gun": {"title": "lblNone"}}})", "no language has a text lblNone"},
        {R"({"components": {"Gun": {"title": "lblGun"}}})", "German.dictionary has no text lblGun"},
        {R"({"components": {"Gun": {"onHit": [{"target": ".", "call": "Explode"}]}}})",
         "no operation SceneObject.Explode"},
        {R"({"components": {"Gun": {"magazines": [{"shell": 3}]}}})", "Magazine has no field shell"},
        {R"({"components": {"Gun": {"stabilizer": {"class": "Gun"}}}})", "is not a Stabilizer"},
        {R"({"components": {"Gun": {"spareWheel": "other"}}})", "other has no Wheel"},
        {R"({"components": {"Gun": {"name": "$Pink"}}})", "1: theme.json has no Pink among its colors"},
        {R"({"components": {"Gun": {"style": "Big"}}})", "1: theme.json has no Big among its styles"},
        {R"({"components": {"Gun": {"onHit": "Fire"}}})", "1: a call is \"target.Operation\""},
        {R"({"components": {"Hitch": {}}})", "1: Hitch.trailer is required"},
        {R"({"components": {"Hitch": {"trailer": ""}}})", "1: Hitch.trailer is required"},
        {R"({"anchor": "Up"})", "1: an anchor is one of"},
        {R"({"fill": [1, 2]})", "1: \"fill\" is one margin or"},
        {R"({"layer": "Nowhere"})", "1: there is no layer Nowhere"},
        {R"({"colour": 1})", "1: an object has no \"colour\""},
        {R"({"template": "nothing"})", "1: there is no template nothing"},
        {R"({"template": "wrong"})", "1: this template holds itself"},
        {R"({"children": [{}]})", "1: an object needs a \"name\""},
        {"{\"name\": \"a\",\n \"tag\" \"b\"}", ":2:"},
    };
    // An existing template without components, so that "spareWheel" fails for want of a Wheel
    // rather than for an unknown name.
    files.Write("resources/other.template.json", "{}");
    for (const auto& [source, problem] : cases) {
        // Overwriting one file keeps earlier mistakes out of later reports. The case {"template":
        // "wrong"} also relies on this file's name to refer to itself.
        files.Write("resources/wrong.template.json", source);
        const PackReport report = files.Pack();
        // ASSERT leaves the test when the count differs, which keeps errors[0] below from reading
        // an empty list.
        ASSERT_EQ(report.errors.size(), 1u) << source << ErrorsOf(report);
        EXPECT_THAT(report.errors[0], HasSubstr("content/resources/wrong.template.json:")) << source;
        EXPECT_THAT(report.errors[0], HasSubstr(problem)) << source;
    }
    // With the wrong file gone the folder must pack without errors, so nothing of the earlier
    // reports may linger.
    files.Delete("resources/wrong.template.json");
    EXPECT_EQ(ErrorsOf(files.Pack()), "");
}

// The wrong template has one mistake on each of its five lines. A second template uses it, and
// must neither repeat those errors nor add its own.
TEST(Packer, ReportsAllMistakesOfAFileOnceEach) {
    SmallContent files;
    files.Write("resources/user.template.json", R"({"template": "wrong"})");
    files.Write("resources/wrong.template.json", R"({"colour": 1,
        "components": {"Gunn": {},
                       "Gun": {"load": 3,
                               "barrel": "Turret"}},
        "children": [{"template": "nothing"}]})");
    // The matcher wants exactly five errors but accepts them in any order.
    EXPECT_THAT(files.Pack().errors,
                testing::UnorderedElementsAre(HasSubstr(":1: an object has no"),
                                              HasSubstr(":2: there is no component"),
                                              HasSubstr(":3: Gun has no field"), HasSubstr(":4: Gun.barrel"),
                                              HasSubstr(":5: there is no template")));
}

// Texts of all languages stand together under a [key], and packing turns them into one dictionary
// per language. The first sources are valid, as the constructor throws otherwise.
TEST(Packer, GeneratesDictionariesAndChecksTheirTexts) {
    SmallContent files{{"packing.json", R"({"languages": {"en": "English", "de": "German"},
                             "dictionaries": {"resources/Texts": "texts/*.texts"}})"},
                       {"texts/a.texts", "# guns\n[lblGun]\nen=%%0 of %%1\nde=%%1 = %%0\n"},
                       {"texts/b.texts", "[btnFire]\nde=Feuer\nen=Fire"},
                       {"resources/gun.template.json", R"({"components": {"Gun": {"title": "btnFire"}}})"}};
    World world;
    // btnFire comes from b.texts and still precedes lblGun of a.texts, so the lines are sorted by
    // key and not by file. The German text may also use the placeholders in another order than the
    // English one.
    EXPECT_EQ(Content().Resource<TextAsset>("Texts/German")->Text(), "btnFire=Feuer\nlblGun=%%1 = %%0\n");

    const std::pair<const char*, const char*> cases[] = {
        {"\n[x]\nen=a\nde=", "c.texts:2: x has no text for de"},
        {"[lblGun]\nen=a\nde=b", "c.texts:1: lblGun is already defined at"},
        {"[x]\nen=%%0\nde=%%1", "c.texts:3: the placeholders of x differ"},
        {"[x]\nen={0}\nde=b", "c.texts:3: the placeholders of x differ"},
        {"[x]\nen=a\nde=b\nde=c", "c.texts:4: x already has a text for de"},
        {"[x]\nen=a\nde=b\nxx=c", "c.texts:4: there is no language xx"},
        {"en=a", "c.texts:1: expected [key]"},
    };
    for (const auto& [source, problem] : cases) {
        files.Write("texts/c.texts", source);
        // ElementsAre with one matcher also fails on a second error, so a mistake may not cause
        // follow-up messages.
        EXPECT_THAT(files.Pack().errors, testing::ElementsAre(HasSubstr(problem)));
    }
    files.Delete("texts/c.texts");
    // The gun template still has the title btnFire. It must be checked again although only a text
    // source has changed.
    files.Delete("texts/b.texts");
    EXPECT_THAT(ErrorsOf(files.Pack()), HasSubstr("no language has a text btnFire"));
}

// Follows values from a placed template through the parameters of the nested ones down to fields.
// "shells": 4 of the tank goes to the turret's own parameter "loaded" and to Wheel.radius, so one
// number sets two fields.
TEST(Packer, ParametersStylesAndColorsReachTheirFields) {
    SmallContent files{
        {"packing.json", R"({"searchPath": ["blocks"]})"},
        {"blocks/theme.json",
         R"({"colors": {"Red": "#FF0000"}, "styles": {"Full": {"loaded": 9, "name": "$Red/80"}}})"},
        {"blocks/turret.template.json", R"({"components": {"Gun": {}},
            "parameters": {"style": ":Gun.style", "loaded": ":Gun.loaded", "radius": ":Wheel.radius"}})"},
        {"blocks/tank.template.json", R"({"children": [{"template": "turret"}], "parameters": {
            "shells": ["turret:loaded", "turret:Wheel.radius"], "paint": "turret:Gun.paint", "hit": "turret:Gun.onHit",
            "cargo": "turret:children"}})"},
        {"resources/army/red.asset.json", R"({"class": "Paint", "color": "$Red"})"},
        {"resources/army/pair.template.json", R"json({"components": {"Gun": {}}, "children": [
            {"template": "tank", "shells": 4, "paint": "red", "hit": "/:Component.Load(7)",
             "cargo": [{"template": "turret", "name": "Spare", "loaded": 2, "style": "Full"}]}]})json"}};
    World world;
    Content content;
    SceneObject& pair = content.Resource<Template>("army/pair")->Copy().Place();
    // The children were given no "name", so they are found under the names of their templates.
    Gun& gun = *pair.Find("tank/turret")->Get<Gun>();
    EXPECT_EQ(gun.loaded, 4);
    // The turret template lists only a Gun; its Wheel exists because a parameter sets the radius.
    EXPECT_EQ(gun.GetObject().Get<Wheel>()->radius, 4);
    EXPECT_EQ(gun.paint->color, (Color{1, 0, 0, 1})) << "a name is looked up from where it is written";
    // The call is bound to Load(7) on the root, so the event's own argument 1 isn't used: the
    // root's gun goes from 0 to 7.
    gun.onHit(1);
    EXPECT_EQ(pair.Get<Gun>()->loaded, 7);

    const SceneObject& spare = *pair.Find("tank/turret/Spare");
    // The style Full sets 9 and the parameter sets 2. The 2 wins although "style" is written after
    // it.
    EXPECT_EQ(spare.Get<Gun>()->loaded, 2) << "a style comes first, wherever it is written";
    EXPECT_EQ(spare.Get<Gun>()->name, "#FF000080");
    EXPECT_FALSE(spare.Get<Wheel>()) << "a parameter that is left out adds nothing";
}

TEST(Packer, AWildcardListsMatchingAssetsAndFollowsNewOnes) {
    const std::string paint = R"({"class": "Paint"})";
    SmallContent files{{"resources/b/paints/blue.asset.json", paint},
                       {"resources/b/paints/note.txt", ""},
                       {"resources/b/paints/old/grey.asset.json", paint},
                       {"resources/red.asset.json", paint},
                       {"resources/hitch.template.json", R"({"components": {"Hitch": {
                            "trailer": ".", "paints": ["*/paints/*", "none/*", "red"], "notes": ["*"]}}})"}};
    // Added after the first pack: the unchanged hitch template must be packed again to list it.
    files.Write("resources/a/paints/green.asset.json", paint);
    ASSERT_EQ(ErrorsOf(files.Pack()), "");
    World world;
    Content content;
    const auto hitch = content.Resource<Template>("hitch");
    std::string names;
    for (const auto& found : hitch->Get<Hitch>()->paints)
        names += std::string(found->Name()) + " ";
    // Matches come sorted by path, a before b, and the entries of the list keep their written
    // order, which puts red last.
    EXPECT_EQ(names, "green blue red ");
    EXPECT_THAT(hitch->Get<Hitch>()->notes, testing::ElementsAre("*"));
}

TEST(Packer, RejectsMisplacedFiles) {
    const std::pair<std::vector<const char*>, const char*> cases[] = {
        {{"resources/a.unknown"}, "nothing packs files that end like this"},
        {{"Big.bundle/a.txt"}, "lower case"},
        {{"a.bundle/b.bundle/a.txt"}, "a bundle can't stand in another one"},
        {{"a.bundle/a.txt", "a/b.bundle/a.txt"}, "needs a folder where this one's file would be"},
        {{"a.bundle/x.txt", "a.bundle/x.dictionary"}, "has the same name and class"},
    };
    for (const auto& [names, problem] : cases) {
        // A new folder for each case, as a misplaced file would otherwise fail the next cases too.
        SmallContent files;
        for (const char* name : names)
            files.Write(name, "x=y");
        EXPECT_THAT(ErrorsOf(files.Pack()), HasSubstr(problem));
    }
    SmallContent circle;
    circle.Write("a.bundle/x.asset.json", R"({"class": "Paint", "base": "y"})");
    circle.Write("a.bundle/y.asset.json", R"({"class": "Paint", "base": "x"})");
    // The message walks the circle until it is back at its start.
    EXPECT_THAT(ErrorsOf(circle.Pack()), HasSubstr("a/x -> a/y -> a/x"));
}

// Counts how many sources each run packs, and compares the output bytes after changes that are
// later taken back.
TEST(Packer, IsIncrementalAndDeterministic) {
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

    // The sum, the note and twelve paints make 14; the unit file is only read by the sum's step.
    EXPECT_EQ(files.Pack(4).packed, 14);
    const std::string first = output();
    EXPECT_EQ(files.Pack().packed, 0);
    files.Write("unit", " km");
    EXPECT_EQ(files.Pack().packed, 1);
    files.Write("a/unit", " m");  // nearer
    // The recipe is unchanged, but its unit is now found in a closer folder, so the sum is packed
    // again.
    EXPECT_EQ(files.Pack().packed, 1);
    // Puts an error file beside everything in the work folder. The next pack must not report these
    // leftovers.
    for (const std::string& packed : FilesBelow(files.Folder("work")))
        std::ofstream(files.Folder("work/" + packed + ".error")) << "an error that an interrupted run found";
    files.Write("a/unit", " cm");
    EXPECT_EQ(ErrorsOf(files.Pack()), "");
    files.Write("a/unit", " m");
    EXPECT_EQ(files.Pack().packed, 1);
    // The first output came from four processes and the outer unit file, this one from a single
    // process and a/unit. Equal texts must still give equal bytes.
    EXPECT_EQ(output(), first);

    files.Write("a/b.bundle/sum.sum.json", "{\"numbers\": [99, 2], \"unit\": \"unit\"}");
    EXPECT_THAT(ErrorsOf(files.Pack()), EndsWith("sum.sum.json: the sum is too large\n"));
    files.Write("a/b.bundle/sum.sum.json", "{\n\"number\": 1}");
    EXPECT_THAT(ErrorsOf(files.Pack()), EndsWith("sum.sum.json:2: SumRecipe has no field number\n"));
    // Neither failed pack may have touched the packed files.
    EXPECT_EQ(output(), first);
}

// Only number 7 has a negative sum and ends its process. The error must name that source, though
// two processes share the twelve.
TEST(Packer, NamesTheSourceThatCrashesItsStep) {
    SmallContent files;
    for (int i = 0; i < 12; ++i)
        files.Write("a.bundle/" + std::to_string(i) + ".sum.json",
                    "{\"unit\": \"unit\", \"numbers\": [" + std::to_string(i == 7 ? -1 : i) + "]}");
    files.Write("unit", "");
    EXPECT_THAT(ErrorsOf(files.Pack(2)), EndsWith("a.bundle/7.sum.json: packing this crashed the packer\n"));
}
