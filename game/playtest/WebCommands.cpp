// What a player does in his browser, on the game server's pages.
#include "engine/system/WebRequest.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/server/Manager.h"

namespace playtest {
namespace {

/// web PATH [FIELD VALUE]...: submits a form in the player's session.
void SubmitForm(Client& client, const Words& words) {
    const Http::Manager& http = *Http::Manager::Instance;
    engine::WebForm form;
    form.Add("token", http.SessionToken());
    for (std::size_t i = 1; i + 1 < words.size(); i += 2)
        form.Add(words[i], Evaluate(client, words[i + 1]));
    auto request = engine::WebRequest::Post(http.CurrentServer() + words[0], form);
    request.Send();
    while (!request.IsDone())
        engine::WaitForWeb(1);
    if (request.HasFailed()) throw engine::Error(request.Error());
}

const Command web("web", 1, SubmitForm);

}  // namespace
}  // namespace playtest
