/*
 * Declares a row that keeps its platoon, so that the map's name can be looked up again later.
 */
#pragma once

#include "game/app/Dispatcher.h"
#include "game/social/chat/items/ChatItem.h"
#include "game/social/platoons/Platoon.h"

class LabelLocalizationAgent;

/// The row that says on which map somebody has created a platoon.
class ChatItemPlatoonCreated : public ChatItem {
    ENGINE_CLASS(ChatItemPlatoonCreated)
public:
    using ChatItem::Init;
    void Init(PlatoonPtr platoon);

private:
    // The defaults let Init call it directly, while the same method also fits as an event handler.
    void UpdateLabel(EventId = {}, EventInfo* = nullptr);

    engine::Handle<LabelLocalizationAgent> platoonCreatedLabel;
    PlatoonPtr createdPlatoon;
    Dispatcher::Subscriptions subscriptions;
};

class ChatItemPlatoonCreatedFriendsPage : public ChatItemPlatoonCreated {
    ENGINE_CLASS(ChatItemPlatoonCreatedFriendsPage)
};
