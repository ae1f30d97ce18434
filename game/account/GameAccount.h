#pragma once

#include "engine/interface/InputField.h"
#include "engine/interface/Selectable.h"
#include "engine/scene/Component.h"

class IMessageBox;
class IProfile;
class ISocialSettings;
class UIFrame;

namespace Http {
class IResponse;
class Manager;
}  // namespace Http

/// The game account window: login, e-mail registration and password reset, and the way back to the player whom a login left
/// behind on this device.
class GameAccount : public engine::Component {
    ENGINE_CLASS(GameAccount)
public:
    /// The Return key leads on from the address to the password.
    void AskForPassword(engine::Handle<engine::InputField> passwordInput);
    void OnLoginClick(engine::Handle<engine::InputField> passwordInput);
    void OnLogoutClick();
    void OnRegisterClick();
    void OnPassRecoveryClick();

protected:
    void OnEnable() override;

private:
    /// Also shakes the field when it is empty.
    static bool IsEmpty(const engine::InputField& field);
    void OnPlayerSwitched(bool isSuccess, Http::IResponse& response);
    void ShowError(Http::IResponse& response);
    /// Does nothing if the player left the window before the response arrived.
    void Close();

    engine::Handle<engine::InputField> emailInput;
    engine::Handle<engine::Button> logoutButton;
    IProfile* profile = nullptr;
    ISocialSettings* socialSettings = nullptr;
    UIFrame* uiFrame = nullptr;
    IMessageBox* messageBox = nullptr;
    Http::Manager* http = nullptr;
};
