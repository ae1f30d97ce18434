/*
 * Keeps messages in a queue and passes each answer to the oldest one.
 */
#include "game/ui/MessageBox.h"

#include "engine/base/Log.h"

ENGINE_MEMBERS(MessageBox, engine::Component) {}

void MessageBox::Show(Type type, std::string_view text, std::function<void(Answer)> answered) {
    engine::LogInfo("{0}: {1}", type, text);
    messages.push_back({type, std::string(text), std::move(answered)});
}

void MessageBox::OnAnswer(Answer answer) {
    if (messages.empty()) return;
    const Message message = std::move(messages.front());
    // Removed before the callback runs, so the callback may itself call Show or OnAnswer.
    messages.pop_front();
    if (message.answered) message.answered(answer);
}
