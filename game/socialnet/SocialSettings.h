#pragma once

#include <set>

#include "engine/scene/Component.h"
#include "game/model/records/SocialAction.h"
#include "game/ports/ISocialSettings.h"
#include "game/services/analytics/AnalyticsEnums.h"
#include "game/socialnet/SocialService.h"

class GameData;
class IProfile;
class ISceneLauncher;
namespace engine {
class Container;
class Scene;
}  // namespace engine
namespace Http {
class IManager;
}

ENGINE_ENUM(SocialNetworkIconType, socialButton = 0, linkPanel = 1)

/// Creates the network services and tracks the one that the player is logged in with. The start-up waits for its event
/// AfterWebPlatformDefined, because the first request must already carry the player's identity.
class SocialSettings : public engine::Component, public ISocialSettings {
    ENGINE_CLASS(SocialSettings)
public:
    /// The longest that the start-up waits for the networks.
    static constexpr float kStartTimeout = 15;
    inline static engine::Handle<SocialSettings> Instance;

    // --- Where the player is logged in
    static bool PlatformFacebook() { return Platform == SocialPlatform::Facebook; }
    static bool PlatformVkontakte() { return Platform == SocialPlatform::Vkontakte; }
    static bool PlatformOdnoklassniki() { return Platform == SocialPlatform::Odnoklassniki; }
    static bool PlatformMoimir() { return Platform == SocialPlatform::Mail; }
    static bool PlatformUndefined() { return Platform == SocialPlatform::Undefined; }
    bool AfterWebPlatformDefinedSended() const { return isPlatformDefined; }

    // --- Services
    ISocialService& GetSocialService() const override { return *service; }
    /// In creation order, without those that failed to initialize. Empty when no network is configured.
    std::vector<ISocialService*> AvailableSocialServices() const override { return services; }
    void ShareScreenshot(std::string text) override { StartRoutine(PostScreenshot(std::move(text))); }
    /// The first of those that is logged in, or null.
    static ISocialService* LoggedInService();
    /// The Russian networks are offered only in Russian.
    static bool IsLoginOffered(const ISocialService& service);
    /// Whether the player is logged in or can be offered a log-in.
    static bool IsAnyServiceAvailable();

    // --- Rewards
    static bool IsBonusForInviteAvailable();
    /// After an invitation: requests the fuel from the game server if it is available, and reports it as `via`.
    static void ClaimInviteBonus(AnalyticsEnums::Action via);
    /// Tells the game server, which pays the reward. A failed report is not repeated.
    void ReportSocialActivity(SocialAction action);
    void ReportSocialActivity(std::string_view actionName);

    // --- For screens
    static std::string_view PlatformToName(SocialPlatform platform);
    /// A sprite name: "linkPanel_vkontakte".
    static std::string GetSocialNetworkLogo(SocialPlatform platform, SocialNetworkIconType iconType);

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    engine::Routine CreateServices();
    engine::Routine PostScreenshot(std::string text);
    void AddService(ISocialService& added);
    void DefinePlatform();
    void OnInitializationFinished(ISocialService& initialized, SocialInitializationState state);
    void OnLogin(ISocialService& loggedIn);
    void OnLinkSaved();
    void OnLogout();
    void OnActiveSceneChanged(engine::Scene& scene);
    void OnInviteBonus(bool isSuccess, AnalyticsEnums::Action via);
    void OnActivitySaved(SocialAction action);

    SocialService noService;
    ISocialService* service = &noService;
    std::vector<ISocialService*> services;  // components of this object
    std::set<SocialAction> reportsInFlight;
    bool isClaimingInviteBonus = false;
    bool isPlatformDefined = false;

    IProfile* profile = nullptr;
    ISceneLauncher* sceneLauncher = nullptr;
    GameData* gameData = nullptr;
    Http::IManager* http = nullptr;
    engine::Container* container = nullptr;
};
