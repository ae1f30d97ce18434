#pragma once

#include <vector>

#include "engine/content/Template.h"
#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"
#include "game/server/Manager.h"

class IRealtimeConnectionService;
class ISplashScreen;

namespace Vequor::Loading {

class ChooseServerButton;

/// Chooses the game server once per run, in the loading scene: the only one, the previous one, or the
/// player's choice from a list with pings. Then ProfileServerChoosed is sent.
class ServerChooser : public engine::Component {
    ENGINE_CLASS(ServerChooser)
public:
    /// Chooses among these servers, or shows the list.
    void StartInit(const std::vector<Http::Server>& servers);
    void ServerChoosed(const Http::Server& server);
    /// Makes the next start show the list again.
    static void ClearChoose();

protected:
    void OnCreate() override;
    void OnStart() override;

private:
    void OnWebPlatformDefined(EventId, EventInfo*);
    engine::Routine WaitForLocalizer();
    void TryStart();
    void ShowList(const std::vector<Http::Server>& servers);
    engine::Routine PingRealtimeRegions();
    void UpdateEntries();

    engine::Handle<engine::SceneObject> wrapper, serverListContainer;
    std::shared_ptr<engine::Template> serverChooseBtnTemplate;
    std::vector<engine::Handle<ChooseServerButton>> serverButtonsList;
    bool isWebPlatformDefined = false, isGameDataInitialized = false, isStartInitExecuted = false;

    ISplashScreen* splashScreen = nullptr;
    IRealtimeConnectionService* realtimeConnectionService = nullptr;
    Http::Manager* http = nullptr;
    engine::Container* container = nullptr;
    Dispatcher::Subscriptions subscriptions;
};

}  // namespace Vequor::Loading
