#pragma once

#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class ChatManager;
class Indicator;
class MyNewPlatoonsHandler;

/// The main menu's way into the chat. Its badge counts requests, or shows "!" for news.
class ChatButton : public engine::Component {
    ENGINE_CLASS(ChatButton)
protected:
    void OnCreate() override;

private:
    void OnIndicatorTextUpdated(const std::string& text);
    void AfterHangarInit(EventId, EventInfo*);

    engine::Handle<Indicator> indicator;
    ChatManager* chatManager = nullptr;
    MyNewPlatoonsHandler* myNewPlatoonsHandler = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
