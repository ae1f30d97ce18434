// The message box and the loading cover of the game's own content.
#include <gmock/gmock.h>

#include "engine/content/Content.h"
#include "engine/input/Devices.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/InterfaceLoop.h"
#include "engine/interface/Label.h"
#include "engine/interface/ScrollView.h"
#include "engine/interface/UIImage.h"
#include "engine/interface/UIRect.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "engine/system/tests/ScopedSetting.h"
#include "game/app/HelpTools.h"
#include "game/ui/pages/RightPanel.h"
#include "game/ui/windows/MessageBox.h"
#include "game/ui/windows/SplashScreen.h"

using namespace engine;
using testing::ElementsAre;
using Answer = IMessageBox::Answer;
using Type = IMessageBox::Type;

namespace {

// Input is simulated: presses and touches wait in the Devices object until the world's Input stage
// hands them on, so none reaches the box until frames are stepped. The answers list gives the
// order of the callbacks as well as their content.
struct MessagesTest : testing::Test {
    Container container;
    World world;
    Content content;
    Devices& devices = Devices::Get();
    std::vector<std::string> answers;

    MessagesTest() {
        // Devices::Get() gives one shared object, so keys left down by an earlier test have to be
        // dropped here.
        devices.Reset();
        world.Add(FrameStage::Input, {&devices, &Devices::NextFrame});
        InterfaceLoop::SetScreenSize({1280, 720});
    }
    template <class T>
    T& Make(const char* name) {
        return *container.Create(*content.Resource<Template>(name)).Get<T>();
    }
    void Frames(int count = 2) {
        for (int i = 0; i < count; ++i)
            world.Step(0.02);
    }
    void Press(Key key) {
        devices.Press(key);
        // The frames in between let the interface see the key down before it sees it up.
        Frames();
        devices.Release(key);
        Frames();
    }
    void Tap(const SceneObject& button) {
        const Vector2 place = UIRect::Of(button)->ScreenRect().Center();
        devices.TouchDown(1, place);
        Frames();
        devices.TouchUp(1, place);
        Frames();
    }
    std::function<void(Answer)> Note(const std::string& name) {
        // A No to first is stored as first:No. The callback keeps a pointer to the fixture, so it
        // must not outlive the test.
        return [this, name](Answer answer) { answers.push_back(name + ":" + std::string(NameOf(answer))); };
    }
};

}  // namespace

TEST_F(MessagesTest, MessagesAreQueued) {
    auto& box = Make<MessageBox>("ProjectContextTemplates/MessageBox");
    const SceneObject& rightPanel = SceneObject::Create("RightPanel").Add<RightPanel>().GetObject();
    EXPECT_FALSE(MessageBox::IsShown());
    // The callback shows a new message while the box is still busy with the answer to this one. It
    // has to line up behind second, which is waiting already.
    box.Show(Type::Question, "first", [&](Answer answer) {
        Note("first")(answer);
        box.Show(Type::Info, "asked by the first", Note("third"));
    });
    box.Show(Type::Info, "second", Note("second"));
    Frames(20);
    EXPECT_EQ(box.Text(), "first");
    Tap(*box.GetObject().FindDeep("No"));
    EXPECT_EQ(box.Text(), "second");
    EXPECT_FALSE(rightPanel.IsActive());
    Frames(20);
    Press(Key::Return);
    Frames(20);
    EXPECT_EQ(box.Text(), "asked by the first");
    Tap(*box.GetObject().FindDeep("Ok"));
    EXPECT_FALSE(MessageBox::IsShown());
    EXPECT_TRUE(rightPanel.IsActive());
    EXPECT_THAT(answers, ElementsAre("first:No", "second:Yes", "third:Yes"));
}

TEST_F(MessagesTest, AHardMessageHasNoButton) {
    auto& box = Make<MessageBox>("ProjectContextTemplates/MessageBox");
    box.Show(Type::Hard, "wait", Note("hard"));
    Frames(20);
    Press(Key::Return);
    EXPECT_TRUE(MessageBox::IsShown());
    // Return had no effect; closing the message from code works and still runs its callback, with
    // Yes.
    MessageBox::HideHardMessage();
    EXPECT_FALSE(MessageBox::IsShown());
    box.Show(Type::Info, "read me");
    MessageBox::HideHardMessage();
    EXPECT_TRUE(MessageBox::IsShown());
    EXPECT_THAT(answers, ElementsAre("hard:Yes"));

    // The queue is now read me, wait, read me too. Hiding the hard message takes it out of turn:
    // read me stays on screen, and the next answer goes straight on to read me too.
    box.Show(Type::Hard, "wait", Note("late"));
    box.Show(Type::Info, "read me too");
    MessageBox::HideHardMessage();
    EXPECT_EQ(box.Text(), "read me");
    box.OnButtonPressed(true);
    EXPECT_EQ(box.Text(), "read me too") << "nobody could close the hard one now";
    EXPECT_THAT(answers, ElementsAre("hard:Yes", "late:Yes"));
}

TEST_F(MessagesTest, OneKeyAnswersOneMessage) {
    auto& box = Make<MessageBox>("ProjectContextTemplates/MessageBox");
    // A press takes two frames down and two up, so the next message can appear while the key is
    // still held and must not take that press as its answer. The second round shows that the box
    // works again after closing.
    for (int times = 0; times < 2; ++times) {
        box.Show(Type::Info, "first");
        box.Show(Type::Question, "sure?");
        box.Show(Type::Info, "last");
        Frames(20);
        Press(Key::Return);
        EXPECT_EQ(box.Text(), "sure?");
        Press(Key::Return);
        EXPECT_EQ(box.Text(), "last");
        Press(Key::Return);
        EXPECT_FALSE(MessageBox::IsShown());
    }
}

TEST_F(MessagesTest, MessageCanBeQueuedBeforeTheBoxExists) {
    NewTree tree = content.Resource<Template>("ProjectContextTemplates/MessageBox")->Copy();
    auto& box = *tree.Root().Get<MessageBox>();
    // The copied tree is not in the world yet, so the box must keep the message and show it once
    // Place has put the tree there.
    box.Show(Type::Critical, "no clock");
    tree.Place();
    EXPECT_TRUE(MessageBox::IsShown());
    box.OnButtonPressed(true);
    EXPECT_FALSE(MessageBox::IsShown());
}

TEST_F(MessagesTest, APlayerWithoutABrowserIsTold) {
    Make<MessageBox>("ProjectContextTemplates/MessageBox");
    const ScopedSetting browser("VELLOA_BROWSER", "false");  // a program that fails
    HelpTools::OpenURL("https://localhost/");
    // The program fails in real time, not in world time, hence the sleep. The limit is 6000 rounds
    // of 10 ms, about a minute, and the loop ends as soon as the box appears.
    for (int waited = 0; waited < 6000 && !MessageBox::IsShown(); ++waited) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Frames(1);
    }
    EXPECT_TRUE(MessageBox::IsShown());
}

TEST_F(MessagesTest, KeysDoNotPressCoveredButtons) {
    auto& box = Make<MessageBox>("ProjectContextTemplates/MessageBox");
    box.Show(Type::Question, "sure?", Note("question"));
    Frames(20);
    SceneObject& cover = SceneObject::Create("Cover");
    cover.Add<UIRect>();
    // The order must lie above that of the message box, or Escape would still reach the No button.
    cover.Add<Canvas>().SetOrder(5000);
    cover.Add<UIImage>();
    Frames();
    Press(Key::Escape);
    EXPECT_TRUE(answers.empty());
    cover.Destroy();
    Frames();
    Press(Key::Escape);
    EXPECT_THAT(answers, ElementsAre("question:No"));
}

TEST_F(MessagesTest, SplashKeepsItsBackgroundWhileTheAdviceChanges) {
    auto& cover = Make<SplashScreen>("ProjectContextTemplates/SplashScreen");
    const SceneObject& splash = *cover.GetObject().Find("Splash");
    cover.ShowWaitingIndicator(true);
    EXPECT_TRUE(cover.IsWaiting());
    EXPECT_FALSE(cover.IsShown()) << "it turns alone";
    cover.SetActive(true, "one");
    // Kept as a pointer: a second SetActive(true) has to change the advice and leave this very
    // object in place, not build a new picture.
    const SceneObject* picture = splash.Children().front();
    EXPECT_EQ(picture->Name(), "Battle");
    cover.SetActive(true, "two");
    EXPECT_EQ(splash.Children().front(), picture);
    EXPECT_EQ(cover.Advice(), "two");
    cover.ShowWaitingIndicator(false);
    EXPECT_TRUE(cover.IsShown());
    cover.SetDownloadInfo(1.5f, "half");
    cover.ShowAssetBundlesDownloadBar(false);
    EXPECT_EQ(cover.Advice(), "");
    cover.SetActive(false);
    EXPECT_FALSE(cover.GetObject().IsActive());
    EXPECT_EQ(splash.Children().front()->Name(), "Progress") << "the picture has gone";
}

TEST_F(MessagesTest, KeysScrollAndMoveTheFocus) {
    SceneObject& licence = content.Resource<Template>("Start/Eula")->Copy().Place();
    auto& list = *licence.FindDeep("List")->Get<ScrollView>();
    // Sixty line breaks make the text taller than the list, so that there is something to scroll.
    licence.FindDeep("Text")->Get<Label>()->SetText(std::string(60, '\n'));
    Frames(5);
    EXPECT_EQ(list.VerticalPosition(), 1);
    // Held for ten frames instead of tapped, since scrolling goes on while the key is down. The
    // position runs from 1 at the top towards 0.
    devices.Press(Key::Down);
    Frames(10);
    devices.Release(Key::Down);
    EXPECT_LT(list.VerticalPosition(), 0.98f);
    licence.DestroyNow();

    SceneObject& chooser = content.Resource<Template>("Start/ServerChooser")->Copy().Place();
    chooser.Find("List")->SetActive(true);
    std::vector<SceneObject*> servers;
    for (const char* name : {"Europe", "Asia", "Nowhere"}) {
        SceneObject& button =
            content.Resource<Template>("Start/ServerButton")->Copy().Place(chooser.FindDeep("Servers"));
        button.SetName(name);
        // Compared as a std::string, because two plain char pointers would be compared by address.
        button.Get<Button>()->SetInteractable(name != std::string("Nowhere"));
        servers.push_back(&button);
    }
    Frames(5);
    // With nothing focused the key goes to the first button. From the second it passes over the
    // disabled third one and wraps round to the first.
    Press(Key::Down);
    EXPECT_EQ(Pointer::Focused(), servers[0]);
    Press(Key::Down);
    EXPECT_EQ(Pointer::Focused(), servers[1]);
    Press(Key::Down);
    EXPECT_EQ(Pointer::Focused(), servers[0]) << "the last one can't be pressed";
    struct Listener {
        void Hear() { ++clicks; }
        int clicks = 0;
    } listener;
    // Takes out the handlers that the template may have brought along, so that Return runs just
    // the listener.
    servers[0]->Get<Button>()->onClick.Clear();
    servers[0]->Get<Button>()->onClick.Add(&listener, &Listener::Hear);
    Press(Key::Return);
    EXPECT_EQ(listener.clicks, 1);
}
