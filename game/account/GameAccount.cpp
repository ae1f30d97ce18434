/*
 * Signs the player in or out, registers an e-mail address and opens the page for password
 * recovery. Login and registration check their fields first and send nothing while one is empty.
 * Login and logout share OnPlayerSwitched, since either may leave this device with another player:
 * on success it drops what belonged to the previous one and closes the window. On failure the
 * error is shown and the window stays open.
 */
#include "game/account/GameAccount.h"

#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/system/Preferences.h"
#include "game/model/IProfile.h"
#include "game/ports/ISocialSettings.h"
#include "game/server/Manager.h"
#include "game/server/ShowError.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/social/chat/FriendMessageManager.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/tweens/TweenShake.h"
#include "game/ui/windows/UIFrame.h"

using namespace engine;

ENGINE_MEMBERS(GameAccount, engine::Component) {
    members.Required("emailInput", &GameAccount::emailInput);
    members.Required("logoutButton", &GameAccount::logoutButton);
    members.Service(&GameAccount::profile);
    members.Service(&GameAccount::uiFrame);
    members.Service(&GameAccount::messageBox);
    members.Service(&GameAccount::http);
    // May be absent, so socialSettings is tested for null before each use.
    members.OptionalService(&GameAccount::socialSettings);
    members.Operation("AskForPassword", &GameAccount::AskForPassword);
    members.Operation("OnLoginClick", &GameAccount::OnLoginClick);
    members.Operation("OnLogoutClick", &GameAccount::OnLogoutClick);
    members.Operation("OnRegisterClick", &GameAccount::OnRegisterClick);
    members.Operation("OnPassRecoveryClick", &GameAccount::OnPassRecoveryClick);
}

void GameAccount::OnEnable() {
    // Without a known address the field keeps its text, so what the player has typed isn't erased.
    if (!profile->PlayerEmail().empty()) emailInput->SetText(profile->PlayerEmail());
    logoutButton->GetObject().SetActive(profile->CanLogOut());
}

bool GameAccount::IsEmpty(const InputField& field) {
    if (!field.GetText().empty()) return false;
    // The shake is optional: a field without TweenShake still counts as empty and stops the click.
    if (auto* shake = field.GetObject().Get<TweenShake>()) shake->Play();
    return true;
}

void GameAccount::ShowError(Http::IResponse& response) {
    Http::ShowError(response, *http, *messageBox);
}

void GameAccount::Close() {
    // CloseCurrentWindow takes no name, so without this test a late response could close another
    // window that the player has opened since.
    if (IsRunning()) uiFrame->CloseCurrentWindow();
}

/// Not in this frame, whose keys belong to the first field.
void GameAccount::AskForPassword(Handle<InputField> passwordInput) {
    CallLater({passwordInput.Get(), &InputField::Activate}, 0);
}

void GameAccount::OnLoginClick(Handle<InputField> passwordInput) {
    // The second test is skipped if the first is true, so with both fields empty only the address
    // shakes.
    if (IsEmpty(*emailInput) || IsEmpty(*passwordInput)) return;
    // Leaves the social network before the request, so that login stays in force even if the
    // server then refuses the password.
    if (socialSettings) socialSettings->GetSocialService().Logout();
    http->Login(emailInput->GetText(), passwordInput->GetText(),
                Delegate<void(bool, Http::IResponse&)>(this, &GameAccount::OnPlayerSwitched));
}

void GameAccount::OnLogoutClick() {
    if (socialSettings) socialSettings->GetSocialService().Logout();
    http->Logout(Delegate<void(bool, Http::IResponse&)>(this, &GameAccount::OnPlayerSwitched));
}

void GameAccount::OnPlayerSwitched(bool isSuccess, Http::IResponse& response) {
    if (!isSuccess) {
        // A failure whose response still has a profile means that the server accepted the login
        // but the profile couldn't be loaded, as with {"status": 1, "profile": {}}. Only such a
        // case is reported back.
        if (response.Data().Has("profile"))
            http->ReportStats("Login", "loadFailed", {{"response", response.Text()}});
        return ShowError(response);
    }
    AppMetricaWrapper::ReportUserProfile();
    // This device doesn't know what the other player has read.
    engine::Preferences::Current().Delete(FriendMessageManager::LAST_MESSAGE_IDS_PREFS_KEY);
    Close();
}

void GameAccount::OnRegisterClick() {
    if (IsEmpty(*emailInput)) return;
    // The window may be gone when the response arrives, so the callback holds a Handle and tests
    // it.
    const Handle<GameAccount> self = this;
    http->Register(emailInput->GetText(), [self](bool isSuccess, Http::IResponse& response) {
        if (!self) return;
        if (!isSuccess) return self->ShowError(response);
        // It asks for a password, so the window with that button stays open.
        self->messageBox->Show(IMessageBox::Type::Info, Localizer::GetText("successfulRegistrationMessage"));
    });
}

void GameAccount::OnPassRecoveryClick() {
    http->OpenURL(Http::Manager::ROUTE_RESETPASSWORD);
}
