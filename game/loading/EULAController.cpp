#include "game/loading/EULAController.h"

#include "engine/scene/SceneObject.h"
#include "game/server/IManager.h"

ENGINE_MEMBERS(EULAController, engine::Component) {
    members.Field("dialogBox", &EULAController::dialogBox);
    members.Service(&EULAController::http);
    members.Operation("OnBtnAcceptClick", &EULAController::OnBtnAcceptClick);
}

void EULAController::OnBtnAcceptClick() {
    // After a failure the dialog stays, and its button can be pressed again.
    http->StartAsyncRequest(http->CreateRequest("/player/eula/accept"),
                            [dialog = dialogBox](Http::IResponse&) {
                                if (dialog) dialog->SetActive(false);
                            });
}
