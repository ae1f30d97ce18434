// Compares the startup and account screens with reference screenshots. After an intended change:
//     UPDATE_PICTURES=1 build/bin/game_ui_tests --gtest_filter='*/Screens*'
// LOOK=FOLDER writes them in full size, for a phone and a tablet too; TEXTS=German in another language.
#include <cstdlib>
#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/tests/GoldenImage.h"
#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/scene/Workers.h"
#include "engine/scene/World.h"
#include "engine/services/Container.h"
#include "engine/system/Files.h"
#include "game/account/GameAccount.h"
#include "game/account/Statistics.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/hangar/menu/ProfilePanel.h"
#include "game/model/tests/shared/ModelWorld.h"
#include "game/ports/LoadingState.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/ActivationScript.h"
#include "game/ui/windows/MessageBox.h"
#include "game/ui/windows/SplashScreen.h"

using namespace engine;
using AssetBundles::AssetBundleManager;

namespace {

// A small game session drawn offscreen: the constructor starts the services and waits for the
// texts, after which a Show function can put up its window. Each picture gets a Screen of its own,
// so the windows of one do not show up in another.
class Screen {
public:
    Screen(int width, int height) : graphics({.offscreen = true, .width = width, .height = height}) {
        services.Bind<AssetBundleManager>().AtStart();
        services.Bind<LoadingState>().Instance(loading);
        services.Bind<Localizer>().WithInterfaces<ILocalizer>().AtStart();
        services.Bind<Http::IManager>().Instance(server);
        services.Start();
        const char* texts = std::getenv("TEXTS");
        // TEXTS must name a LocalizationLanguage, as value() is called without a check.
        services.Get<ILocalizer>().SetLanguage(
            ParseEnum<LocalizationLanguage>(texts ? texts : "English").value());
        AssetBundleManager::SetLogMode(AssetBundleManager::LogMode::JustErrors);
        AssetBundleManager::SetSourceAssetBundleURL(ContentFolder());
        const Task<bool> manifest = AssetBundleManager::Initialize();
        // Texts arrive through background work. Each round lets the workers finish, steps the
        // world and passes on whether the manifest is there; the loop ends once there are texts,
        // or after 1000 rounds in case they do not come.
        for (int i = 0; i < 1000 && !Localizer::HasTexts(); ++i) {
            WaitForWorkers();
            world.Step(0.02);
            loading.IsBundlesLoaded = manifest.IsDone();
        }
    }

    // Created through the container, so that the components get their services.
    SceneObject& Show(const std::string& name) { return services.Create(*content.Resource<Template>(name)); }
    /// Without the services that its controller wants.
    SceneObject& ShowAlone(const std::string& name, SceneObject* parent = nullptr) {
        NewTree tree = content.Resource<Template>(name)->Copy();
        // The controllers must go before Place, while the copy is still outside the world. They
        // are looked for on the root object alone.
        Remove<GameAccount, Statistics, ProfilePanel>(tree.Root());
        return std::move(tree).Place(parent);
    }
    Image Screenshot() {
        // 0.4 s of world time, in which layout and opening animations can settle before the
        // picture is taken.
        for (int i = 0; i < 4; ++i)
            world.Step(0.1);
        return graphics.Screenshot();
    }

private:
    template <class... Controllers>
    static void Remove(SceneObject& window) {
        // A window need not have all the listed controllers, so Get may give null.
        const auto remove = [](Component* controller) {
            if (controller) controller->DestroyNow();
        };
        (remove(window.Get<Controllers>()), ...);
    }

    // Members are destroyed from the last to the first, so the server and the loading state
    // outlive the container that they are bound in.
    FakeServer server;
    LoadingState loading;
    Container services;
    World world;
    Graphics graphics;
    Content content;
};

void ShowSplash(Screen& screen) {
    auto& splash = *screen.Show("ProjectContextTemplates/SplashScreen").Get<SplashScreen>();
    splash.SetActive(true, Localizer::GetText("advice_3"));
    splash.ShowWaitingIndicator(true);
    splash.SetDownloadInfo(0.62f, Localizer::GetText("lblConnecting"));
}
void ShowQuestion(Screen& screen) {
    // The question comes on top of the loading cover, so this picture needs both.
    ShowSplash(screen);
    screen.Show("ProjectContextTemplates/MessageBox")
        .Get<MessageBox>()
        ->Show(IMessageBox::Type::Question, Localizer::GetText("RetryConnectQuestion"));
}
void ShowMessage(Screen& screen) {
    screen.Show("ProjectContextTemplates/MessageBox")
        .Get<MessageBox>()
        ->Show(IMessageBox::Type::Info, Localizer::GetText("ServerUnavailable"));
}
void ShowLicence(Screen& screen) {
    screen.ShowAlone("Start/Eula");
}
void ShowUpdate(Screen& screen) {
    screen.ShowAlone("Start/UpdateGame");
}
void ShowServers(Screen& screen) {
    SceneObject& chooser = screen.ShowAlone("Start/ServerChooser");
    chooser.Find("List")->SetActive(true);
    for (const char* name : {"Europe", "Asia"}) {
        SceneObject& button = screen.ShowAlone("Start/ServerButton", chooser.FindDeep("Servers"));
        // One row of each kind: Europe is recommended, shows its ping and can be pressed, while
        // Asia is still waiting and can't.
        const bool isNear = name[0] == 'E';
        button.Find("Text")->Get<Label>()->SetText(Localizer::GetText("lblServerName_" + std::string(name)));
        button.Find("Recommended")->SetActive(isNear);
        button.Find("Waiting")->SetActive(!isNear);
        button.Find("Ping")->SetActive(isNear);
        button.Find("Ping/Text")->Get<Label>()->SetText("48");
        button.Get<Button>()->SetInteractable(isNear);
        // The picture is thrown away; the call serves to run 0.4 s of frames before the state is
        // set.
        screen.Screenshot();
        button.Find("Ping")->Get<ActivationScriptBase>()->SetState(1);
    }
}
SceneObject& ShowWindow(Screen& screen, const char* name) {
    // The background gets a screen of its own, placed first, and the window goes into a second
    // one.
    screen.ShowAlone("Splash/Battle", &screen.ShowAlone("Interface/Screen")).Find("Title")->SetActive(false);
    return screen.ShowAlone(name, &screen.ShowAlone("Interface/Screen"));
}
void ShowNickName(Screen& screen) {
    ShowWindow(screen, "HangarContextTemplates/NickNameWindow");
}
void ShowAccount(Screen& screen) {
    ShowWindow(screen, "HangarContextTemplates/AccountWindow");
}
void ShowStatistics(Screen& screen) {
    // No controller fills the labels here, so they are written by hand, with fixed values that
    // keep the picture the same.
    const SceneObject& panel = *ShowWindow(screen, "HangarContextTemplates/StatisticsWindow").Find("Panel");
    const auto write = [&panel](const char* label, const char* text) {
        panel.Find(label)->Get<Label>()->SetText(text);
    };
    write("Name", "Alice");
    write("Level", "Level 14");
    // The first entry is spelled as a std::pair and fixes the element type for the rest.
    for (const auto& [tile, total] : {std::pair("Battles/Value", "1,284"),
                                      {"Frags/Value", "5,120"},
                                      {"Accuracy/Value", "66"},
                                      {"Damage/Value", "12,845,210"},
                                      {"Shots/Value", "48,210"},
                                      {"Hits/Value", "31,780"},
                                      {"Deaths/Value", "2,977"},
                                      {"Mileage/Value", "No data"}})
        write(tile, total);
}
void ShowQuit(Screen& screen) {
    ShowWindow(screen, "HangarContextTemplates/QuitWindow");
}

struct Case {
    // Also the file name of the reference picture, so the two must be renamed together.
    const char* name;
    void (*show)(Screen&);
    // GoogleTest prints the parameter with this; otherwise it would show the raw bytes of the
    // struct.
    friend void PrintTo(const Case& shown, std::ostream* out) { *out << shown.name; }
};

struct Screens : testing::TestWithParam<Case> {};

void Write(const std::string& file, const Image& picture) {
    WriteFile(file, AsText(EncodePng(picture)));
}

}  // namespace

TEST_P(Screens, LookLikeTheReference) {
    // Builds a whole new Screen for the size asked for and tears it down on returning the picture.
    const auto draw = [](int width, int height) {
        Screen screen(width, height);
        GetParam().show(screen);
        return screen.Screenshot();
    };
    const std::string name = GetParam().name;
    const Image image = draw(1280, 720);
    // With LOOK set the pictures are written and the test ends without comparing anything.
    if (const char* folder = std::getenv("LOOK")) {
        Write(std::string(folder) + "/" + name + ".png", image);
        Write(std::string(folder) + "/" + name + "-phone.png", draw(2340, 1080));
        Write(std::string(folder) + "/" + name + "-tablet.png", draw(2048, 1536));
        return;
    }
    ExpectGoldenImage(image, std::string(PICTURES) + "/" + name + ".png", 80);
}

// A new screen needs an entry here and a reference picture of the same name.
INSTANTIATE_TEST_SUITE_P(Startup, Screens,
                         testing::Values(Case{"splash", &ShowSplash}, Case{"question", &ShowQuestion},
                                         Case{"message", &ShowMessage}, Case{"licence", &ShowLicence},
                                         Case{"update", &ShowUpdate}, Case{"servers", &ShowServers},
                                         Case{"nickname", &ShowNickName}, Case{"account", &ShowAccount},
                                         Case{"totals", &ShowStatistics}, Case{"quit", &ShowQuit}));
