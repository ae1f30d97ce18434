#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class GameData;
class IFacebookClient;
namespace engine {
class Scene;
}

/// Reads the app link that the game was opened with, once the first hangar is ready.
class DeepLinks : public engine::Component {
    ENGINE_CLASS(DeepLinks)
public:
    /// What a link does, by its host name.
    std::map<std::string, std::function<void()>, std::less<>> actions;

protected:
    void OnCreate() override;

private:
    void OnActiveSceneChanged(engine::Scene& scene);
    void QueryAppLink(EventId = {}, EventInfo* = nullptr);
    void OnAppLink(const std::string& url);

    bool linkProcessed = false;
    Dispatcher::Subscriptions subscriptions;

    GameData* gameData = nullptr;
    IFacebookClient* client = nullptr;
};
