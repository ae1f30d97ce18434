// What a player does in his browser, on the game server's pages.
#include "engine/system/WebRequest.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/server/Manager.h"
#include "servers/game/tests/Browser.h"

namespace playtest {
namespace {

/// web PATH FIELD VALUE...: opens that page as the game does, and submits a form there.
void SubmitForm(Client& client, const Words& words) {
    Http::Manager& http = *Http::Manager::Instance;
    std::string token;
    http.StartAsyncRequest(http.CreateRequest("/player/pageToken"), [&token](Http::IResponse& response) {
        token = response.Data()["token"].ToText();
    });
    if (!client.RunUntil([&] { return !token.empty(); })) throw engine::Error("the server opens no page");
    Browser browser;
    browser.Open(http.CurrentServer() + words[0] + "?token=" + token);
    Browser::Fields fields;
    for (std::size_t i = 1; i + 1 < words.size(); i += 2)
        fields.emplace_back(words[i], Evaluate(client, words[i + 1]));
    browser.Submit(fields);
    const std::size_t notice = browser.page.find(R"(<p class="notice">)");
    if (browser.status != 200 || notice != browser.page.npos)
        throw engine::Error("the page refuses: " +
                            browser.page.substr(std::min(notice, browser.page.size())));
}

const Command web("web", 3, SubmitForm);

}  // namespace
}  // namespace playtest
