#pragma once

#include <deque>
#include <memory>

#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/rooms/Regions.h"
#include "engine/scene/Component.h"
#include "game/server/Manager.h"

namespace Vequor::Loading {

class PingIndicator;
class ServerChooser;

/// One game server in the list. The button is disabled until its ping is known.
class ChooseServerButton : public engine::Component {
    ENGINE_CLASS(ChooseServerButton)
public:
    void Initialize(const Http::Server& server, ServerChooser& chooser);
    /// Asks the server for the region of its rooms and looks that up in this list.
    engine::Routine ServerStatusRequest(engine::RegionList& regions);
    /// Takes the region's latest ping.
    void SetPing();
    int Ping() const { return ping; }  // the average of the last ten, in milliseconds
    /// Null until the server has responded.
    const std::shared_ptr<engine::Region>& Region() const { return region; }
    void SetIsRecommended(bool isRecommended);

    void OnClick();

private:
    void ShowWaiting(bool isWaiting);

    Http::Server server{};
    engine::Handle<ServerChooser> serverChooser;
    std::shared_ptr<engine::Region> region;
    int ping = 999999;
    std::deque<int> pingValues;

    engine::Handle<engine::SceneObject> waitingIndicatorWrapper, recommendedWrapper;
    engine::Handle<PingIndicator> pingIndicator;
    engine::Handle<engine::Label> lblServerName, lblPingVal;
    engine::Handle<engine::Button> button;
};

}  // namespace Vequor::Loading
