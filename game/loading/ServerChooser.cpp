/*
 * Picks the game server during start-up and announces it. The choice needs the web platform event
 * and the texts, which may come in either order, and TryStart begins when both are there.
 * StartInit takes a single or remembered server directly, and otherwise shows a list that is
 * pinged until the player clicks. Both ways end in ServerChoosed, which stores the region, passes
 * it to the HTTP manager and sends the event.
 */
#include "game/loading/ServerChooser.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/rooms/RoomClient.h"
#include "engine/services/Container.h"
#include "engine/system/Preferences.h"
#include "game/loading/ChooseServerButton.h"
#include "game/model/GameData.h"
#include "game/ports/IRealtimeConnectionService.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/ISplashScreen.h"

using namespace engine;
using Vequor::Loading::ServerChooser;

ENGINE_MEMBERS(Vequor::Loading::ServerChooser, engine::Component) {
    members.Field("wrapper", &ServerChooser::wrapper);
    members.Field("serverListContainer", &ServerChooser::serverListContainer);
    members.Field("serverChooseBtnTemplate", &ServerChooser::serverChooseBtnTemplate);
    members.Service(&ServerChooser::splashScreen);
    members.Service(&ServerChooser::realtimeConnectionService);
    members.Service(&ServerChooser::http);
    members.Service(&ServerChooser::container);
}

namespace Vequor::Loading {
namespace {

constexpr float REGIONS_PINGING_INTERVAL = 3;
constexpr const char* PLAYER_PREFS_KEY = "CurrentServer";
constexpr const char* kOldDeviceKey = "GUID";  // from when there was one region

// Gives the old entry a key with its region, Europe, and stores Europe as the chosen server, so
// StartInit takes it without a list if it is on offer. Deleting the old key makes this happen
// once.
void MoveOldDevice(Preferences& stored) {
    if (!stored.Has(kOldDeviceKey)) return;
    stored.SetText(Format("GUID_{0}", WorldRegion::Europe), stored.GetText(kOldDeviceKey));
    stored.Delete(kOldDeviceKey);
    stored.SetInt(PLAYER_PREFS_KEY, static_cast<int>(WorldRegion::Europe));
    stored.TryFlush();
}

}  // namespace

void ServerChooser::OnCreate() {
    if (wrapper) wrapper->SetActive(false);
    // Once the server data has arrived, a later visit to the loading scene neither subscribes nor
    // waits for texts, so no second choice begins.
    if (!GameData::ServerDataReceived())
        subscriptions.Add(EventId::AfterWebPlatformDefined, {this, &ServerChooser::OnWebPlatformDefined},
                          Dispatcher::HIGH_PRIORITY);
}
void ServerChooser::OnStart() {
    if (!GameData::ServerDataReceived()) StartRoutine(WaitForLocalizer());
}

void ServerChooser::OnWebPlatformDefined(EventId, EventInfo*) {
    isWebPlatformDefined = true;
    TryStart();
}
Routine ServerChooser::WaitForLocalizer() {
    co_await Until(&Localizer::HasTexts);
    isGameDataInitialized = true;
    TryStart();
}
// Whichever condition is met second starts the choice. The third flag makes a repeated event
// harmless.
void ServerChooser::TryStart() {
    if (isWebPlatformDefined && isGameDataInitialized && !isStartInitExecuted)
        StartInit(Http::Manager::GetAvailableServers());
}

void ServerChooser::StartInit(const std::vector<Http::Server>& servers) {
    isStartInitExecuted = true;
    if (servers.empty()) return LogError("No any server available for connecting!");
    Preferences& stored = Preferences::Current();
    // Must come before the stored region is read below, because it may write it.
    MoveOldDevice(stored);
    if (servers.size() == 1) return ServerChoosed(servers.front());
    if (stored.Has(PLAYER_PREFS_KEY)) {
        // The stored region may no longer be among the servers. The loop then finds nothing and
        // the list is shown.
        const auto region = static_cast<WorldRegion>(stored.GetInt(PLAYER_PREFS_KEY));
        for (const Http::Server& server : servers) {
            if (server.region == region) return ServerChoosed(server);
        }
    }
    ShowList(servers);
}

void ServerChooser::ServerChoosed(const Http::Server& server) {
    // Ends the pinging, which has no end of its own and uses the region list of the client that is
    // disconnected next.
    StopAllRoutines();
    // A server chosen without the list may come before there is a client, hence the test.
    if (RoomClient::Exists()) RoomClient::Current().Disconnect();
    LogInfo("Server choosed: {0} - {1}", server.region, server.Url());
    Preferences::Current().SetInt(PLAYER_PREFS_KEY, static_cast<int>(server.region));
    Preferences::Current().TryFlush();
    splashScreen->SetActive(true);
    splashScreen->ShowWaitingIndicator(true);
    // Set before the event is sent, so that its receivers already work with the chosen region.
    http->SetRegion(server.region);
    Dispatcher::Send(EventId::ProfileServerChoosed, EventInfo_SimpleEvent());
    if (wrapper) wrapper->SetActive(false);
}
void ServerChooser::ClearChoose() {
    Preferences::Current().Delete(PLAYER_PREFS_KEY);
    Preferences::Current().TryFlush();
}

void ServerChooser::ShowList(const std::vector<Http::Server>& servers) {
    splashScreen->SetActive(false);
    splashScreen->ShowWaitingIndicator(false);
    wrapper->SetActive(true);
    for (const Http::Server& server : servers) {
        SceneObject& made = container->Create(*serverChooseBtnTemplate, serverListContainer.Get());
        auto& button = *made.Get<ChooseServerButton>();
        button.Initialize(server, *this);
        serverButtonsList.push_back(button);
    }
    realtimeConnectionService->ConnectToBestCloudServer();
    StartRoutine(PingRealtimeRegions());
}

// The servers are asked one after another, and each request is given up after about ten seconds.
// Pinging starts when the last one has been dealt with.
Routine ServerChooser::PingRealtimeRegions() {
    RegionList& regions = RoomClient::Current().Regions();
    co_await Until([&regions] { return !regions.enabled.empty(); });
    for (const auto& button : serverButtonsList)
        co_await button->ServerStatusRequest(regions);
    // Keeps only the regions that some button has found, so the others aren't pinged. Before the
    // requests are finished the buttons have no region yet, and this would remove theirs too.
    std::erase_if(regions.enabled, [this](const std::shared_ptr<Region>& region) {
        return std::none_of(serverButtonsList.begin(), serverButtonsList.end(),
                            [&](const auto& button) { return button->Region() == region; });
    });
    // Runs until ServerChoosed stops it. The entries are updated after a whole round, so they are
    // compared by pings of the same round.
    for (;;) {
        regions.PingAll();
        co_await Until([&regions] { return !regions.IsPinging(); });
        UpdateEntries();
        co_await RealSeconds(REGIONS_PINGING_INTERVAL);
    }
}

// Recommends the entry with the lowest average. Marks are cleared on the way and one is set at the
// end, so the recommendation can move between rounds. Entries without a region are skipped, as
// SetPing would dereference null. With averages of 80, 45 and 45 the second entry wins, because an
// equal ping doesn't replace the earlier one.
void ServerChooser::UpdateEntries() {
    ChooseServerButton* nearest = nullptr;
    for (const auto& button : serverButtonsList) {
        if (!button->Region()) continue;
        button->SetPing();
        button->SetIsRecommended(false);
        if (!nearest || button->Ping() < nearest->Ping()) nearest = button.Get();
    }
    if (nearest) nearest->SetIsRecommended(true);
}

}  // namespace Vequor::Loading
