#pragma once

#include "engine/base/ActionList.h"
#include "engine/interface/InputField.h"
#include "engine/scene/Component.h"

class GameData;
class PriceRenderer;
class IMessageBox;

namespace Http {
class Manager;
}

/// The window in which the player enters a nickname, or postpones that.
class EnterNickName : public engine::Component {
    ENGINE_CLASS(EnterNickName)
public:
    void OnSubmitClick(engine::Handle<engine::Label> lblName);
    void OnEnterNickLaterClick();

    engine::ActionList<> callback;  // called when the window is done

protected:
    void OnCreate() override;
    void OnEnable() override {
        CallLater({this, &EnterNickName::AskForName}, 0);
    }  // its input field must exist first
    void OnDisable() override;

private:
    void AskForName();
    void Finish(bool nameEntered);

    engine::Handle<engine::InputField> nameInput;  // receives the focus
    engine::Handle<PriceRenderer> nickChangePrice;
    GameData* gameData = nullptr;
    IMessageBox* messageBox = nullptr;
    Http::Manager* http = nullptr;
};
