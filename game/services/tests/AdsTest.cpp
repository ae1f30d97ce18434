/*
 * Checks how ThirdPartyAdsManager chooses between two networks and that a request for a video ends
 * properly, whatever the network does. The fixture gives each StageAdsService its own scripted
 * client in a container scope of its own, then configures both as the server would. Tests ask for
 * a video through the manager, play the network's part by calling the client's listener, and count
 * the callbacks.
 */
#include "game/model/tests/shared/ModelTest.h"
#include "game/services/ServiceSettings.h"
#include "game/services/ads/StageAdsService.h"
#include "game/services/ads/ThirdPartyAdsManager.h"

using namespace engine;

namespace {

struct ScriptedAdClient : IAdClient {
    bool IsSupported() const override { return true; }
    void AddListener(IAdListener& added) override { listener = &added; }
    void RemoveListener(IAdListener&) override { listener = nullptr; }
    void Initialize(std::string_view) override {}
    bool IsReady(std::string_view) const override { return isReady; }
    void Show(std::string_view placementId) override { shown = placementId; }
    // Reports on the placement last shown, so Show must have come first.
    void Finish(AdResult result) { listener->OnStageAdsDidFinish(shown, result); }

    IAdListener* listener = nullptr;
    bool isReady = true;
    std::string shown;
};

/// Two networks: the default one, and another that the server prefers.
class AdsTest : public ModelTest {
protected:
    AdsTest() {
        LoadAll();
        SetTutorialDone(true);
        ads = &container.Add<ThirdPartyAdsManager>(object);
        AddService(stageScope, stage, "StageAds");
        AddService(otherScope, other, "Other");
        world.Step(0.1);
        ads->SetupService("StageAds", ParseJson(R"({"afterBattle": true, "priority": 20})"));
        // The lower number goes first: Other with 5 is asked before StageAds with 20.
        ads->SetupService("Other", ParseJson(R"({"afterBattle": true, "onQuit": false, "priority": 5})"));
    }
    // Runs before the members go, so the services are destroyed while the clients and scopes they
    // use still exist.
    ~AdsTest() override { object.DestroyNow(); }

    void AddService(Container& scope, ScriptedAdClient& client, const char* key) {
        scope.Bind<IAdClient>().Instance(client);
        scope.Bind<ServiceSettings>().Instance(settings);
        auto& service = scope.Add<StageAdsService>(object);
        service.parsingKey = key;
        service.supportedPlatforms = {CurrentPlatform()};
        ads->services.emplace_back(service);
    }
    void SetTutorialDone(bool isDone) {
        profile->AccomplishedTutorials().Clear();
        profile->AccomplishedTutorials().Set("battleTutorial", isDone);
    }
    void ShowInterstitial(AdsShowingMode place = AdsShowingMode::AfterBattle) {
        ads->ShowInterstitialVideo(place, [this] { ++closed; });
    }

    SceneObject& object = SceneObject::Create("Ads");
    ServiceSettings& settings = object.Add<ServiceSettings>();
    ScriptedAdClient stage, other;
    Container stageScope{&container}, otherScope{&container};
    ThirdPartyAdsManager* ads = nullptr;
    int closed = 0;
};

}  // namespace

TEST_F(AdsTest, InterstitialsFallThroughByPriorityAndCloseOnce) {
    ShowInterstitial(AdsShowingMode::OnQuit);
    EXPECT_EQ(closed, 1) << "enabled nowhere";

    ShowInterstitial();
    // Only the preferred network has been asked so far; its skipped video then passes the turn to
    // StageAds.
    EXPECT_EQ(other.shown + "/" + stage.shown, "video/");
    other.Finish(AdResult::Skipped);
    EXPECT_TRUE(ads->IsShowing());
    stage.Finish(AdResult::Finished);
    // A repeated report must not close again: one close for OnQuit and one here make 2, not 3.
    stage.Finish(AdResult::Finished);
    EXPECT_EQ(closed, 2);
    EXPECT_FALSE(ads->IsShowing());

    SetTutorialDone(false);
    ShowInterstitial();
    EXPECT_EQ(closed, 3) << "none in the tutorial";
}

TEST_F(AdsTest, NoFailureOfANetworkHoldsUpTheGame) {
    // Leaves Other as the only candidate, so its failure has to end the request.
    stage.isReady = false;
    ShowInterstitial();
    other.listener->OnStageAdsDidError("no fill");
    EXPECT_EQ(closed, 1);

    ShowInterstitial();
    Pass(StageAdsService::kStartTimeout + 1);
    EXPECT_EQ(closed, 2) << "it never answered";

    ShowInterstitial();
    // The start report ends the wait for an answer; from here the playback timeout counts.
    other.listener->OnStageAdsDidStart("video");
    Pass(30);
    EXPECT_EQ(closed, 2) << "it is playing";
    Pass(StageAdsService::kPlaybackTimeout);
    EXPECT_EQ(closed, 3);
}

TEST_F(AdsTest, ARewardedVideoHasOneOutcome) {
    std::string outcomes;
    const auto show = [&] { ads->ShowRewardedVideo([&] { outcomes += "+"; }, [&] { outcomes += "-"; }); };
    EXPECT_FALSE(ads->HasRewardedVideos()) << "no service is chosen before the profile arrives";
    Dispatcher::Send(EventId::ProfileInfoLoadedFromServer);

    show();
    EXPECT_EQ(other.shown, "rewardedVideo") << "the profile names this network";
    other.Finish(AdResult::Finished);
    other.Finish(AdResult::Skipped);
    show();
    other.Finish(AdResult::Skipped);
    // With the chosen network not ready, the third request calls neither callback: three requests,
    // two outcomes.
    other.isReady = false;
    show();
    EXPECT_EQ(outcomes, "+-");
}
