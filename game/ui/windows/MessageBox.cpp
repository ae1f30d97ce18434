/*
 * Keeps a queue of messages whose front one is on display. Show appends, and displays at once only
 * if nothing was waiting; a button press takes the front off, hides the box, runs the callback and
 * then shows the next. While a callback runs, isAnswering holds back both new displays and further
 * presses. The static calls work on one shared instance, and a box created while that exists
 * destroys itself.
 */
#include "game/ui/windows/MessageBox.h"

#include "engine/base/Log.h"
#include "engine/interface/Label.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/Tween.h"
#include "game/app/Dispatcher.h"
#include "game/app/Events.h"

ENGINE_MEMBERS(MessageBox, engine::Component) {
    members.Field("panel", &MessageBox::panel);
    members.Field("textMessage", &MessageBox::textMessage);
    members.Field("question", &MessageBox::question);
    members.Field("okButton", &MessageBox::okButton);
    members.Operation("OnButtonPressed", &MessageBox::OnButtonPressed);
}

void MessageBox::OnCreate() {
    if (Instance) {
        GetObject().Destroy();
        return;
    }
    Instance = this;
    GetObject().SetActive(!queue.empty());  // services may have queued messages before the box was created
}

bool MessageBox::IsShown() {
    return Instance && Instance->GetObject().IsActive();
}

const std::string& MessageBox::Text() const {
    static const std::string none;
    return queue.empty() ? none : queue.front().text;
}

void MessageBox::Show(Type type, std::string_view text, std::function<void(Answer)> answered) {
    engine::LogInfo("Message ({0}): {1}", type, text);
    queue.push_back({type, std::string(text), std::move(answered)});
    // A size of 1 means that the queue was empty before. During a callback the message only waits
    // here, and OnButtonPressed shows it afterwards.
    if (queue.size() == 1 && !isAnswering) ShowFirst();
}

// Needs a non-empty queue. A Hard message matches neither button test, so both groups are switched
// off.
void MessageBox::ShowFirst() {
    const Data& data = queue.front();
    if (textMessage) textMessage->SetText(data.text);
    if (okButton) okButton->SetActive(data.type == Type::Info || data.type == Type::Critical);
    if (question) question->SetActive(data.type == Type::Question);
    SetActive(true);
    engine::Pointer::SetFocus(nullptr);  // take the focus from any input field below
    if (!panel) return;
    panel->SetLocalScale({0.92f, 0.92f, 1});
    engine::Tween::Kill(*panel);
    engine::Tween::Scale(*panel, engine::Vector3::One(), 0.18f).Ease(engine::Easing::OutBack).Unscaled();
}

void MessageBox::SetActive(bool isShown) {
    GetObject().SetActive(isShown);
    // Sent after the switch, so a listener that asks IsShown gets the new state. Between two
    // queued messages listeners receive false, then true.
    Dispatcher::Send(EventId::MessageBoxChangeVisibility, SwitchEvent{isShown});
}

void MessageBox::OnButtonPressed(bool answerYes) {
    if (queue.empty() || isAnswering) return;
    // Taken out of the queue before the callback runs, because the callback may itself change the
    // queue.
    const Data data = std::move(queue.front());
    queue.pop_front();
    // Messages that the callback shows go behind those already queued.
    isAnswering = true;
    SetActive(false);
    InvokeCallback(data, answerYes);
    isAnswering = false;
    if (!queue.empty()) ShowFirst();
}

void MessageBox::Hide(Type type) {
    if (!Instance) return;
    auto& queue = Instance->queue;
    const auto found = std::ranges::find(queue, type, &Data::type);
    if (found == queue.end()) return;
    const bool answerYes = type != Type::Question;
    // A displayed message is closed like a button press, so that the next one follows. During a
    // callback the box is hidden, so even the front message is removed by the path below.
    if (found == queue.begin() && IsShown()) return Instance->OnButtonPressed(answerYes);
    // It is queued behind another message; if shown later, one without buttons could never be closed.
    const Data data = std::move(*found);
    queue.erase(found);
    Instance->InvokeCallback(data, answerYes);
}

// The callback is foreign code. An exception that got past Guard would leave isAnswering set in
// OnButtonPressed, and no later message would be shown or answered.
void MessageBox::InvokeCallback(const Data& data, bool answerYes) const {
    Guard("the answer to a message", [&] {
        if (data.answered) data.answered(answerYes ? Answer::Yes : Answer::No);
    });
}
