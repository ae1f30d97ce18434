// The rows that show a message.
#pragma once

#include <functional>

#include "game/app/Dispatcher.h"
#include "game/social/chat/items/ChatItem.h"
#include "game/social/records/Message.h"

namespace engine {
class Button;
class UIImage;
}  // namespace engine

class ChatItemMessage : public ChatItem {
    ENGINE_CLASS(ChatItemMessage)
public:
    struct Decoration {
        ENGINE_RECORD(Decoration)
        engine::Color bgColor{0, 0, 0, 0};
        engine::Color nickColor{1, 0.831f, 0.639f, 1}, messageColor{1, 0.831f, 0.639f, 1};
    };

    using ChatItem::Init;
    /// Also moves the row to the top of its page.
    void Init(const VQ::Models::Message& message, const IProfile& profile);
    void HandleColors(const VQ::Models::Message& message, bool isPlayer, bool isPlayerMentioned);

protected:
    Decoration ownMessage, moderatorMessage;
    engine::Handle<engine::Label> lblMessage;
    engine::Handle<engine::UIImage> background;
};

/// A line that the client makes up and that does something when it is pressed: a help call.
class ChatItemMessageButton : public ChatItemMessage {
    ENGINE_CLASS(ChatItemMessageButton)
public:
    using ChatItemMessage::Init;
    /// `languageChanged` gives the text in the current language.
    void Init(const VQ::Models::Message& message, const IProfile& profile, std::function<void()> onClick,
              std::function<std::string()> languageChanged);
    void SetMessageLabelColor(engine::Color color);

private:
    void OnButtonPress();
    void OnLanguageChange(EventId, EventInfo*);

    engine::Handle<engine::Button> button;
    std::function<void()> OnButtonPressAction;
    std::function<std::string()> LanguageChanged;
    Dispatcher::Subscriptions subscriptions;
};

/// A friend's latest message on the friends page.
class ChatItemMessageFriendsPage : public ChatItemMessage {
    ENGINE_CLASS(ChatItemMessageFriendsPage)
};
