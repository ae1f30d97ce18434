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

/// The window in which the player gives himself a name, or leaves that for later.
class EnterNickName : public engine::Component {
    ENGINE_CLASS(EnterNickName)
public:
    void OnSubmitClick(engine::Handle<engine::Label> lblName);
    void OnEnterNickLaterClick();

    engine::ActionList<> callback;  // the window is done

protected:
    void OnCreate() override;
    void OnEnable() override { CallLater({this, &EnterNickName::AskForName}, 0); }  // once its field is there
    void OnDisable() override;

private:
    void AskForName();
    void Finish(bool nameEntered);

    engine::Handle<engine::InputField> nameInput;  // gets the keyboard
    engine::Handle<PriceRenderer> nickChangePrice;
    GameData* gameData = nullptr;
    IMessageBox* messageBox = nullptr;
    Http::Manager* http = nullptr;
};
