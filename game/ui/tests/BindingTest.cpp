/*
 * Checks how screens described in JSON follow the view models bound to them. The fixture pastes
 * binding components into a template, places it through ScreenTest and hands its Store to the root
 * BindingTemplate; the tests then change the store, its Goods or the controls and read back
 * labels, activity and the log. Rows() turns the shown labels into text, so order, choice of
 * template and content are checked together. The last tests call adapters and atlases directly,
 * without a screen.
 */
#include "engine/graphics/Animator.h"
#include "engine/interface/Dropdown.h"
#include "engine/interface/InputField.h"
#include "game/model/Price.h"
#include "game/ui/binding/AtlasesManager.h"
#include "game/ui/binding/adapters/BuiltInAdapters.h"
#include "game/ui/binding/adapters/GameAdapters.h"
#include "game/ui/binding/components/TemplateBindings.h"
#include "game/ui/tests/ScreenTest.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The order matters as well as the names: templates refer to a state by name, such as "Sold",
// while a color entry in the adapter test uses the number 2 for Locked.
ENGINE_ENUM(GoodsState, Offered, Sold, Locked)

class Goods : public ViewModelBase {
    ENGINE_CLASS(Goods)
public:
    explicit Goods(std::string name = {}) : name(std::move(name)) {}
    const std::string& Name() const { return name; }
    // The last argument of Set has to equal the registered name of the property, by which a
    // template refers to it as Goods.Name.
    void SetName(std::string value) { Set(name, std::move(value), "Name"); }
    GoodsState State() const { return state; }
    void SetState(GoodsState value) { Set(state, value, "State"); }

private:
    std::string name;
    GoodsState state = GoodsState::Offered;
};
ENGINE_MEMBERS(Goods, ViewModelBase) {
    members.Property("Name", &Goods::Name, &Goods::SetName);
    members.Property("State", &Goods::State);
}

class RareGoods : public Goods {
    ENGINE_CLASS(RareGoods)
public:
    using Goods::Goods;
};
ENGINE_MEMBERS(RareGoods, Goods) {}

class Store : public ViewModelBase {
    ENGINE_CLASS(Store)
public:
    int Count() const { return count; }
    void SetCount(int value) { Set(count, value, "Count"); }
    const std::string& Problem() const { return problem; }
    // Assigned without Set, so a change of Problem is not announced; the tests read it back
    // directly.
    void SetProblem(std::string value) { problem = std::move(value); }
    const std::shared_ptr<Goods>& Chosen() const { return chosen; }
    void SetChosen(std::shared_ptr<Goods> value) { Set(chosen, std::move(value), "Chosen"); }
    const ObservableList<std::shared_ptr<Goods>>& Items() const { return items; }
    std::vector<std::string> Amounts() const { return {"1", "5", "10"}; }
    void Buy() { SetCount(count + 1); }

    ObservableList<std::shared_ptr<Goods>> items;
    Event<> sold;

private:
    int count = 5;
    std::string problem;
    std::shared_ptr<Goods> chosen;
};
ENGINE_MEMBERS(Store, ViewModelBase) {
    members.Property("Count", &Store::Count, &Store::SetCount);
    members.Property("Problem", &Store::Problem, &Store::SetProblem);
    members.Property("Chosen", &Store::Chosen);
    members.Property("Items", &Store::Items);
    members.Property("Amounts", &Store::Amounts);
    members.Operation("Buy", &Store::Buy);
    members.Event("sold", &Store::sold);
}

namespace {

// A fragment without enclosing braces, to be pasted into a "components" object; the text around it
// has to supply the commas.
const std::string kNameLabel = R"("UIRect": {}, "Label": {},
    "OneWayPropertyBinding": {"viewModelPropertyName": "Goods.Name", "viewPropertyName": "Label.Text"})";

std::string Row(const std::string& name, const std::string& type, const std::string& children = "") {
    return R"({"name": ")" + name + R"(", "components": {"BindingTemplate": {"viewModelTypeName": ")" + type +
           "\"}," + kNameLabel + R"(}, "children": [)" + children + "]}";
}

struct BindingTest : ScreenTest {
    // The root template merely names the type Store; the instance is handed over after placing.
    // What the store holds by then appears as initial values, later changes through notifications.
    void Show(const std::string& children) {
        Place(R"({"components": {"BindingTemplate": {"viewModelTypeName": "Store"}}, "children": [)" +
              children + "]}");
        At<BindingTemplate>().InitChildBindings(store);
    }
    void ShowList(const std::string& rows) {
        Show(
            R"({"name": "List", "components": {"CollectionBinding": {"viewModelPropertyName": "Store.Items"}},
                 "children": [)" +
            rows + "]}");
    }
    /// "template:text" of what is shown, in the order of the siblings.
    std::vector<std::string> Rows() {
        std::vector<std::string> rows;
        // Rows kept hidden for reuse must not be listed, or a cleared list would not come out
        // empty.
        for (const Label* label : screen->GetAllInChildren<Label>())
            rows.push_back(label->GetObject().Name() + ":" + label->GetText());
        return rows;
    }
    void Add(std::string name) { store.items.Add(std::make_shared<Goods>(std::move(name))); }

    Store store;
};

// The field and the dropdown read and write Count, the meter reads it, and the button raises it
// through Buy. Store.sold is wired to onClick, so raising it acts as a click.
TEST_F(BindingTest, PropertiesAndEventsFlowBothWays) {
    Show(R"({"name": "Field", "components": {"UIRect": {}, "InputField": {}, "TwoWayPropertyBinding": {
                "viewModelPropertyName": "Store.Count", "viewPropertyName": "InputField.Text",
                "viewEventName": "InputField.onValueChanged", "viewAdapterId": "IntToString",
                "viewModelAdapterId": "StringToInt", "exceptionPropertyName": "Store.Problem"}}},
            {"name": "Amount", "components": {"UIRect": {}, "Dropdown": {}, "DropdownBinding": {
                "viewModelSelectionPropertyName": "Store.Count", "viewModelOptionsPropertyName": "Store.Amounts",
                "selectionViewModelToUIAdapterId": "IntToString", "selectionUIToViewModelAdapter": "StringToInt"}}},
            {"name": "Meter", "components": {"Animator": {}, "AnimatorParameterBinding": {
                "viewModelPropertyName": "Store.Count", "animatorParameterName": "n", "animatorParameterType": "Int"}}},
            {"name": "Buy", "components": {"UIRect": {}, "Button": {},
                "EventBinding": {"viewEventName": "Button.onClick", "viewModelMethodName": "Store.Buy"},
                "StageEventToStageEventBinding": {"viewModelEventName": "Store.sold", "viewEventName": "Button.onClick"}}})");
    EXPECT_EQ(At<InputField>("Field").GetText(), "5");
    // Count is 5, and "5" stands at index 1 of Amounts.
    EXPECT_EQ(At<Dropdown>("Amount").Value(), 1);

    store.SetProblem("too many");
    // The text goes through StringToInt into SetCount(10), whose notification moves the dropdown
    // to "10" at index 2. The success also has to remove the old problem.
    At<InputField>("Field").SetText("10");
    EXPECT_EQ(store.Count(), 10);
    EXPECT_EQ(store.Problem(), "");
    EXPECT_EQ(At<Dropdown>("Amount").Value(), 2);

    // Index 0 is "1", so Count becomes 1. The click then makes it 2, and sold, passed on as
    // another click, makes it 3. A second connection would push it further.
    At<Dropdown>("Amount").SetValue(0);
    screen->SetActive(false);  // showing it again must not connect twice
    screen->SetActive(true);
    At<Button>("Buy").Click();
    store.sold();
    EXPECT_EQ(At<InputField>("Field").GetText(), "3");
    EXPECT_EQ(At<Animator>("Meter").GetInt("n"), 3);
    EXPECT_EQ(log.Text(), "");
}

// The label and the toggle need a Goods, which the SubViewModelBinding on the same object takes
// from Store.Chosen. That is still null when the screen is placed, which must not log an error.
TEST_F(BindingTest, SubViewModelRebindsAndReleasesThePreviousOne) {
    Show(R"({"name": "Card", "components": {)" + kNameLabel + R"(,
                "SubViewModelBinding": {"viewModelPropertyName": "Store.Chosen", "viewModelTypeName": "Goods"},
                "ToggleActiveBinding": {"viewModelPropertyName": "Goods.State", "viewAdapterId": "EnumIfEqualsToBool",
                    "customizableAdapterOptions": {"class": "EnumIfEqualsToBoolAdapterOptions", "chosenField": "Sold"}}},
             "children": [{"name": "Stamp"}]})");
    const auto first = std::make_shared<Goods>("first"), second = std::make_shared<Goods>("second");
    store.SetChosen(first);
    EXPECT_THAT(Rows(), ElementsAre("Card:first"));
    // The first goods are Offered, not Sold. Card itself stays listed, so the toggle acts on the
    // children and not on its own object.
    EXPECT_FALSE(IsShown("Card/Stamp"));
    store.SetChosen(second);
    // The replaced object is still alive here: a binding that had kept its subscription would
    // write "stale" over "second".
    first->SetName("stale");
    second->SetState(GoodsState::Sold);
    EXPECT_THAT(Rows(), ElementsAre("Card:second"));
    EXPECT_TRUE(IsShown("Card/Stamp"));
    EXPECT_EQ(log.Text(), "");
}

TEST_F(BindingTest, AListFollowsItsCollectionAndReusesRows) {
    Add("a");
    Add("b");
    ShowList(Row("Row", "Goods"));
    Add("d");
    store.items.Insert(2, std::make_shared<RareGoods>("c"));  // has only its base's template
    EXPECT_THAT(Rows(), ElementsAre("Row:a", "Row:b", "Row:c", "Row:d"));

    const std::size_t objects = screen->Find("List")->ChildCount();
    // Keeps the removed goods alive, so that renaming it later would reach the label if the row
    // were still bound to it.
    const auto removed = store.items[0];
    store.items.RemoveAt(0);
    // After the removal the list is b, c, d; inserting at 1 gives b, e, c, d. The row of a is free
    // by then, so List must not gain a child.
    store.items.Insert(1, std::make_shared<Goods>("e"));
    removed->SetName("stale");
    EXPECT_THAT(Rows(), ElementsAre("Row:b", "Row:e", "Row:c", "Row:d"));
    EXPECT_EQ(screen->Find("List")->ChildCount(), objects);

    store.items.Clear();
    EXPECT_THAT(Rows(), IsEmpty());
    EXPECT_EQ(log.Text(), "");
}

// The first item turns Tag off, and clearing the list frees the row for the next one. The binding
// sits on the very object it switches off, so it has to work while Tag is inactive.
TEST_F(BindingTest, AReusedRowShowsWhatItHidForTheLastItem) {
    ShowList(Row("Row", "Goods",
                 R"({"name": "Tag", "components": {"ActivityStateHandler": {}, "OneWayPropertyBinding": {
        "viewModelPropertyName": "Goods.Name", "viewPropertyName": "ActivityStateHandler.ObjectActivityState",
        "viewAdapterId": "StringEmptyToBool"}}})"));
    Add("");
    EXPECT_FALSE(IsShown("List/Row/Tag"));
    store.items.Clear();
    Add("named");
    EXPECT_TRUE(IsShown("List/Row/Tag"));
}

// Plain and Twin fit the plain Goods equally well, so an error is logged and no row is made. For
// RareGoods the template of its own type is nearer than the two of its base, so there is no tie.
TEST_F(BindingTest, TheNearestTemplateWinsAndATieIsAnError) {
    ShowList(Row("Plain", "Goods") + "," + Row("Twin", "Goods") + "," + Row("Rare", "RareGoods"));
    Add("a");
    store.items.Add(std::make_shared<RareGoods>("b"));
    EXPECT_THAT(log.Text(), HasSubstr("Multiple templates were found that match type Goods"));
    store.items.RemoveAt(0);  // had no row: the others keep theirs
    EXPECT_THAT(Rows(), ElementsAre("Rare:b"));
}

// Chosen is set before placing, so Slot starts with a Plain instance, which the later change has
// to replace with Rare. Lost finds only a Store above it: that is logged, and its label stays in
// Rows() without text.
TEST_F(BindingTest, ATemplateBindingReplacesItsInstance) {
    store.SetChosen(std::make_shared<Goods>("a"));
    Show(R"({"name": "Slot", "components": {"TemplateBinding": {"viewModelPropertyName": "Store.Chosen"}},
             "children": [)" +
         Row("Plain", "Goods") + "," + Row("Rare", "RareGoods") + R"(]},
            {"name": "Lost", "components": {)" +
         kNameLabel + "}}");
    EXPECT_THAT(log.Text(),
                HasSubstr("Tried to get view model Goods but it could not be found on object Lost"));
    store.SetChosen(std::make_shared<RareGoods>("b"));
    EXPECT_THAT(Rows(), ElementsAre("Rare:b", "Lost:"));
}

// Pairs the fields of a binding with a part of the message they must cause. Nothing is placed: the
// errors come from packing the template.
TEST_F(BindingTest, MistakesFailThePackingWithTheirLine) {
    const std::pair<const char*, const char*> cases[] = {
        {R"("viewModelPropertyName": "Stor.Count")", "there is no view model or component class Stor"},
        {R"("viewModelPropertyName": "Store.Cont")", "Property 'Cont' not found on 'Store'"},
        {R"("viewModelPropertyName": "Count")", "No period was found"},
        {R"("viewModelPropertyName": "Store.")", "Bad format for end-point reference"},
        {R"("viewAdapterId": "IntToText")", "Adapter IntToText was not found!"},
        {R"("viewPropertyName": "Label.Text")", "\"viewModelPropertyName\" is not specified"},
        {R"("viewModelPropertyName": "Store.Count", "viewPropertyName": "Label.Text")",
         "it needs an adapter"},
        {R"("viewModelPropertyName": "Goods.Name", "viewPropertyName": "InputField.Text")",
         "Failed to find component"},
        {R"("viewModelPropertyName": "Goods.Name", "viewPropertyName": "Label.Text", "viewAdapterId": "IntToString")",
         "doesn't take the type of Name"},
        {R"("viewModelPropertyName": "Goods.State", "viewPropertyName": "Label.Enabled", "viewAdapterId": "EnumIfEqualsToBool",)"
         R"("customizableAdapterOptions": {"class": "EnumIfEqualsToBoolAdapterOptions", "chosenField": "Slod"})",
         "is not a GoodsState"},
    };
    for (const auto& [fields, problem] : cases) {
        const std::string errors = PackErrors(
            std::string("{\"components\": {\"Label\": {},\n\"OneWayPropertyBinding\": {") + fields + "}}}");
        EXPECT_THAT(errors, HasSubstr("Screen.template.json:2: ")) << fields;
        EXPECT_THAT(errors, HasSubstr(problem));
    }
}

// Runs one adapter by its id. Out comes first so that a caller names it alone and In is deduced.
template <class Out, class In>
Out Convert(std::string_view id, const In& value, const AdapterOptions* options = nullptr) {
    const AdapterCall call{TypeResolver::GetAdapter(id), options};
    // The cast below checks nothing itself, so both types are compared with the adapter's before
    // the untyped result is read.
    call.Require(FieldTypeOf<In>(), FieldTypeOf<Out>(), "the value");
    // The result may lie in this buffer, so the return copies it out while the buffer still
    // exists.
    FieldValue buffer;
    return *static_cast<const Out*>(call.Apply(BoundValue::Of(value), buffer).data);
}

TEST(Adapters, MissingValuesAndEntriesGiveNeutralResults) {
    using VQ::Price;
    const Color red = {1, 0, 0, 1}, blue = {0, 0, 1, 1};
    PriceToColorCustomizableAdapterOptions colors;
    // Two entries for the same currency: the first one counts, so Gold gives red. Silver has no
    // entry and gives white.
    colors.colorOptions = {{VQ::PriceCurrency::Gold, red}, {VQ::PriceCurrency::Gold, blue}};
    EXPECT_EQ(Convert<Color>("PriceToColorDefined", Price::Gold(1), &colors), red);
    EXPECT_EQ(Convert<Color>("PriceToColorDefined", Price::Silver(1), &colors), Color::White());
    EXPECT_EQ(Convert<std::string>("PriceToString", std::optional<Price>()), "");
    EXPECT_EQ(Convert<std::shared_ptr<Sprite>>("PriceToSprite", Price::Gold(1)), nullptr);

    KeyToColorCustomizableAdapterOptions keys;
    keys.keyColorCustomizations = {{"", red}, {"sea", blue}};
    EXPECT_EQ(Convert<Color>("KeyToColor", std::string("sea"), &keys), blue);
    EXPECT_EQ(Convert<Color>("KeyToColor", std::string(), &keys), Color::White());

    BoolInversionAdapterOptions inverted;
    inverted.inversion = true;
    EXPECT_TRUE(Convert<bool>("ObjectIsNotNull", std::shared_ptr<Goods>(), &inverted));
    EXPECT_TRUE(Convert<bool>("ObjectIsNotNull", SpriteEntity{AtlasId::Bank, "coin"}));

    AllEnumStatesToColorAdapterOptions states;
    // An entry names its state by word or by number: 2 is Locked, counting from Offered as 0.
    // Offered has no entry and gives a clear color, not the white of the adapters above.
    states.states = {{"Sold", red}, {2, blue}};
    EXPECT_EQ(Convert<Color>("AllEnumStatesToColor", GoodsState::Locked, &states), blue);
    EXPECT_EQ(Convert<Color>("AllEnumStatesToColor", GoodsState::Offered, &states), Color::Clear());

    // Such dates count days from 30 December 1899: 1 January 1900 is day 2, and 6 hours add a
    // quarter.
    EXPECT_EQ(Convert<float>("DateTimeToOADate", DateTime(1900, 1, 1, 6)), 2.25f);
    // Larger than 2147483647, the greatest 32-bit int, so the conversion throws instead of
    // wrapping around.
    EXPECT_THROW(Convert<int>("StringToInt", std::string("3000000000")), Error);
    // The id is taken already. A second registration must not replace the first, so 7 still
    // becomes "7" and not "second".
    TypeResolver::RegisterAdapter(MakeAdapter(
        "IntToString", +[](int) { return std::string("second"); }));
    EXPECT_EQ(Convert<std::string>("IntToString", 7), "7");
}

TEST(Atlases, AnEntityResolvesOnlyInItsOwnAtlas) {
    const auto coin = std::make_shared<Sprite>(), none = std::shared_ptr<Sprite>();
    coin->SetPath("coin");
    const auto atlas = std::make_shared<SpriteAtlas>();
    atlas->Add(coin);
    const AtlasesContainer atlases{{{AtlasId::Bank, atlas}}};
    EXPECT_EQ(atlases.Find({AtlasId::Bank, "coin"}), coin);
    EXPECT_EQ(atlases.Find({AtlasId::Bank, "gem"}), none);
    // Bank has a coin, but the entity asks for another atlas and gets null; there is no search
    // across atlases.
    EXPECT_EQ(atlases.Find({AtlasId::Consumables, "coin"}), none);

    EXPECT_EQ(AtlasesManager::GetSceneLocation("Battle_LoadingScene"), GameLocation::Loading);
    EXPECT_EQ(AtlasesManager::GetSceneLocation("scnb_vl2_1"), GameLocation::Battle);
}

}  // namespace
