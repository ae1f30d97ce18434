#pragma once

#include <functional>

#include "game/server/IManager.h"
#include "game/ui/windows/IMessageBox.h"

namespace Http {

/// Whether the screen shows by now why a request was refused: the response has brought what the client didn't know, such as
/// a purchase on another device or the new day.
inline bool IsExplained(const IResponse& response) {
    const bool bringsNews = response.Data().Has("profile") || response.Data().Has("profileChanges");
    return bringsNews && response.ServerError() == Error::InternalInvalidParameters;
}

/// Tells the player why his request has failed.
inline void ShowError(const IResponse& response, const IManager& http, IMessageBox& messageBox,
                      std::function<void(IMessageBox::Answer)> answered = {}) {
    messageBox.Show(IMessageBox::Type::Info, http.LocalizeServerErrCode(response.ServerError()),
                    std::move(answered));
}

/// The same for what changes by itself, such as a prize of the day: nothing is said when the screen shows the reason.
inline void ShowErrorUnlessExplained(const IResponse& response, const IManager& http,
                                     IMessageBox& messageBox) {
    if (!IsExplained(response)) ShowError(response, http, messageBox);
}

}  // namespace Http
