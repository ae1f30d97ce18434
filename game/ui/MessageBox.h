#pragma once

#include <deque>
#include <string>

#include "engine/scene/Component.h"
#include "game/ui/IMessageBox.h"

/// Its messages wait for their answers one after another. There is no window for them yet.
class MessageBox : public engine::Component, public IMessageBox {
    ENGINE_CLASS(MessageBox)
public:
    void Show(Type type, std::string_view text, std::function<void(Answer)> answered) override;

    bool IsShowing() const { return !messages.empty(); }
    const std::string& Text() const { return messages.front().text; }
    /// The button that was pressed; the next message follows.
    void OnAnswer(Answer answer);

private:
    struct Message {
        Type type;
        std::string text;
        std::function<void(Answer)> answered;
    };
    std::deque<Message> messages;
};
