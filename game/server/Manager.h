#pragma once

#include "engine/scene/Component.h"
#include "game/server/IManager.h"

namespace Http {

/// There is no connection to the game server yet: every request fails.
class Manager : public engine::Component, public IManager {
    ENGINE_CLASS(Manager)
public:
    WorldRegion Region() const override { return WorldRegion::Europe; }
    std::shared_ptr<IRequest> CreateRequest(std::string_view path) override;
    void StartAsyncRequest(std::shared_ptr<IRequest> request, Callback success, Callback fail) override;
    void ReportStats(std::string_view, std::string_view,
                     const engine::OrderedMap<std::string, std::string>&) override {}
    std::string LocalizeServerErrCode(int code) const override { return "Error " + std::to_string(code); }
    void OpenURL(std::string_view) override {}
};

}  // namespace Http
