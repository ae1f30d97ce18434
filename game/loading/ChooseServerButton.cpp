/*
 * Runs one entry of the server list: it shows the name, asks the server for its realtime region,
 * then shows a smoothed ping. Initialize comes first, then ServerStatusRequest, which sets the
 * region that SetPing reads. SetPing dereferences that region, so callers check Region() before
 * it. An entry that found no region stays disabled behind its waiting indicator.
 */
#include "game/loading/ChooseServerButton.h"

#include <numeric>

#include "engine/base/Log.h"
#include "engine/scene/World.h"
#include "game/loading/PingIndicator.h"
#include "game/loading/ServerChooser.h"
#include "game/model/GameData.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/JsonPrefs.h"

using namespace engine;
using Vequor::Loading::ChooseServerButton;

ENGINE_MEMBERS(Vequor::Loading::ChooseServerButton, engine::Component) {
    members.Required("waitingIndicatorWrapper", &ChooseServerButton::waitingIndicatorWrapper);
    members.Required("recommendedWrapper", &ChooseServerButton::recommendedWrapper);
    members.Required("pingIndicator", &ChooseServerButton::pingIndicator);
    members.Required("lblServerName", &ChooseServerButton::lblServerName);
    members.Field("lblPingVal", &ChooseServerButton::lblPingVal);
    members.Required("button", &ChooseServerButton::button);
    members.Operation("OnClick", &ChooseServerButton::OnClick);
}

namespace Vequor::Loading {
namespace {

constexpr std::size_t PING_VALUES_CAPACITY_LIMIT = 10;
constexpr float kAnswerSeconds = 10;

}  // namespace

void ChooseServerButton::Initialize(const Http::Server& shown, ServerChooser& chooser) {
    server = shown;
    serverChooser = chooser;
    const std::string name(NameOf(server.region));
    GetObject().SetName(name);
    SetIsRecommended(false);
    // The region's name is the end of the text key and also the fallback when there is no such
    // text.
    const std::string key = "lblServerName_" + name;
    lblServerName->SetText(Localizer::HasText(key) ? Localizer::GetText(key) : name);
    ShowWaiting(true);
}

void ChooseServerButton::ShowWaiting(bool isWaiting) {
    waitingIndicatorWrapper->SetActive(isWaiting);
    button->SetInteractable(!isWaiting);
    pingIndicator->GetObject().SetActive(!isWaiting);
}
void ChooseServerButton::SetIsRecommended(bool isRecommended) {
    recommendedWrapper->SetActive(isRecommended);
}

// Each failure is logged and returns normally with the region still null, so a caller that awaits
// several entries in turn goes on to the next.
Routine ChooseServerButton::ServerStatusRequest(RegionList& regions) {
    WebRequest request = WebRequest::Get(server.Url() + "/options/realtime");
    request.Send();
    // Unscaled time keeps the limit at ten seconds whatever the game's time scale is. A request
    // still running then counts as unavailable.
    for (float waited = 0; !request.IsDone() && waited < kAnswerSeconds;) {
        co_await NextFrame();
        waited += World::Current().UnscaledDeltaTime();
    }
    if (!request.IsDone() || request.HasFailed()) {
        LogWarning("Server {0} with Url {1} is unavailable! Error: {2}", server.region, server.Url(),
                   request.IsDone() ? request.Error() : "it takes too long");
        co_return;
    }
    const std::string code = JsonPrefs(request.Body()).ValueString("region", "none");
    if (code.empty() || code == "none") {
        LogError("Server {0} with Url {1}: Wrong realtime region! JSON: {2}", server.region, server.Url(),
                 request.Body());
        co_return;
    }
    // The server may answer before the region list is filled, and a lookup in an empty list would
    // reject a valid code.
    co_await Until([&regions] { return !regions.enabled.empty(); });
    region = regions.Find(code);
    if (!region)
        LogError("Server {0} with Url {1}: Realtime region {2} disabled in settings!", server.region,
                 server.Url(), code);
}

void ChooseServerButton::SetPing() {
    // The oldest value leaves before the new one enters, so the divisor below is between 1 and 10.
    // Pings of 100, 110 and 121 add up to 331 and give 110, because integer division drops the
    // fraction.
    if (pingValues.size() == PING_VALUES_CAPACITY_LIMIT) pingValues.pop_front();
    pingValues.push_back(region->ping);
    ping = std::accumulate(pingValues.begin(), pingValues.end(), 0) / static_cast<int>(pingValues.size());
    ShowWaiting(false);
    pingIndicator->SetPing(ping);
    if (lblPingVal) lblPingVal->SetText(GameData::GetCultureSpecificFormatOfNumber(ping));
}

void ChooseServerButton::OnClick() {
    serverChooser->ServerChoosed(server);
}

}  // namespace Vequor::Loading
