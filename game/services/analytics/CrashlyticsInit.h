#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class GameData;
class ICrashReporterClient;
class IProfile;
namespace Http {
class IManager;
}

/// Starts the crash reporter, if one is bound, and sets the player's id, nickname, region and version on it.
class CrashlyticsInit : public engine::Component {
    ENGINE_CLASS(CrashlyticsInit)
protected:
    void OnCreate() override;

private:
    void SetUserData(EventId, EventInfo*);

    bool isReady = false;
    ICrashReporterClient* client = nullptr;
    IProfile* profile = nullptr;
    GameData* gameData = nullptr;
    Http::IManager* http = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
