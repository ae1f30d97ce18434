#pragma once

#include "engine/interface/InputField.h"
#include "engine/scene/Component.h"

class IMessageBox;
class IProfile;
class ISceneLauncher;
class ISocialSettings;
class UIFrame;

namespace Http {
class IResponse;
class Manager;
}  // namespace Http

/// The game account window: login, e-mail registration and password reset.
class GameAccount : public engine::Component {
    ENGINE_CLASS(GameAccount)
public:
    /// Asks first when the present player could not be reached any more.
    void OnLoginClick(engine::Handle<engine::InputField> passwordInput);
    void OnRegisterClick();
    void OnPassRecoveryClick();

protected:
    void OnEnable() override;

private:
    /// Also shakes the field when it is empty.
    static bool IsEmpty(const engine::InputField& field);
    void LogIn(const std::string& password);
    void ShowError(Http::IResponse& response);
    /// Does nothing if the player left the window before the response arrived.
    void Close();

    engine::Handle<engine::InputField> emailInput;
    IProfile* profile = nullptr;
    ISocialSettings* socialSettings = nullptr;
    UIFrame* uiFrame = nullptr;
    IMessageBox* messageBox = nullptr;
    ISceneLauncher* sceneLauncher = nullptr;
    Http::Manager* http = nullptr;
};
