/*
 * Keeps the badge on the chat button current. It starts from the cached number of requests and
 * then follows the chat manager's event. The button is made interactable when the hangar is
 * initialised, and the indicators are loaded at that point too.
 */
#include "game/social/chat/ChatButton.h"

#include "engine/interface/Selectable.h"
#include "engine/scene/SceneObject.h"
#include "game/social/chat/ChatManager.h"
#include "game/social/platoons/MyNewPlatoonsHandler.h"
#include "game/ui/widgets/state/Indicator.h"

ENGINE_MEMBERS(ChatButton, engine::Component) {
    members.Required("indicator", &ChatButton::indicator);
    members.Service(&ChatButton::chatManager);
    members.Service(&ChatButton::myNewPlatoonsHandler);
}

void ChatButton::OnCreate() {
    chatManager->ChatButtonIndicatorUpdated.Add(this, &ChatButton::OnIndicatorTextUpdated);
    const int requests = chatManager->CachedRequestsNumber();
    // Requests win over news: two requests and a new platoon show "2", and the platoon alone shows
    // "!".
    OnIndicatorTextUpdated(requests >= 1                          ? std::to_string(requests)
                           : myNewPlatoonsHandler->IsNewPlatoon() ? "!"
                                                                  : "");
    subscriptions.Add(EventId::AfterHangarInit, {this, &ChatButton::AfterHangarInit});
}

void ChatButton::OnIndicatorTextUpdated(const std::string& text) {
    // A count of "0" is shown like no text at all.
    indicator->SetValue(text == "0" ? "" : text);
}

void ChatButton::AfterHangarInit(EventId, EventInfo*) {
    GetObject().Get<engine::Button>()->SetInteractable(true);
    chatManager->LoadIndicators();
}
