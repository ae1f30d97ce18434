/*
 * Runs the Localizer in a container with tiny dictionaries, a fake Http::IManager and a recorded
 * log. Texts come from three places: dictionaries built into the resources, those of a bundle,
 * which take precedence once Load() has finished, and a server file laid over them. Loading is
 * asynchronous, so after SetLanguage() a test runs Frames() before it expects the new texts. SetUp
 * starts the services and then chooses English, so a test begins with the built-in English texts.
 */
#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "engine/content/tests/SmallContent.h"
#include "engine/interface/Label.h"
#include "engine/interface/UIRect.h"
#include "engine/services/Container.h"
#include "engine/system/tests/ScopedSetting.h"
#include "engine/system/tests/TestServer.h"
#include "game/app/Dispatcher.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/model/GameData.h"
#include "game/ports/ISocialSettings.h"
#include "game/ports/LoadingState.h"
#include "game/server/IManager.h"
#include "game/ui/localization/LabelLocalizationAgent.h"
#include "game/ui/localization/LanguageDependentSwitcher.h"
#include "game/ui/localization/Localizer.h"

using namespace engine;
using AssetBundles::AssetBundleManager;
using testing::HasSubstr;
using enum LocalizationLanguage;

namespace {

/// Sends everything to one address.
struct SmallHttp : Http::IManager {
    struct Request : Http::IRequest {
        std::string url;
        WebForm form;
        const std::string& Url() const override { return url; }
        WebForm& Form() override { return form; }
    };
    WorldRegion Region() const override { return {}; }
    std::shared_ptr<Http::IRequest> CreateRequest(std::string_view path) override {
        auto request = std::make_shared<Request>();
        request->url = server + std::string(path);
        return request;
    }
    // Calls neither callback, so a request started here stays unanswered.
    void StartAsyncRequest(std::shared_ptr<Http::IRequest>, Callback, Callback) override {}
    void ReportStats(std::string_view, std::string_view,
                     const OrderedMap<std::string, std::string>&) override {}
    std::string LocalizeServerErrCode(Http::Error) const override { return {}; }
    void OpenURL(std::string_view) override {}
    std::string server;
};

struct LocalizerTest : testing::Test {
    // The odd lines are there for the parser: a repeated key, a comment, # in keys, spaces around
    // =, a carriage return, a second = inside a value, and a backslash that stands for a line
    // break.
    SmallContent files{
        {"resources/Common/BuiltInLocalization/English.dictionary",
         "yes=Yes\nwait=Wait\nsame=one\nsame=two\n"},
        {"resources/Common/BuiltInLocalization/French.dictionary", "yes=Oui\nwait=Attendez\n"},
        {"common/localization.bundle/English.dictionary",
         "# a comment\n##=b\na#=b\n a = b=c \r\nlines=one\\two\nwon=Won %%0 of %%1, %%0!\nwait=Wait a bit\n"},
        {"common/localization.bundle/French.dictionary",
         "won=%%0 sur %%1\nshout=hELLO wORLD\ngold=Win %%0 gold\ngreet=Hi %%0\nwait=Attendez\n"},
        {"resources/Flags.template.json", R"({
            "components": {"LanguageDependentSwitcher": {
                "defaultTarget": "Other",
                "languageSets": [{"languages": ["French"], "target": "Latin"},
                                 {"languages": ["Russian", "French"], "target": "Europe"}]}},
            "children": [{"name": "Other"}, {"name": "Latin"}, {"name": "Europe"}]})"},
    };
    SmallHttp http;
    LoadingState loading;
    Container container;
    World world;
    Content content;
    LogRecorder log;
    int languageChanges = 0;

    void SetUp() override {
        // The stamp is static, so it is cleared before and after a test.
        GameData::localizationStamp.clear();
        container.Bind<Http::IManager>().Instance(http);
        container.Bind<LoadingState>().Instance(loading);
        container.Bind<AssetBundleManager>().AtStart();
        container.Bind<Localizer>().WithInterfaces<ILocalizer>().AtStart();
        container.Start();
        Dispatcher::Subscribe(EventId::OnLanguageChange, {this, &LocalizerTest::OnLanguageChange});
        Texts().SetLanguage(English);
        AssetBundleManager::SetLogMode(AssetBundleManager::LogMode::JustErrors);
        AssetBundleManager::SetSourceAssetBundleURL(ContentFolder());
    }
    ~LocalizerTest() override {
        // Dispatcher would otherwise go on calling a fixture that no longer exists.
        Dispatcher::Unsubscribe(EventId::OnLanguageChange, {this, &LocalizerTest::OnLanguageChange});
        GameData::localizationStamp.clear();
    }
    void OnLanguageChange(EventId, EventInfo*) { ++languageChanges; }

    ILocalizer& Texts() { return container.Get<ILocalizer>(); }
    void Load() {
        WaitFor(AssetBundleManager::Initialize());
        // The bundle manager has to be initialized before this flag announces the bundles; the
        // frames after it give the Localizer time to load its dictionary.
        loading.IsBundlesLoaded = true;
        Frames();
    }
    void Frames() {
        // A step may start further work for the workers or the web, so the waits are repeated.
        for (int i = 0; i < 30; ++i) {
            WaitForWorkers();
            WaitForWeb(1);
            world.Step(0.01);
        }
    }
};

}  // namespace

TEST_F(LocalizerTest, BuiltInTextsAreUsedUntilTheBundleLoads) {
    EXPECT_EQ(Localizer::GetText("yes"), "Yes");
    EXPECT_EQ(Localizer::GetText("same"), "one");
    EXPECT_THAT(log.Text(), HasSubstr("Localization key same already exists for English"));
    // HasText looks at the bundle's texts and not at the built-in ones, so it denies a key that
    // GetText can answer.
    EXPECT_FALSE(Localizer::HasText("yes"));
    EXPECT_FALSE(Texts().Loaded());

    Load();
    EXPECT_TRUE(Texts().Loaded());
    EXPECT_EQ(languageChanges, 1);
    EXPECT_FALSE(Localizer::HasText("yes"));  // only built in
    // A parameter without a value leaves the whole text as it is, even %%1, for which 2 was given.
    EXPECT_EQ(Localizer::GetText("won", Value(), 2), "Won %%0 of %%1, %%0!");
    EXPECT_EQ(Localizer::GetText("wait"), "Wait a bit");
    // The line is split at its first = and trimmed: " a = b=c " gives the key a and the text b=c.
    EXPECT_EQ(Localizer::GetText("a"), "b=c");
    EXPECT_EQ(Localizer::GetText("lines"), "one\ntwo");
    EXPECT_EQ(Localizer::GetText("a#") + Localizer::GetText("missing"), "");
}

TEST_F(LocalizerTest, ParametersAreInsertedLiterally) {
    Load();
    EXPECT_EQ(Localizer::GetText("won", 3, 10), "Won 3 of 10, 3!");
    EXPECT_EQ(Localizer::GetText("won"), "Won %%0 of %%1, %%0!");
    // The inserted %%1 must not be replaced by 10 in turn, so a parameter's own text is not
    // searched for placeholders.
    EXPECT_EQ(Localizer::GetText("won", "%%1", 10), "Won %%1 of 10, %%1!") << "a player may be called so";
    // A placeholder has one digit: %%0 gives 5, and %%00 gives 5 and a plain 0, together 550. %%2
    // has no parameter and the last %% no digit, so both stay.
    EXPECT_EQ(Localizer::PassParams("%%0%%00 %%2 %%", {"5", "6"}), "550 %%2 %%");
}

TEST_F(LocalizerTest, TheLastChosenLanguageIsInstalled) {
    Load();
    Texts().SetLanguage(English);
    Frames();
    EXPECT_EQ(languageChanges, 1) << "it is the present one";
    Texts().SetLanguage(French);
    EXPECT_EQ(Localizer::GetText("won", 1, 2), "Won 1 of 2, 1!")
        << "the old texts answer until the new ones come";
    // Two changes with no frame between them: the last one has to win.
    Texts().SetLanguage(English);
    Texts().SetLanguage(French);
    Frames();
    EXPECT_EQ(Localizer::GetText("won", 1, 2), "1 sur 2");
    Texts().SetLanguage(German);
    Frames();
    EXPECT_THAT(log.Text(), HasSubstr("localization asset for German is null"));
    EXPECT_EQ(Localizer::GetText("won", 1, 2), "Won 1 of 2, 1!")
        << "English stands in for a missing language";

    // Repeated so that no earlier load keeps the bundle in memory; the next change must then load
    // from a folder without it.
    for (int language = 0; language < 10; ++language)
        AssetBundleManager::UnloadAssetBundle("common/localization");
    AssetBundleManager::SetSourceAssetBundleURL(files.Folder("nowhere"));
    languageChanges = 0;
    Texts().SetLanguage(French);
    Frames();
    EXPECT_EQ(Localizer::GetText("won", 1, 2), "Won 1 of 2, 1!") << "a lost bundle takes no texts away";
    EXPECT_EQ(languageChanges, 0);
}

TEST_F(LocalizerTest, DefaultLanguageComesFromDeviceAndNetwork) {
    const auto languageOf = [&](const char* locale, SocialPlatform platform) {
        // In force until the lambda returns, so the locale of one call does not reach the next.
        // The platform is static and stays set.
        const ScopedSetting deviceLocale("LC_ALL", locale);
        ISocialSettings::Platform = platform;
        return Texts().GetDefaultLanguage();
    };
    // Japanese on the device wins over the network, while English gives way to Russian on
    // Odnoklassniki but not on Facebook. Kazakh falls back to Russian, Polish to English.
    EXPECT_EQ(languageOf("ja_JP.UTF-8", SocialPlatform::Vkontakte), Japanese);
    EXPECT_EQ(languageOf("kk_KZ.UTF-8", SocialPlatform::Undefined), Russian);
    EXPECT_EQ(languageOf("en_US.UTF-8", SocialPlatform::Odnoklassniki), Russian);
    EXPECT_EQ(languageOf("en_US.UTF-8", SocialPlatform::Facebook), English);
    EXPECT_EQ(languageOf("pl_PL.UTF-8", SocialPlatform::Undefined), English);
    ISocialSettings::Platform = SocialPlatform::Undefined;
    Texts().SetLanguage(French);
    EXPECT_EQ(languageOf("ja_JP.UTF-8", SocialPlatform::Undefined), French) << "in which he has played";
}

TEST_F(LocalizerTest, ServerTextsOverrideLocalOnes) {
    // The handler reads this variable when a request comes, so assigning it later changes the next
    // answer.
    std::string answer = R"({"won": " Better\\so ", "count": 5, "new": "N"})";
    std::string path;
    TestServer server([&](TestServer::Client& client) {
        path = client.Path();
        client.Answer(200, answer);
    });
    http.server = server.Url("");
    Load();
    GameData::localizationStamp = "42";
    WaitFor(Texts().LoadServerLocalization());
    EXPECT_EQ(path, "/translations/42/client.en.json");
    // Server texts are trimmed and have their backslash turned into a line break, as in the local
    // files.
    EXPECT_EQ(Localizer::GetText("won"), "Better\nso");
    // A number in the JSON becomes text, and a key unknown to the dictionaries is added.
    EXPECT_EQ(Localizer::GetText("count") + Localizer::GetText("new"), "5N");
    EXPECT_EQ(Localizer::LangToRemotePath(Chinese), "/translations/42/client.cn.json");
    // Valid JSON, but an array and not an object of keys.
    answer = "[1]";
    WaitFor(Texts().LoadServerLocalization());
    EXPECT_THAT(log.Text(), HasSubstr("Can't decode server localization"));
}

TEST_F(LocalizerTest, LabelsFollowTheLanguage) {
    // The agent is given no key at first, so it takes the object's name, wait.
    NewTree tree(SceneObject::CreateDetached("wait"));
    tree.Root().Add<UIRect>();
    auto& label = tree.Root().Add<Label>();
    tree.Root().Add<LabelLocalizationAgent>();
    SceneObject& object = tree.Place();
    Frames();
    EXPECT_EQ(label.GetText(), "Wait");
    Load();
    EXPECT_EQ(label.GetText(), "Wait a bit");
    Texts().SetLanguage(French);
    Frames();
    EXPECT_EQ(label.GetText(), "Attendez");
    object.Get<LabelLocalizationAgent>()->SetKey("nothing");
    EXPECT_EQ(label.GetText(), "Attendez");
    EXPECT_THAT(log.Text(), HasSubstr("string for \"nothing\" is empty or doesn't exist!"));
    EXPECT_EQ(LabelLocalizationAgent::DeleteParameters("Win %%0 gold"), "Win  gold");
    // The first letter takes two bytes in UTF-8, so case has to be changed by character and not by
    // byte.
    EXPECT_EQ(LabelLocalizationAgent::MakeFirstLetterBigAndSmallAnother("éCOLE"), "École");
}

TEST_F(LocalizerTest, ObjectsFollowTheLanguage) {
    Load();
    SceneObject& flags = content.Resource<Template>("Flags")->Copy().Place();
    // English is in no set and shows the default target. French is in both sets and shows both
    // targets, Russian is in the second alone.
    const auto shownIn = [&](LocalizationLanguage language) {
        Texts().SetLanguage(language);
        Frames();
        std::string shown;
        for (const SceneObject* flag : flags.Children())
            shown += flag->IsActive() ? flag->Name() + " " : "";
        return shown;
    };
    EXPECT_EQ(shownIn(English), "Other ");
    EXPECT_EQ(shownIn(French), "Latin Europe ");
    EXPECT_EQ(shownIn(Russian), "Europe ");
}

TEST_F(LocalizerTest, PlayerNamesAreEscapedInRichLabels) {
    // The key greet exists in the French dictionary alone, so French is chosen before loading.
    Texts().SetLanguage(French);
    Load();
    SceneObject& object = SceneObject::Create("greet");
    object.Add<UIRect>();
    auto& label = object.Add<RichLabel>();
    auto& agent = object.Add<LabelLocalizationAgent>();
    Frames();
    // Markup inside a parameter has to appear as plain text: no link arises, but the name can
    // still be read.
    agent.SetParameter(R"(<link="http://bad">Ann</link>)");
    EXPECT_EQ(label.LinkCount(), 0u);
    EXPECT_THAT(label.GetText(), HasSubstr("Ann"));
}
