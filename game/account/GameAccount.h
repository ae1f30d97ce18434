#pragma once

#include "engine/interface/InputField.h"
#include "engine/scene/Component.h"

class IMessageBox;
class IProfile;
class UIFrame;

namespace Http {
class IResponse;
class Manager;
}  // namespace Http

/// The window of the game account: logging in, registering an e-mail address, a new password.
class GameAccount : public engine::Component {
    ENGINE_CLASS(GameAccount)
public:
    void OnLoginClick(engine::Handle<engine::InputField> passwordInput);
    void OnRegisterClick();
    void OnPassRecoveryClick();

protected:
    void OnEnable() override;

private:
    /// An empty field shakes.
    static bool IsEmpty(const engine::InputField& field);
    void LoggedIn(Http::IResponse& response);
    void ShowError(Http::IResponse& response);
    /// Unless the player has left before the response came.
    void Close();

    engine::Handle<engine::InputField> emailInput;
    IProfile* profile = nullptr;
    UIFrame* uiFrame = nullptr;
    IMessageBox* messageBox = nullptr;
    Http::Manager* http = nullptr;
};
