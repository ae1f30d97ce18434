/*
 * Checks how a UIFrame opens, queues, closes and destroys windows and panels, and how it blocks
 * input while a transition runs. The fixture builds a small scene with a Panels and a Windows
 * layer, hands the frame its settings and ends SetUp with Main, the default window, in front.
 * Tests then drive the frame through templates made by Make and MakePanel, or through ids once a
 * screen is registered. They read the result from Current, AcceptsPointer, the page events
 * gathered in pages, and the log. Time moves only when a test steps the world, so what happens
 * between two steps can be checked exactly.
 */
#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "engine/content/Template.h"
#include "engine/interface/Canvas.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "game/app/Dispatcher.h"
#include "game/screens/ViewModelsRoot.h"
#include "game/ui/binding/ViewModelBase.h"
#include "game/ui/binding/components/BindingTemplate.h"
#include "game/ui/windows/GenericWindowController.h"
#include "game/ui/windows/UISettings.h"
#include "game/util/tests/Prepared.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct WindowsTest : testing::Test {
    using Window = std::shared_ptr<Template>;

    // Members are built in this order and destroyed in reverse, so the container and world exist
    // before the templates below and outlive them.
    Container container;
    World world;
    LogRecorder log;
    std::vector<std::string> pages;  // opened or followed < before or closed
    // Null until SetUp adds the frame to the container, which hands back a reference; the fixture
    // does not own it through this pointer.
    UIFrame* frame = nullptr;

    // With all flags false a window is an ordinary one that comes to the front at once, hides when
    // another covers it, has no transition and is kept after closing.
    struct Options {
        bool isPopup = false, waits = false, staysUnder = false, isSlow = false, isDestroyed = false;
    };
    static Window Make(std::string_view name, Options options) {
        NewTree tree(SceneObject::CreateDetached(name));
        SceneObject& top = tree.Root();
        top.Add<UIRect>();
        auto& window = top.Add<WindowController>();
        WindowProperties properties;
        properties.isPopup = options.isPopup;
        properties.windowQueuePriority =
            options.waits ? WindowPriority::Enqueue : WindowPriority::ForceForeground;
        // The sense is inverted: staysUnder set to true turns hiding off.
        properties.hideOnForegroundLost = !options.staysUnder;
        SetField(window, "properties", properties);
        // Only a slow window gets a fade for coming in, so the others finish opening within the
        // call and tests can check Current straight away.
        if (options.isSlow)
            SetField<Handle<TransitionComponent>>(window, "animIn", top.Add<SimpleFadeTransition>());
        SetField(window, "destroy", options.isDestroyed);
        return std::make_shared<Template>(std::move(tree));
    }
    /// It slides in or out when that way is named.
    static Window MakePanel(std::string_view name, PanelPriority priority, const char* slides = nullptr) {
        // The slides text is used directly as the name of the controller field to fill, so it has
        // to be animIn or animOut. With null the panel gets no transition at all.
        NewTree tree(SceneObject::CreateDetached(name));
        tree.Root().Add<UIRect>();
        auto& controller = tree.Root().Add<PanelController>();
        if (slides)
            SetField<Handle<TransitionComponent>>(controller, slides,
                                                  tree.Root().Add<SlideScreenTransition>());
        PanelProperties properties;
        properties.priority = priority;
        SetField(controller, "properties", properties);
        return std::make_shared<Template>(std::move(tree));
    }
    // Gift waits in the queue when enqueued, yet tests can still push it to the front with
    // ForceOpenWindow. Slow is the one window here with a transition.
    Window main = Make("Main", {}), shop = Make("Shop", {}), bank = Make("Bank", {}),
           gift = Make("Gift", {.isPopup = true, .waits = true}), slow = Make("Slow", {.isSlow = true});

    // The subscription comes before the frame gets its settings, otherwise the first page entry,
    // "Main<-", would be missed. The layers are in place before the frame is added, and the
    // default template is set before the settings are handed over.
    void SetUp() override {
        Dispatcher::Subscribe(EventId::UIPageChanged, {this, &WindowsTest::OnPageChanged});
        container.DeclareSignal<UIWindowOpenedSignal>();
        container.DeclareSignal<UIWindowClosedSignal>();
        SceneObject& root = SceneObject::Create("Frame");
        root.Add<UIRect>();
        root.Add<UIGroup>();
        // Tests look objects up by these names, as in "Windows/Bank" and "Panels/News", so
        // renaming a layer breaks those paths.
        for (const char* name : {"Panels", "Windows"})
            SceneObject::Create(name, &root).Add<UIRect>();
        root.Find("Panels")->Add<PanelUILayer>();
        root.Find("Windows")->Add<WindowUILayer>();
        frame = &container.Add<UIFrame>(root);
        settings->defaultWindowTemplate = TemplateOf<WindowController>(main);
        // The frame receives a raw pointer; ownership stays with the shared pointer in the
        // fixture.
        frame->SetSettings(settings.get());
        world.Step(0.02);
    }
    // Takes back the same object and method pair that SetUp subscribed. The body runs before the
    // members are destroyed, so page events raised during their teardown no longer reach pages.
    ~WindowsTest() override {
        Dispatcher::Unsubscribe(EventId::UIPageChanged, {this, &WindowsTest::OnPageChanged});
    }
    void OnPageChanged(EventId, EventInfo* info) {
        const auto page = info->As<PageEvent>();
        // An empty page id is written as "-", so the first window, with nothing before it, gives
        // "Main<-".
        pages.push_back(std::string(page.opened.ToText("-")) + "<" + std::string(page.before.ToText("-")));
    }
    // Advances in steps of 0.02 until the time is covered: 0.8 seconds takes about 40 steps, give
    // or take one for float rounding.
    void Wait(float seconds) {
        for (float time = 0; time < seconds; time += 0.02f)
            world.Step(0.02);
    }
    // Gives "-" when there is no current window, so a test can compare that state as text too.
    std::string Current() const { return frame->CurrentWindow() ? frame->CurrentWindow()->ScreenId() : "-"; }
    // Reads the group that SetUp put on the Frame object itself, so the answer covers all layers
    // under it.
    bool AcceptsPointer() const { return frame->GetObject().Get<UIGroup>()->AcceptsPointer(); }

    std::shared_ptr<UISettings> settings = std::make_shared<UISettings>();
};

}  // namespace

// Has no members of its own; the test tells it from OtherGiftViewModel by class alone.
class GiftViewModel : public ViewModelBase {
    ENGINE_CLASS(GiftViewModel)
};
ENGINE_MEMBERS(GiftViewModel, ViewModelBase) {}

class OtherGiftViewModel : public ViewModelBase {
    ENGINE_CLASS(OtherGiftViewModel)
};
ENGINE_MEMBERS(OtherGiftViewModel, ViewModelBase) {}

// The target sits on Main, the current window, and asks for GiftViewModel. Passing a row bound to
// the other class must leave it null; after the row is bound again to a matching model, the target
// must hold that very object, not a copy.
TEST_F(WindowsTest, AViewModelGoesToTheWindowThatShowsItsClass) {
    container.Bind<UIFrame>().Instance(*frame);
    SceneObject& object = SceneObject::Create("Root");
    auto& root = container.Add<ViewModelsRoot>(object);
    auto& row = object.Add<BindingTemplate>();
    auto& target = frame->CurrentWindow()->GetObject().Add<BindingTemplate>();
    target.SetViewModelType(GiftViewModel::Class());
    OtherGiftViewModel other;
    row.InitChildBindings(other);
    root.PassViewModel(&row);
    EXPECT_EQ(target.GetViewModel(), nullptr);
    GiftViewModel gift;
    row.InitChildBindings(gift);
    root.PassViewModel(&row);
    EXPECT_EQ(target.GetViewModel(), &gift);
}

// Gift is enqueued while Shop is in front, so it waits. Closing Shop brings Gift before Main,
// since the queue goes ahead of the history. Closing Shop adds "Gift<Shop" twice to pages, once
// for the opening and once for the closing, while the return to Main adds a single entry.
TEST_F(WindowsTest, ClosingOpensTheQueueThenTheHistory) {
    EXPECT_EQ(Current(), "Main");
    frame->OpenWindow(shop, false);
    frame->EnqueueWindow(gift);
    EXPECT_EQ(Current(), "Shop");
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Gift");
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Main");
    EXPECT_THAT(pages, ElementsAre("Main<-", "Shop<Main", "Gift<Shop", "Gift<Shop", "Main<Gift"));
}

// Opening Shop, Bank and Shop again must drop the older Shop entry. Closing then leads to Bank and
// next to Main; with a duplicate kept, Shop would come up a second time.
TEST_F(WindowsTest, TheHistoryHoldsEachWindowOnce) {
    frame->OpenWindow(shop, false);
    frame->OpenWindow(bank, false);
    frame->OpenWindow(shop, false);
    EXPECT_FALSE(frame->GetObject().Find("Windows/Bank")->IsActive());
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Bank");
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Main");
    frame->OpenWindow(shop, false);
    frame->OpenWindow(bank, false);
    frame->CloseAllWindows();
    EXPECT_EQ(Current(), "Main");
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Main") << "nothing but the default window is left";
}

// Gift is enqueued, closed by id and enqueued again, all while Shop stays in front. After the
// forced close no entry may remain: a single one left over would put Gift, not Main, in front when
// Shop closes.
TEST_F(WindowsTest, AQueuedWindowLeavesTheQueueWhenItIsForcedToClose) {
    frame->OpenWindow(shop, false);
    frame->EnqueueWindow(gift);
    frame->CloseWindow("Gift");
    frame->EnqueueWindow(gift);
    EXPECT_EQ(Current(), "Shop");
    frame->ForceCloseWindow(gift);
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Main");
}

TEST_F(WindowsTest, InputIsBlockedDuringATransition) {
    frame->OpenWindow(slow, false);
    EXPECT_FALSE(AcceptsPointer());
    EXPECT_FALSE(frame->CurrentWindow()->IsVisible());
    // Both calls come while Slow is still fading in. The opening is refused with a log entry and
    // the closing has no effect, otherwise Current would be Shop or Main.
    frame->OpenWindow(shop, false);
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Slow");
    EXPECT_THAT(log.Text(), HasSubstr("Can't open window Shop"));
    Wait(0.8f);
    EXPECT_TRUE(AcceptsPointer());
    EXPECT_TRUE(frame->CurrentWindow()->IsVisible());
}

TEST_F(WindowsTest, WindowDestroyedInTransitionUnblocksInput) {
    frame->OpenWindow(slow, false);
    frame->CurrentWindow()->GetObject().Destroy();
    // The step lets the destruction take effect. Afterwards no window is current, but Main is
    // still in the history, so closing Shop later leads back to it.
    world.Step(0.02);
    EXPECT_TRUE(AcceptsPointer());
    EXPECT_EQ(Current(), "-");
    frame->OpenWindow(shop, false);
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Main");
}

// Being covered by Shop does not count as closed for good, because the history still holds Once.
// Only after Shop and then Once are closed does a step remove it, and the template can then build
// it anew.
TEST_F(WindowsTest, AWindowIsDestroyedWhenItIsClosedForGood) {
    const Window once = Make("Once", {.isDestroyed = true});
    frame->OpenWindow(once, false);
    frame->OpenWindow(shop, false);
    world.Step(0.02);
    EXPECT_TRUE(frame->IsScreenRegistered("Once")) << "the shop's closing leads back to it";
    frame->CloseCurrentWindow();
    frame->CloseCurrentWindow();
    world.Step(0.02);
    EXPECT_FALSE(frame->IsScreenRegistered("Once"));
    frame->OpenWindow(once, false);
    EXPECT_EQ(Current(), "Once");
}

TEST_F(WindowsTest, AWindowClosedForGoodCanBeOpenedAgainAtOnce) {
    const Window once = Make("Once", {.isDestroyed = true});
    frame->OpenWindow(once, false);
    frame->CloseCurrentWindow();
    frame->OpenWindow(once, false);
    // Reopening came before any step, so the pending destruction of the closed Once must not take
    // the reopened one with it.
    world.Step(0.02);
    EXPECT_EQ(Current(), "Once");

    const Window reward = Make("Reward", {.isPopup = true, .waits = true, .isDestroyed = true});
    frame->EnqueueWindow(reward);
    frame->EnqueueWindow(reward);
    // Two enqueued entries of one window mean two showings. The first pass closes Once and shows
    // Reward, the second closes that Reward and shows the next, and the close after the loop
    // reaches Main.
    for (int rewards = 0; rewards < 2; ++rewards) {
        frame->CloseCurrentWindow();
        world.Step(0.02);
        EXPECT_EQ(Current(), "Reward");
    }
    frame->CloseCurrentWindow();
    world.Step(0.02);
    EXPECT_EQ(Current(), "Main");
    EXPECT_FALSE(frame->IsScreenRegistered("Reward"));
}

TEST_F(WindowsTest, AClosedWindowStaysClosedHoweverItWasShown) {
    frame->OpenWindow(shop, false);
    frame->OpenWindow(bank, false);
    frame->CloseCurrentWindow();
    WindowProperties properties;
    properties.writeToHistory = false;
    // Opens by id, which works because Bank stays registered after its close. Shown this time
    // without a history entry, it must still give way to Shop and not come back.
    frame->OpenWindow("Bank", properties);
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Shop");
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Main");
}

TEST_F(WindowsTest, InterruptedTransitionHasNoLaterEffect) {
    frame->ShowPanel(MakePanel("Chat", PanelPriority::None, "animIn"));
    // Hides Chat in the middle of its slide in. The wait is there to show that the end of that
    // slide does not open the panel again.
    frame->HideAllPanels(false);
    Wait(1);
    EXPECT_FALSE(frame->IsPanelOpen("Chat"));

    frame->ShowPanel(MakePanel("News", PanelPriority::None, "animOut"));
    frame->HidePanel("News");
    EXPECT_FALSE(frame->IsPanelOpen("News"));
    // News counts as closed as soon as its slide out begins. Showing it again must cancel that
    // slide, or its end would switch the object off within the second waited.
    frame->ShowPanel("News");
    Wait(1);
    EXPECT_TRUE(frame->IsPanelOpen("News"));
    EXPECT_TRUE(frame->GetObject().Find("Panels/News")->IsActive());
}

TEST_F(WindowsTest, ScreensInTheSceneCanBeRegistered) {
    SceneObject& object = SceneObject::Create("Map");
    auto& map = object.Add<WindowController>();
    frame->RegisterWindow("Map", map);
    // A second registration under the same id is logged, and the first one keeps working.
    frame->RegisterWindow("Map", map);
    EXPECT_THAT(log.Text(), HasSubstr("already registered for id: Map"));
    frame->ShowScreen("Map");
    EXPECT_EQ(Current(), "Map");
    EXPECT_EQ(frame->KindOf("Map"), &WindowController::Class());
    // A registered scene object stays where it was in the scene; it is not moved under the Windows
    // layer.
    EXPECT_EQ(object.Parent(), nullptr);
    frame->OpenWindow(shop, false);
    // Map is under Shop in the history at this point, so unregistering has to take it out there
    // too; closing Shop then skips to Main.
    frame->UnregisterWindow("Map", map);
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Main");
    EXPECT_TRUE(AcceptsPointer());
}

// A popup hides the panel with priority None but leaves the Tutorial one open. Asking for an
// unknown id ends in a log entry.
TEST_F(WindowsTest, PopupsHideOrdinaryPanels) {
    frame->ShowPanel(MakePanel("Chat", PanelPriority::None));
    frame->ShowPanel(MakePanel("Lesson", PanelPriority::Tutorial));
    EXPECT_TRUE(frame->IsPanelOpen("Chat"));
    frame->ForceOpenWindow(gift);
    EXPECT_FALSE(frame->IsPanelOpen("Chat"));
    EXPECT_TRUE(frame->IsPanelOpen("Lesson"));
    frame->ShowScreen("Nobody");
    EXPECT_THAT(log.Text(), HasSubstr("Tried to open Screen id Nobody"));
}

TEST_F(WindowsTest, GenericWindowShowsItsPanelsAndReportsLeavingTheHistory) {
    container.Bind<UIFrame>().Instance(*frame);
    const Window chat = MakePanel("Chat", PanelPriority::None);
    NewTree tree(SceneObject::CreateDetached("Club"));
    tree.Root().Add<UIRect>();
    auto& original = tree.Root().Add<GenericWindowController>();
    // The same panel is in both lists, so Chat follows the window: shown when it opens, hidden
    // when it closes or is covered.
    for (const char* list : {"showPanelsOnOpen", "hidePanelsOnClose"})
        SetField(original, list, std::vector{chat});
    frame->OpenWindow(std::make_shared<Template>(std::move(tree)), false);
    EXPECT_TRUE(frame->IsPanelOpen("Chat"));

    struct Listener : Object {
        void Opened() { heard += "opened "; }
        void Closed() { heard += "closed "; }
        void Gone() { heard += "gone "; }
        std::string heard;
    } listener;
    // The handlers must go on the instance the frame opened, not on the original in the template.
    // They are added after the opening, so that first one is not heard.
    auto* club = dynamic_cast<GenericWindowController*>(frame->CurrentWindow());
    ASSERT_TRUE(club);
    club->OnOpenEvents.Add(&listener, &Listener::Opened);
    club->OnCloseEvents.Add(&listener, &Listener::Closed);
    club->OnClosedAndRemovedFromHistory.Add(&listener, &Listener::Gone);
    club->OpenWindow(shop);
    EXPECT_FALSE(frame->IsPanelOpen("Chat"));
    club->GoToPreviousWindow();
    EXPECT_TRUE(frame->IsPanelOpen("Chat"));
    club->GoToDefaultScreen();
    EXPECT_EQ(Current(), "Main");
    // Going to Shop gives "closed", since Club stays in the history; coming back gives "opened".
    // Leaving for the default screen drops Club from the history, so "gone" is heard first and
    // then "closed".
    EXPECT_EQ(listener.heard, "closed opened gone closed ");
}

// The close handler of Club forces Gift open each time Club loses the front. When Shop covers
// Club, Shop still ends up in front and Gift comes next, then Club. When Club itself is closed,
// the Gift opened by its handler must stay in front and visible instead of being replaced by Main.
TEST_F(WindowsTest, AWindowOpenedByTheClosingOfAnotherStays) {
    container.Bind<UIFrame>().Instance(*frame);
    NewTree tree(SceneObject::CreateDetached("Club"));
    tree.Root().Add<UIRect>();
    tree.Root().Add<GenericWindowController>();
    frame->OpenWindow(std::make_shared<Template>(std::move(tree)), false);
    struct Host : Object {
        void OpenGift() { frame->ForceOpenWindow(gift); }
        UIFrame* frame;
        Window gift;
    } host;
    host.frame = frame;
    host.gift = gift;
    dynamic_cast<GenericWindowController&>(*frame->CurrentWindow()).OnCloseEvents.Add(&host, &Host::OpenGift);
    frame->OpenWindow(shop, false);  // over it
    EXPECT_EQ(Current(), "Shop");
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Gift");
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Club");
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Gift");
    EXPECT_TRUE(frame->CurrentWindow()->IsVisible());
    frame->CloseCurrentWindow();
    EXPECT_EQ(Current(), "Main");
}
