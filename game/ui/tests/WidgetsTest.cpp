/*
 * Tests the small widgets of the interface: buttons, pages, tabs, progress bars, lists, tweens and
 * the components that show states. The tests place a screen written as JSON, act on it through
 * simulated input, events or direct calls, step the world where time matters and then read what is
 * shown. RowState and Wallet supply the states and data that the visualizers and the sortable list
 * work with. The Devices object is shared between tests, so the fixture connects it to its world
 * at the start and resets it at the end.
 */
#include "engine/interface/Layout.h"
#include "game/app/Dispatcher.h"
#include "game/app/Events.h"
#include "game/screens/PanelSwitch.h"
#include "game/ui/pages/Blockers.h"
#include "game/ui/pages/ShowHideGUIPage.h"
#include "game/ui/pages/UIController.h"
#include "game/ui/tests/ScreenTest.h"
#include "game/ui/tweens/ColorTweens.h"
#include "game/ui/tweens/TransformTweens.h"
#include "game/ui/tweens/TweenCounter.h"
#include "game/ui/widgets/ProgressBars.h"
#include "game/ui/widgets/controls/AdvancedButton.h"
#include "game/ui/widgets/controls/AdvancedSlider.h"
#include "game/ui/widgets/controls/DraggableItem.h"
#include "game/ui/widgets/controls/OpenHyperlinks.h"
#include "game/ui/widgets/controls/RegisterScrollRect.h"
#include "game/ui/widgets/controls/TriggeringToggle.h"
#include "game/ui/widgets/controls/VerticalPanel.h"
#include "game/ui/widgets/graphics/PrimitiveCircle.h"
#include "game/ui/widgets/graphics/VertexColorImage.h"
#include "game/ui/widgets/state/BgChanger.h"
#include "game/ui/widgets/state/FieldsVisualizer.h"
#include "game/ui/widgets/state/StateNotifiers.h"
#include "game/ui/widgets/state/StateVisualizer.h"
#include "game/ui/widgets/state/TextValueRenderer.h"
#include "game/ui/windows/UIFrame.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

// The values are single bits, so that states can be combined: Self and Online together make 6.
ENGINE_ENUM(RowState, Self = 2, Online = 4, Vip = 16)

class RowStateVisualizer : public StateVisualizer {
    ENGINE_CLASS(RowStateVisualizer)
public:
    std::vector<VisualState<RowState>> States;
};
ENGINE_MEMBERS(RowStateVisualizer, StateVisualizer) {
    members.Field("States", &RowStateVisualizer::States);
}

// Serves two tests: its fields are read by name for display, and as a manager it announces list
// items to the scroll list.
class Wallet : public Component, public IComparableItemsManager {
    ENGINE_CLASS(Wallet)
public:
    int coins = 7;
    bool isRich = false;
};
ENGINE_MEMBERS(Wallet, Component) {
    members.Field("coins", &Wallet::coins);
    members.Field("isRich", &Wallet::isRich);
}

namespace {

struct WidgetsTest : ScreenTest {
    WidgetsTest() { world.Add(FrameStage::Input, {&Devices::Get(), &Devices::NextFrame}); }
    void Tap(Vector2 position) {
        Devices::Get().MoveMouse(position);
        Devices::Get().Press(MouseButton::Left);
        Run(kFrame);
        Devices::Get().Release(MouseButton::Left);
        Run(2 * kFrame);
    }
    Vector2 CenterOf(std::string_view path) {
        const Vector3 center = screen->Find(path)->Position();
        return {center.x, center.y};
    }
    // Drops the pointer's state and held buttons, which would otherwise reach the next test.
    ~WidgetsTest() override { Devices::Get().Reset(); }
};

TEST_F(WidgetsTest, ABlockerClosesAndStillLetsTheTapThrough) {
    // The blocker fills the screen and comes after the button, so it is hit first. It hides Tip
    // and itself and still passes the tap on, which the button shows by activating Mark.
    Place(R"json({"components": {"UIRect": {}, "Canvas": {}}, "children": [
        {"name": "Button", "size": [100, 100], "components": {"UIImage": {},
            "AdvancedButton": {"onClick": "../Mark.SetActive(true)", "transitionObjects": ["../Pressed"]}}},
        {"name": "Mark", "active": false}, {"name": "Pressed", "active": false}, {"name": "Tip"},
        {"name": "Blocker", "fill": 0, "components": {"UIImage": {}, "UIBlocker": {"itemsToHide": ["../Tip"]}}},
        {"name": "Menu", "at": [300, 0], "size": [50, 50], "components": {"ContextMenuBlocker": {}}}]})json");
    Run(kFrame);
    Tap(CenterOf("Button"));
    EXPECT_TRUE(IsShown("Mark"));
    // Pressed belongs to the button's held state and is gone again after the release. Menu closes
    // because the tap fell outside it.
    for (const char* closed : {"Tip", "Blocker", "Menu", "Pressed"})
        EXPECT_FALSE(IsShown(closed)) << closed;

    screen->Find("Menu")->SetActive(true);
    Tap(CenterOf("Menu"));
    EXPECT_TRUE(IsShown("Menu"));
}

TEST_F(WidgetsTest, PageTriggersReactOnlyToTheirWindows) {
    // Written before Place, which does the packing, so that the page name Shop has a template
    // behind it.
    files.Write("resources/Shop.template.json", "{}");
    Place(R"json({"components": {"PageChangedTrigger": {"pageTriggers": [
        {"pages": ["Shop"], "onOpen": [{"target": "Mark", "call": "SetActive", "argument": true}],
         "onClose": [{"target": "Mark", "call": "SetActive", "argument": false}]}]}},
        "children": [{"name": "Mark", "active": false}]})json");
    const auto isShownAfter = [this](const Value& opened, const Value& closed) {
        Dispatcher::Send(EventId::UIPageChanged, PageEvent{opened, closed});
        return IsShown("Mark");
    };
    EXPECT_FALSE(isShownAfter("Bank", {}));
    EXPECT_TRUE(isShownAfter("Shop", "Bank"));
    // Shop replaces itself here, which matches both lists; the mark must end up shown.
    EXPECT_TRUE(isShownAfter("Shop", "Shop"));
    EXPECT_FALSE(isShownAfter({}, "Shop"));
}

TEST_F(WidgetsTest, LinksAreHighlightedOnlyUnderThePointer) {
    Place(R"json({"components": {"UIRect": {}, "Canvas": {}}, "children": [
        {"name": "Text", "size": [400, 100], "components": {"OpenHyperlinks": {"hoverColor": "#0000FF"},
            "RichLabel": {"text": "<link=\"https://localhost/\">WWWWWWWW</link>", "color": "#FFFFFF", "fontSize": 30,
                          "align": "Center", "anchor": "Middle", "acceptsPointer": true}}}]})json");
    Run(kFrame);
    const auto redAfterMovingTo = [this](Vector2 position) {
        Devices::Get().MoveMouse(position);
        Run(2 * kFrame);
        // The red part tells the colours apart: 255 in the white text, 0 in the blue of the
        // highlight.
        return At<RichLabel>("Text").CharacterColors(0)[0].r;
    };
    EXPECT_EQ(redAfterMovingTo(CenterOf("Text")), 0);
    // The label is 400 wide, so 190 from its centre is still inside it but past the end of the
    // text.
    EXPECT_EQ(redAfterMovingTo(CenterOf("Text") + Vector2{190, 0}), 255) << "beside the link";
    EXPECT_EQ(redAfterMovingTo(CenterOf("Text")), 0);
    EXPECT_EQ(redAfterMovingTo({0, 0}), 255) << "outside the label";
}

TEST_F(WidgetsTest, BackIsIgnoredDuringACrossFade) {
    Place(R"json({"components": {"UIController": {"currentMenu": "A", "backButton": "Back"}}, "children": [
        {"name": "A", "components": {"UIRect": {}, "UIGroup": {}}}, {"name": "B", "active": false, "components": {"UIRect": {}, "UIGroup": {}}},
        {"name": "Back", "components": {"UIRect": {}, "Button": {"onClick": "/:UIController.ChangeMenuInstant(../A)"}}}]})json");
    auto& menus = At<UIController>();
    menus.ChangeMenu(At<UIGroup>("B"));
    Run(0.16f);
    menus.OnBackButtonClick();
    EXPECT_NEAR(At<UIGroup>("A").Opacity() + At<UIGroup>("B").Opacity(), 1, 1e-5);
    Run(0.2f);
    // The click was dropped and not kept for later: B has arrived. After the fade the same call
    // leads back to A.
    EXPECT_TRUE(IsShown("B") && !IsShown("A") && At<UIGroup>("B").IsInteractable());
    menus.OnBackButtonClick();
    Run(0.1f);
    EXPECT_TRUE(IsShown("A") && !IsShown("B"));
}

TEST_F(WidgetsTest, TabsCanBeHiddenDownToNoneAndComeBackLast) {
    Place(
        R"({"components": {"PanelSwitch": {"panelLabel": "Title", "buttonNext": {"button": "Next"}, "panels": [
            {"key": "day", "plainLabel": "Day", "hideOnOpen": ["Week"]}, {"key": "week", "plainLabel": "Week"},
            {"key": "all", "plainLabel": "All"}]}},
        "children": [{"name": "Title", "components": {"UIRect": {}, "Label": {}, "LabelLocalizationAgent": {}}},
                     {"name": "Next", "components": {"UIRect": {}, "Button": {}}}, {"name": "Week"}]})");
    struct Listener {
        void Hear(int position, const std::string& key) { changes.push_back(std::to_string(position) + key); }
        std::vector<std::string> changes;
    } listener;
    auto& tabs = At<PanelSwitch>();
    tabs.OnPanelChanged.Add(&listener, &Listener::Hear);

    tabs.SwitchTo("day");
    EXPECT_FALSE(IsShown("Week"));
    // Leaving day brings back the Week object that it had hidden.
    tabs.OnButtonClicked(1);
    EXPECT_TRUE(IsShown("Week"));
    EXPECT_EQ(At<Label>("Title").GetText(), "Week");
    // Day is not the open tab, so hiding it sends no notice; week moves to position 0. Shown
    // again, day joins at the end, behind all.
    tabs.Hide("day");
    EXPECT_EQ(tabs.CurrentPanel()->key, "week");
    tabs.Show("day");
    // Five steps from position 0 go past the end and stop at the last tab, day at position 2,
    // where Next has nothing to lead to.
    tabs.OnButtonClicked(5);
    EXPECT_FALSE(IsShown("Next"));
    // Hiding the open day falls back to all at position 1. Hiding week then opens nothing new, and
    // hiding all leaves no tab, without a further notice.
    for (const char* key : {"day", "week", "all"})
        tabs.Hide(key);
    tabs.OnButtonClicked(1);
    EXPECT_EQ(tabs.CurrentPanel(), nullptr);
    EXPECT_THAT(listener.changes, ElementsAre("0day", "1week", "2day", "1all"));
}

TEST_F(WidgetsTest, StatesAndValuesShow) {
    Place(
        R"({"components": {"UIRect": {}, "Label": {}, "TextValueRenderer": {"multiplier": 1, "prefix": "%"}, "Wallet": {},
        "RowStateVisualizer": {"States": [{"states": ["Self", "Online"], "sceneObjectsToSetActive": ["A"]},
                                          {"states": ["Vip"], "sceneObjectsToSetActive": ["B"]}]},
        "BgChanger": {"bgTypeList": [{"type": "Gold", "bgComponents": ["B"]}, {"type": "Red", "bgComponents": ["A"]}]},
        "FieldsVisualizer": {"targetObject": ":Wallet", "updateEvents": ["TimerTick"], "fieldsData": [
            {"fieldName": "gems", "graphic": "A"}, {"fieldName": "coins", "graphic": "A"}, {"fieldName": "isRich", "graphic": "B"}]}},
        "children": [{"name": "A", "components": {"UIRect": {}, "Label": {}}}, {"name": "B", "components": {"UIRect": {}, "Label": {}}}]})");
    StateVisualizer::SetState(RowState::Self | RowState::Online, At<RowStateVisualizer>().States);
    EXPECT_TRUE(IsShown("A") && !IsShown("B"));
    // An unknown type falls back to the first entry, Gold, which shows B.
    At<BgChanger>().SetBg("Unknown");
    EXPECT_TRUE(!IsShown("A") && IsShown("B"));

    // Halves round to the even neighbour and the sign is dropped: 2.5 gives 2, -3.5 gives 4. The
    // prefix ends up behind the number.
    for (const auto& [value, text] : {std::pair(2.5f, "2%"), std::pair(-3.5f, "4%")}) {
        At<TextValueRenderer>().SetValue(value);
        EXPECT_EQ(At<Label>().GetText(), text);
    }

    EXPECT_THAT(log.Text(), HasSubstr("Field gems not found in Wallet"));
    EXPECT_EQ(At<Label>("A").GetText(), "");
    // The fields are read when the event comes and not before, so A is empty until now. B follows
    // isRich, which is false.
    Dispatcher::Send(EventId::TimerTick, AmountEvent{1});
    EXPECT_EQ(At<Label>("A").GetText(), "7");
    EXPECT_FALSE(IsShown("B"));
}

TEST_F(WidgetsTest, BarsFinishTheirAnimations) {
    Place(R"({"components": {"SmoothRectProgressBar": {"target": "Smooth", "finishEffects": ["Glow"]},
        "SimpleDeltaProgressBar": {"target": "Bar", "positiveRect": "Up", "negativeRect": "Down", "lblDelta": "Delta",
                                   "lblValue": "Value", "valueSuffix": " mm"}},
        "children": [{"name": "Smooth", "fill": 0}, {"name": "Glow"}, {"name": "Bar", "fill": 0},
            {"name": "Up", "fill": 0, "components": {"UIImage": {}}}, {"name": "Down", "fill": 0, "components": {"UIImage": {}}},
            {"name": "Delta", "fill": 0, "components": {"Label": {}}}, {"name": "Value", "fill": 0, "components": {"Label": {}}}]})");
    At<SmoothRectProgressBar>().SetProgress(0.7f);
    auto& comparison = At<SimpleDeltaProgressBar>();
    // From 40 to 50 out of 100, so the positive rectangle spans 0.4 to 0.5.
    comparison.SetValues(40, 50, 100, 80);
    Run(0.1f);
    // Glow is active in the source, so the bar has to hide it until the progress arrives.
    EXPECT_FALSE(IsShown("Glow"));
    Run(2);
    EXPECT_TRUE(IsShown("Glow"));
    EXPECT_EQ(At<UIRect>("Smooth").AnchorMax().x, 0.7f);
    EXPECT_FLOAT_EQ(At<UIRect>("Up").AnchorMin().x, 0.4f);
    EXPECT_FLOAT_EQ(At<UIRect>("Up").AnchorMax().x, 0.5f);
    // The two texts joined: + 10 and 50 mm.
    EXPECT_EQ(At<Label>("Delta").GetText() + At<Label>("Value").GetText(), "+ 1050 mm");

    comparison.SetValues(40, 50, 100, 80);
    EXPECT_EQ(At<Label>("Delta").GetText(), "+ 10") << "not counted again";
    comparison.SetValues(40, 10, 100, 80);
    comparison.SetValues(40, 40, 100, 80);  // ends the animation that has just begun
    Run(0.1f);
    // No difference is left, so neither the rectangles nor the number may stay from the animation
    // cut short.
    EXPECT_TRUE(!IsShown("Up") && !IsShown("Down") && !IsShown("Delta"));
}

TEST_F(WidgetsTest, AListCentresItsItem) {
    Place(R"({"size": [100, 300], "components": {"AdvancedScrollRect": {"content": "Content"}}, "children": [
        {"name": "Content", "anchor": "TopEdge", "size": [0, 1000], "children": [
            {"name": "First", "anchor": "TopEdge", "size": [0, 50]}, {"name": "Middle", "anchor": "TopEdge", "at": [0, -480], "size": [0, 40]}]}]})");
    auto& list = At<AdvancedScrollRect>();
    // Measured from the middle of the list, which is 300 high, so its top edge is at 150.
    const auto heightOf = [&](std::string_view item) {
        return At<UIRect>(item).GetObject().Position().y - list.GetObject().Position().y;
    };
    Run(2 * kFrame);
    list.FocusOn(At<UIRect>("Content/Middle"));
    Run(3);
    EXPECT_NEAR(heightOf("Content/Middle"), 0, 1);
    // The first item can't reach the middle without a gap above it; the content stops with its top
    // at the list's.
    list.FocusOn(At<UIRect>("Content/First"));
    Run(3);
    EXPECT_NEAR(heightOf("Content"), 150, 1) << "its top is the end";
    // At 200 the content is shorter than the list, so there is nothing to scroll.
    At<UIRect>("Content").SetHeight(200);
    list.FocusOn(At<UIRect>("Content/Middle"));
    Run(2 * kFrame);
    EXPECT_NEAR(heightOf("Content"), 150, 1) << "a short list stays";
}

TEST_F(WidgetsTest, TweensReachTheirTargets) {
    Place(R"({"components": {"UIRect": {}, "Label": {"text": "500", "color": "#FFFFFF80"}, "TweenCounter": {},
        "TweenAlpha": {"objectsToAnimate": ["."], "minAlpha": 0.2, "maxAlpha": 0.8, "alphaInSecond": 1.2, "stopAfterSec": 1, "playOnEnable": true},
        "TweenScale": {}}, "children": [{"name": "Drawer", "components": {"TweenSlide": {"offset": [100, 0, 0], "speed": 10}}}]})");
    Label& label = At<Label>();
    At<TweenScale>().FixScale(true);
    At<TweenSlide>("Drawer").FixPos(true);
    world.SetTimeScale(0);  // a count that begins in a pause must not divide by the frame time
    Run(kFrame);
    At<TweenCounter>().Play();
    Run(0.1f);
    world.SetTimeScale(1);
    Run(0.5f);
    // Half a second at 1.2 per second adds 0.6 to the lower bound of 0.2. The frames with time
    // scale 0 did not count.
    EXPECT_NEAR(label.Opacity(), 0.8f, 0.05f);
    EXPECT_NEAR(std::stoi(label.GetText()), 125, 10);
    At<TweenCounter>().Play();  // must not take the number on the way for the target
    Run(1);
    At<TweenCounter>().Stop();
    EXPECT_EQ(label.GetText(), "500");
    // The alpha tween has stopped after its second and put back the label's own opacity, 80 in
    // hex, which is 128 of 255.
    EXPECT_NEAR(label.Opacity(), 0.5f, 0.01f);
    EXPECT_EQ(screen->LocalScale().x, 1.2f);
    EXPECT_EQ(screen->Find("Drawer")->LocalPosition().x, 100);

    At<TweenScale>().FixScale(false);
    At<TweenSlide>("Drawer").FixPos(false);
    Run(1);
    EXPECT_EQ(screen->LocalScale().x, 1);
    EXPECT_EQ(screen->Find("Drawer")->LocalPosition().x, 0);
}

TEST_F(WidgetsTest, ListSortsAndScrollsToAnItemRequestedWhileHidden) {
    Place(
        R"({"size": [100, 100], "components": {"Canvas": {}}, "children": [{"name": "List", "size": [100, 100],
        "components": {"Wallet": {}, "RegisterScrollRect": {"content": "Content", "comparableItemsManagersContainers": ["."]}},
        "children": [{"name": "Content", "anchor": [0.5, 0.5], "pivot": [0.5, 1], "at": [0, 50], "size": [100, 500],
                      "components": {"VerticalLayout": {"controlsHeight": false}}}]}]})");
    Run(kFrame);
    auto& list = At<RegisterScrollRect>("List");
    // Added from 9 down to 0, so the list has to sort: a row's index ends up equal to its
    // priority.
    for (int priority = 9; priority >= 0; --priority) {
        UIRect& row = UIRect::Create(std::to_string(priority), *list.Content());
        row.SetSize({100, 50});
        auto& item = row.GetObject().Add<ComparableItem>();
        item.SetOrderPriority(priority);
        // The item is announced before it has its id, so the list has to find it by the id given
        // later.
        At<Wallet>("List").OnItemAdded(item);
        item.SetComparableId(row.GetObject().Name());
    }
    list.GetObject().SetActive(false);
    // The request comes while the list is inactive and has to wait until it is active again; it is
    // cleared once fulfilled.
    list.SetItemToFocus("4");
    list.GetObject().SetActive(true);
    Run(2);
    EXPECT_EQ(screen->Find("List/Content/4")->SiblingIndex(), 4);
    EXPECT_NEAR(CenterOf("List/Content/4").y, CenterOf("List").y, 0.01f);
    EXPECT_EQ(list.ItemToFocus(), "");

    // Row 9 has its middle 475 below the top of 500. Centring it in a view of 100 would scroll by
    // 425, but 400 is the end, and the request still counts as done.
    list.SetItemToFocus("9");  // can't reach the middle
    Run(2);
    EXPECT_NEAR(list.VerticalPosition(), 0, 1e-4f);
    EXPECT_EQ(list.ItemToFocus(), "");
}

TEST_F(WidgetsTest, AButtonStackClosesItsGaps) {
    // The expected pair is the height of A and of C after B is gone: 60 apart, from 50 of button
    // and 10 of gap. Top keeps A at 0, Center puts the two evenly around it.
    for (const auto& [alignment, expected] :
         {std::pair("Top", Vector2{0, -60}), std::pair("Center", Vector2{30, -30})}) {
        Place(std::string(R"({"components": {"VerticalPanel": {"buttons": ["A", "B", "C"], "alignBy": ")") +
              alignment +
              R"("}}, "children": [{"name": "A", "components": {"PanelButton": {"height": 50}}},
                {"name": "B", "components": {"PanelButton": {"height": 50}}}, {"name": "C", "components": {"PanelButton": {"height": 50}}}]})");
        Run(kFrame);
        // No frame follows, so the panel must rearrange as soon as the button goes inactive.
        screen->Find("B")->SetActive(false);
        EXPECT_EQ(Vector2(CenterOf("A").y, CenterOf("C").y), expected) << alignment;
    }
}

TEST_F(WidgetsTest, ShapesHaveTheirSegmentsAndGradients) {
    Place(R"({"components": {"UIRect": {}, "PrimitiveCircle": {}},
              "children": [{"name": "Image", "components": {"UIRect": {}, "VertexColorImage": {}}}]})");
    // The full circle has 360 triangles. Half of it has 179, one fewer than 180, as its end stays
    // open, and 0.005 of it, or 1.8 parts, is too little for any.
    for (const auto& [share, triangles] :
         {std::pair(0.005f, 0u), std::pair(0.5f, 179u), std::pair(1.0f, 360u)}) {
        ShapeMesh mesh;
        At<PrimitiveCircle>().SetFillAmount(share);
        At<PrimitiveCircle>().Draw(mesh);
        EXPECT_EQ(mesh.indices.size() / 3, triangles);
    }
    // An image has four corners, so four colours are taken and the last vertex turns black; three
    // are ignored and it stays white.
    for (const std::size_t colors : {3, 4}) {
        ShapeMesh mesh;
        At<VertexColorImage>("Image").SetVertexColors(std::vector<Color>(colors, Color::Black()));
        At<VertexColorImage>("Image").Draw(mesh);
        EXPECT_EQ(mesh.vertices.back().color.r, colors == 4 ? 0 : 255);
    }
}

TEST_F(WidgetsTest, BlinkingTweensCycleAndRestoreWhatTheyFound) {
    Place(R"({"components": {"UIRect": {}, "UIImage": {"color": "#FFFFFF"},
        "TweenBlink": {"objectsToAnimate": ["Lamp"], "showingTime": 0.2, "pauseTime": 0.6, "playOnEnable": true},
        "TweenBlinkColor": {"imagesToAnimate": ["."], "colors": ["#FF0000", "#0000FF"], "period": 0.4, "playOnEnable": true}},
        "children": [{"name": "Lamp"}]})");
    const Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    // The seconds add up to 0.1, 0.3, 0.6 and 0.94. The lamp repeats every 0.8 s and is lit for
    // the first 0.2; the colour changes every 0.4, so 0.94 falls in the second lit phase and the
    // second red one.
    const std::tuple<float, bool, Color> timeline[] = {
        {0.1f, true, red}, {0.2f, false, red}, {0.3f, false, blue}, {0.34f, true, red}};
    for (const auto& [seconds, isLit, color] : timeline) {
        Run(seconds);
        EXPECT_EQ(IsShown("Lamp"), isLit) << seconds;
        EXPECT_EQ(At<Graphic>().GetColor(), color) << seconds;
    }
    // Lit at this moment, the lamp goes dark on Stop, whereas the colour tween gives back the
    // white it found.
    At<TweenBlink>().Stop();
    At<TweenBlinkColor>().Stop();
    EXPECT_FALSE(IsShown("Lamp"));
    EXPECT_EQ(At<Graphic>().GetColor(), (Color{1, 1, 1, 1}));
}

TEST_F(WidgetsTest, SmallControlsStepTriggerAndFollowTheDrag) {
    Place(R"json({"components": {"UIRect": {}, "Canvas": {}}, "children": [
        {"name": "Toggle", "at": [-200, 0], "size": [50, 50], "components": {"UIImage": {}, "TriggeringToggle": {
            "onToggled": "../Mark.SetActive(true)", "onUntoggled": "../Mark.SetActive(false)"}}},
        {"name": "Mark", "active": false},
        {"name": "Slider", "at": [200, 0], "size": [50, 50], "components": {"AdvancedSlider": {}}},
        {"name": "Chip", "size": [50, 50], "components": {"UIImage": {}, "DraggableItem": {}}}]})json");
    Run(kFrame);
    At<Toggle>("Toggle").SetOn(false);
    for (const bool isOn : {true, false}) {
        Tap(CenterOf("Toggle"));
        EXPECT_EQ(IsShown("Mark"), isOn);
    }

    auto& slider = At<AdvancedSlider>("Slider");
    // 0.6 + 0.6 is 1.2, which is held at 1.
    for (const float expected : {0.6f, 1.0f}) {
        slider.AddValue(0.6f);
        EXPECT_FLOAT_EQ(slider.Value(), expected);
    }

    const Vector2 start = CenterOf("Chip");
    Devices::Get().MoveMouse(start);
    Devices::Get().Press(MouseButton::Left);
    // The press needs its own frame to take hold of the chip before the pointer moves.
    Run(kFrame);
    Devices::Get().MoveMouse(start + Vector2{80, 60});
    Run(2 * kFrame);
    EXPECT_EQ(CenterOf("Chip"), (start + Vector2{80, 60}));
}

TEST_F(WidgetsTest, APageHidesAtItsDefaultPositionOnceTheTextsAreLoaded) {
    Place(R"({"children": [{"name": "Page", "position": [900, 0, 0],
        "components": {"ShowHideGUIPage": {"defaultPagePosition": [1, 2, 0]}, "StateActiveChangeNotifier": {}}}]})");
    struct {
        void Add(bool isActive) { states.push_back(isActive); }
        std::vector<bool> states;
    } heard;
    auto& changed = At<StateActiveChangeNotifier>("Page").OnActiveStateChanged;
    changed.Add(&heard, &decltype(heard)::Add);

    // The event moves the page to its default position and hides it, which gives the first false.
    Dispatcher::Send(EventId::AfterLocalizationLoad, EventInfo_SimpleEvent());
    EXPECT_EQ(screen->Find("Page")->LocalPosition(), (Vector3{1, 2, 0}));
    At<ShowHideGUIPage>("Page").MoveToDefaultPositionAndShow();
    EXPECT_THAT(heard.states, ElementsAre(false, true));
    // The page lives longer than heard, so the listener has to go before the test returns.
    changed.Clear();
}

TEST_F(WidgetsTest, AnImmediateFitterHasItsSizeBeforeTheNextFrame) {
    Place(
        R"({"components": {"UIRect": {}, "Canvas": {}}, "children": [{"name": "Tip", "active": false, "size": [1, 40],
        "components": {"Label": {"text": "A tip"}, "ImmediateContentSizeFitter": {"width": "Preferred"}}}]})");
    Run(kFrame);
    // No frame is stepped before the check, so the width must grow from 1 without waiting for the
    // next one.
    screen->Find("Tip")->SetActive(true);
    EXPECT_GT(At<UIRect>("Tip").Size().x, 20);
}

}  // namespace
