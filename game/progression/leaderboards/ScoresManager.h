#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class IProfile;
namespace Http {
class IManager;
class IResponse;
}  // namespace Http

/// Posts the player's score when the hangar starts. The response holds all leaderboards, which go to their window.
class ScoresManager : public engine::Component {
    ENGINE_CLASS(ScoresManager)
public:
    void SaveScoresToServer();

protected:
    void OnCreate() override;

private:
    void AfterHangarInit(EventId, EventInfo*) { SaveScoresToServer(); }
    void OnSettingsSubmitted(EventId, EventInfo*);
    void OnResponse(Http::IResponse& response);

    engine::RoutineHandle building;  // runs here, since the window is usually hidden
    IProfile* profile = nullptr;
    Http::IManager* http = nullptr;
    Dispatcher::Subscriptions subscriptions;
    int language = 0;  // of the leaderboards
};
