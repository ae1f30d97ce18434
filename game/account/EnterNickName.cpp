/*
 * Sends the nickname that the player typed to the server, or tells it that he will choose one
 * later. Both clicks start a request, and its response decides what follows: success announces the
 * change and runs the callback, while a refused name shows a message and then puts the focus back
 * into the field. The focus is always requested through AskForName.
 */
#include "game/account/EnterNickName.h"

#include "engine/base/Log.h"
#include "game/app/Dispatcher.h"
#include "game/model/GameData.h"
#include "game/server/Manager.h"
#include "game/services/analytics/AppMetricaWrapper.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/widgets/PriceRenderer.h"
#include "game/ui/windows/IMessageBox.h"

using namespace engine;

ENGINE_MEMBERS(EnterNickName, engine::Component) {
    members.Field("nameInput", &EnterNickName::nameInput);
    members.Field("nickChangePrice", &EnterNickName::nickChangePrice);
    members.Event("callback", &EnterNickName::callback);
    members.Service(&EnterNickName::gameData);
    members.Service(&EnterNickName::messageBox);
    members.Service(&EnterNickName::http);
    members.Operation("OnSubmitClick", &EnterNickName::OnSubmitClick);
    members.Operation("OnEnterNickLaterClick", &EnterNickName::OnEnterNickLaterClick);
}

void EnterNickName::OnCreate() {
    auto* price = nickChangePrice.Get();
    // Both are optional: the window may have no price widget, and the game data may hold no price
    // yet.
    if (price && gameData->ChangeNickPrice) price->SetPrice(*gameData->ChangeNickPrice);
}

/// Clear the field for the next time the window opens.
void EnterNickName::OnDisable() {
    if (nameInput) nameInput->SetText("");
}

void EnterNickName::AskForName() {
    if (nameInput) nameInput->Activate();
}

// Announces the end to the rest of the game and to the analytics, where "yes" means a name was
// entered and "no" that it was postponed.
void EnterNickName::Finish(bool nameEntered) {
    Dispatcher::Send(EventId::NickNameManuallyChanged, EventInfo_SimpleEvent());
    AppMetricaWrapper::ReportEvent(AppMetricaWrapper::Events::OtherEvent)
        .Next(AppMetricaWrapper::ParameterLevel1::EnterName)
        .Next(nameEntered ? "yes" : "no")
        .Send();
}

void EnterNickName::OnSubmitClick(engine::Handle<engine::Label> lblName) {
    const std::string name = lblName->GetText();
    if (name.empty())
        return CallLater({this, &EnterNickName::AskForName}, 0);  // the Return key has ended the writing
    http->ReportStats("enterNicknamePage", "submitNewNickname", {{"nickname", name}});
    // The response may come after the window is gone, so the callbacks hold a Handle and test it
    // before they touch a member.
    const Handle<EnterNickName> self = this;
    http->ChangeNickName(
        name,
        [self](Http::IResponse&) {
            if (!self) return;
            self->Finish(true);
            // Comes last because the listeners may close the window.
            self->callback();
        },
        [self](Http::IResponse& response) {
            // Logged before the test of self, so the error is recorded even if the window no
            // longer exists.
            LogError("Enter nickname error: {0}", response.ServerError());
            if (!self) return;
            const Http::Error reason = response.ServerError();
            // An invalid name has its own text; other codes get the general one for server errors.
            // The focus returns once the message is answered.
            self->messageBox->Show(IMessageBox::Type::Info,
                                   reason == Http::Error::InternalInvalidNickname
                                       ? Localizer::GetText("lblBadNickName")
                                       : self->http->LocalizeServerErrCode(reason),
                                   [self](IMessageBox::Answer) {
                                       if (self) self->AskForName();
                                   });
        });
}

void EnterNickName::OnEnterNickLaterClick() {
    const Handle<EnterNickName> self = this;
    http->RejectNickName([self](bool isSuccess, Http::IResponse&) {
        if (!self) return;
        // The window is done in either case, so the callback runs after a failure too, but then
        // without the event and with a report to the server.
        if (isSuccess)
            self->Finish(false);
        else
            self->http->ReportException("EnterNickName.EnterNickLater",
                                        Error("EnterNickName.EnterNickLater"));
        self->callback();
    });
}
