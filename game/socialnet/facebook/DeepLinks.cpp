/*
 * Finds the moment when the opening link can be acted on, asks the client for it and runs the
 * action registered for its host. Scene changes repeat the attempt until an answer has set
 * linkProcessed.
 */
#include "game/socialnet/facebook/DeepLinks.h"

#include "engine/scene/World.h"
#include "engine/system/WebRequest.h"
#include "game/hangar/HangarController.h"
#include "game/model/GameData.h"
#include "game/socialnet/facebook/FacebookClient.h"

ENGINE_MEMBERS(DeepLinks, engine::Component) {
    members.Service(&DeepLinks::gameData);
    members.OptionalService(&DeepLinks::client);
}

void DeepLinks::OnCreate() {
    engine::World::Current().ActiveSceneChanged.Add(this, &DeepLinks::OnActiveSceneChanged);
}

void DeepLinks::OnActiveSceneChanged(engine::Scene&) {
    if (linkProcessed || !client || !client->IsInitialized() || !gameData->IsHangarScene()) return;
    const auto& hangar = HangarController::Instance;
    if (!hangar || hangar->IsInitialized()) return QueryAppLink();
    subscriptions.Add(EventId::AfterHangarInit, {this, &DeepLinks::QueryAppLink}, Dispatcher::LOW_PRIORITY);
}

void DeepLinks::QueryAppLink(EventId, EventInfo*) {
    // Otherwise a later hangar start would ask again.
    subscriptions.Clear();
    client->GetAppLink(engine::Delegate<void(const std::string&)>(this, &DeepLinks::OnAppLink));
}

void DeepLinks::OnAppLink(const std::string& url) {
    // Several queries may be under way; the first answer, even an empty one, settles the matter
    // and the rest are ignored.
    if (std::exchange(linkProcessed, true) || url.empty()) return;
    if (const auto action = actions.find(engine::HostOf(url)); action != actions.end()) action->second();
}
