#include "game/account/GameAccount.h"

#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/system/Secrets.h"
#include "game/model/IProfile.h"
#include "game/ports/IAppMetricaWrapper.h"
#include "game/ports/ISocialSettings.h"
#include "game/server/Manager.h"
#include "game/ui/localization/ILocalizer.h"
#include "game/ui/tweens/IPlayable.h"
#include "game/ui/windows/IMessageBox.h"
#include "game/ui/windows/IUIFrame.h"

using namespace engine;

ENGINE_MEMBERS(GameAccount, engine::Component) {
    members.Required("emailInput", &GameAccount::emailInput);
    members.Service(&GameAccount::profile);
    members.Service(&GameAccount::uIFrame);
    members.Service(&GameAccount::messageBox);
    members.Service(&GameAccount::analytics);
    members.Service(&GameAccount::http);
    members.Operation("OnLoginClick", &GameAccount::OnLoginClick);
    members.Operation("OnRegisterClick", &GameAccount::OnRegisterClick);
    members.Operation("OnPassRecoveryClick", &GameAccount::OnPassRecoveryClick);
}

void GameAccount::OnEnable() {
    if (!profile->PlayerEmail().empty()) emailInput->SetText(profile->PlayerEmail());
}

bool GameAccount::IsEmpty(const InputField& field) {
    if (!field.GetText().empty()) return false;
    if (auto* shake = field.GetObject().Get<IPlayable>()) shake->Play();
    return true;
}

void GameAccount::ShowError(Http::IResponse& answer) {
    messageBox->Show(IMessageBox::Type::Info,
                     http->LocalizeServerErrCode(static_cast<int>(answer.ServerError())));
}

void GameAccount::Close() {
    if (IsRunning()) uIFrame->CloseCurrentWindow();
}

void GameAccount::OnLoginClick(Handle<InputField> passwordInput) {
    if (IsEmpty(*emailInput) || IsEmpty(*passwordInput)) return;
    if (ISocialSettings::Instance) ISocialSettings::Instance->GetSocialService().Logout();
    const Handle<GameAccount> self = this;
    http->Login(emailInput->GetText(), passwordInput->GetText(),
                [self](bool isSuccess, Http::IResponse& answer) {
                    if (!self) return;
                    if (isSuccess)
                        self->LoggedIn(answer);
                    else
                        self->ShowError(answer);
                });
}

void GameAccount::LoggedIn(Http::IResponse& answer) {
    if (profile->LoadProfile(answer.Data()["profile"])) {
        analytics->ReportUserProfile();
        return Close();
    }
    LogError("Can't load profile! result: {0}", MaskSecrets(answer.Text()));
    http->ReportStats("Login", "loadFailed", {{"response", answer.Text()}});
}

void GameAccount::OnRegisterClick() {
    if (IsEmpty(*emailInput)) return;
    const Handle<GameAccount> self = this;
    http->Register(emailInput->GetText(), [self](bool isSuccess, Http::IResponse& answer) {
        if (!self) return;
        if (!isSuccess) return self->ShowError(answer);
        self->messageBox->Show(IMessageBox::Type::Info,
                               ILocalizer::Instance->GetText("successfulRegistrationMessage"),
                               [self](IMessageBox::Answer) {
                                   if (self) self->Close();
                               });
    });
}

void GameAccount::OnPassRecoveryClick() {
    http->OpenURL(Http::Manager::ROUTE_RESETPASSWORD);
}
