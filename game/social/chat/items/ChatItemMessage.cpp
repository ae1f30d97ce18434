/*
 * Shows one message in a row and colours it by who wrote it and whether it names the player. Init
 * sets the author's data, moves the row to the top and derives the two flags from which
 * HandleColors picks a decoration. The button variant adds a press action and a callback that
 * supplies the text again after a language change.
 */
#include "game/social/chat/items/ChatItemMessage.h"

#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "engine/scene/SceneObject.h"
#include "game/model/IProfile.h"
#include "game/social/chat/ChatManager.h"

using VQ::Models::Message;

ENGINE_MEMBERS(ChatItemMessage::Decoration) {
    members.Field("bgColor", &Decoration::bgColor);
    members.Field("nickColor", &Decoration::nickColor);
    members.Field("messageColor", &Decoration::messageColor);
}

ENGINE_MEMBERS(ChatItemMessage, ChatItem) {
    members.Field("ownMessage", &ChatItemMessage::ownMessage);
    members.Field("moderatorMessage", &ChatItemMessage::moderatorMessage);
    members.Required("lblMessage", &ChatItemMessage::lblMessage);
    members.Required("background", &ChatItemMessage::background);
}

void ChatItemMessage::Init(const Message& message, const IProfile& profile) {
    Init(message.Sender, &profile);
    GetObject().SetAsFirstChild();
    // The flag covers more than the player's own messages: a sender with unseen messages gets the
    // same highlight.
    const bool isPlayer =
        ChatManager::friendMessageManager.ContainsFriendId(message) || message.Sender->Id == profile.ID();
    // An empty name is ruled out first, because searching for an empty string succeeds at position
    // 0 and every message would count as a mention.
    const bool isMentioned =
        !profile.PlayerName().empty() && message.Content.find(profile.PlayerName()) != std::string::npos;
    HandleColors(message, isPlayer, isMentioned);
}

void ChatItemMessage::HandleColors(const Message& message, bool isPlayer, bool isPlayerMentioned) {
    const bool isHighlighted = isPlayer || isPlayerMentioned;
    // For the name the moderator's colour wins over the highlight, while the background below
    // prefers the player's. A mention alone colours the name and the text but leaves the
    // background as it is.
    if (!message.Sender->NickName.empty() && (message.IsModerator || isHighlighted))
        nameLabel->SetColor((message.IsModerator ? moderatorMessage : ownMessage).nickColor);
    if (!message.Content.empty()) {
        lblMessage->SetText(message.Content);
        if (isHighlighted) lblMessage->SetColor(ownMessage.messageColor);
    }
    if (isPlayer || message.IsModerator)
        background->SetColor((isPlayer ? ownMessage : moderatorMessage).bgColor);
}

ENGINE_MEMBERS(ChatItemMessageButton, ChatItemMessage) {
    members.Required("button", &ChatItemMessageButton::button);
}

// It subscribes here, not when it is created: rows of a hidden page are created only once that page is shown.
void ChatItemMessageButton::Init(const Message& message, const IProfile& profile,
                                 std::function<void()> onClick,
                                 std::function<std::string()> languageChanged) {
    Init(message, profile);
    OnButtonPressAction = std::move(onClick);
    LanguageChanged = std::move(languageChanged);
    button->onClick.Add(this, &ChatItemMessageButton::OnButtonPress);
    subscriptions.Add(EventId::OnLanguageChange, {this, &ChatItemMessageButton::OnLanguageChange});
}

void ChatItemMessageButton::SetMessageLabelColor(engine::Color color) {
    lblMessage->SetColor(color);
}

void ChatItemMessageButton::OnButtonPress() {
    if (OnButtonPressAction) OnButtonPressAction();
}

void ChatItemMessageButton::OnLanguageChange(EventId, EventInfo*) {
    // Without a callback a language change empties the label.
    lblMessage->SetText(LanguageChanged ? LanguageChanged() : "");
}

ENGINE_MEMBERS(ChatItemMessageFriendsPage, ChatItemMessage) {}
