#pragma once

#include <deque>
#include <string>

#include "engine/scene/Component.h"
#include "game/ui/windows/IMessageBox.h"

namespace engine {
class Label;
}

/// Lives as long as the application, above the interface of every scene.
class MessageBox : public engine::Component, public IMessageBox {
    ENGINE_CLASS(MessageBox)
public:
    inline static engine::Handle<MessageBox> Instance;
    static bool IsShown();
    /// Closes the first message of that type, even a queued one: a question as if No was pressed, others as if Yes was.
    static void Hide(Type type);
    /// The only way to close one: it has no button.
    static void HideHardMessage() { Hide(Type::Hard); }

    void Show(Type type, std::string_view text, std::function<void(Answer)> answered = {}) override;
    const std::string& Text() const;

    /// The buttons: OK and Yes, or No.
    void OnButtonPressed(bool answerYes);

protected:
    void OnCreate() override;

private:
    struct Data {
        Type type;
        std::string text;
        std::function<void(Answer)> answered;
    };
    void ShowFirst();
    void InvokeCallback(const Data& data, bool answerYes) const;
    void SetActive(bool isShown);

    engine::Handle<engine::SceneObject> panel;
    engine::Handle<engine::Label> textMessage;
    engine::Handle<engine::SceneObject> question;  // with the buttons Yes and No
    engine::Handle<engine::SceneObject> okButton;
    std::deque<Data> queue;  // the first one is shown
    bool isAnswering = false;
};
