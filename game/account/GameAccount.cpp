#include "game/account/GameAccount.h"

#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "game/model/IProfile.h"
#include "game/ports/ISceneLauncher.h"
#include "game/ports/ISocialSettings.h"
#include "game/server/Manager.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/tweens/TweenShake.h"
#include "game/ui/windows/IMessageBox.h"
#include "game/ui/windows/UIFrame.h"

using namespace engine;

ENGINE_MEMBERS(GameAccount, engine::Component) {
    members.Required("emailInput", &GameAccount::emailInput);
    members.Service(&GameAccount::profile);
    members.Service(&GameAccount::uiFrame);
    members.Service(&GameAccount::messageBox);
    members.Service(&GameAccount::http);
    members.Service(&GameAccount::sceneLauncher);
    members.OptionalService(&GameAccount::socialSettings);
    members.Operation("OnLoginClick", &GameAccount::OnLoginClick);
    members.Operation("OnRegisterClick", &GameAccount::OnRegisterClick);
    members.Operation("OnPassRecoveryClick", &GameAccount::OnPassRecoveryClick);
}

void GameAccount::OnEnable() {
    if (!profile->PlayerEmail().empty()) emailInput->SetText(profile->PlayerEmail());
}

bool GameAccount::IsEmpty(const InputField& field) {
    if (!field.GetText().empty()) return false;
    if (auto* shake = field.GetObject().Get<TweenShake>()) shake->Play();
    return true;
}

void GameAccount::ShowError(Http::IResponse& response) {
    messageBox->Show(IMessageBox::Type::Info,
                     http->LocalizeServerErrCode(static_cast<int>(response.ServerError())));
}

void GameAccount::Close() {
    if (IsRunning()) uiFrame->CloseCurrentWindow();
}

void GameAccount::OnLoginClick(Handle<InputField> passwordInput) {
    if (IsEmpty(*emailInput) || IsEmpty(*passwordInput)) return;
    if (!profile->PlayerEmail().empty() || profile->Experience() == 0) return LogIn(passwordInput->GetText());
    const Handle<GameAccount> self = this;
    messageBox->Show(IMessageBox::Type::Question, Localizer::GetText("msgLogInLosesPlayer"),
                     [self, password = passwordInput->GetText()](IMessageBox::Answer answer) {
                         if (self && answer == IMessageBox::Answer::Yes) self->LogIn(password);
                     });
}

void GameAccount::LogIn(const std::string& password) {
    if (socialSettings) socialSettings->GetSocialService().Logout();
    const Handle<GameAccount> self = this;
    http->Login(emailInput->GetText(), password, [self](bool isSuccess, Http::IResponse& response) {
        if (!self) return;
        if (!isSuccess) {
            if (response.Data().Has("profile"))
                self->http->ReportStats("Login", "loadFailed", {{"response", response.Text()}});
            return self->ShowError(response);
        }
        AppMetricaWrapper::ReportUserProfile();
        self->Close();
        // The hangar begins anew: its conversations, friends and offers were the other player's.
        self->sceneLauncher->GotoLoadingScene();
    });
}

void GameAccount::OnRegisterClick() {
    if (IsEmpty(*emailInput)) return;
    const Handle<GameAccount> self = this;
    http->Register(emailInput->GetText(), [self](bool isSuccess, Http::IResponse& response) {
        if (!self) return;
        if (!isSuccess) return self->ShowError(response);
        self->messageBox->Show(IMessageBox::Type::Info, Localizer::GetText("successfulRegistrationMessage"),
                               [self](IMessageBox::Answer) {
                                   if (self) self->Close();
                               });
    });
}

void GameAccount::OnPassRecoveryClick() {
    http->OpenURL(Http::Manager::ROUTE_RESETPASSWORD);
}
