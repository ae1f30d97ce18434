// What the web pages have in common: who is logged in, how their forms work, and how they look.
//
// - The game asks for a token that works once (Call::NewPageToken), since others on the machine can see how it starts the browser.
//   The server trades it for a cookie and redirects the browser to the address without it, which the player may share.
// - A GET changes nothing. A form posts, and its response is a redirect too, so Back and Reload repeat nothing.
// - A form carries a token of its player's session. Without it, it is another site's, or stands on a page that was opened for
//   another player, and changes nothing.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/system/WebRequest.h"
#include "servers/game/Refusal.h"

class Call;

/// Sets `call.player` when somebody is logged in in this browser.
void EnterBrowserSession(Call& call);
/// Runs a page's handler, unless the request is a log-in by the game or an invalid form.
void ServePage(Call& call, const std::function<void(Call&)>& handle);
void ShowRefusal(Call& call, Refusal refusal);
/// Sends the browser to a page of this server. "notice" in the query is the key of a text that stands on top there.
void Redirect(Call& call, std::string_view path, const engine::WebForm& query = {});

std::string EscapeHtml(std::string_view text);

class WebPage {
public:
    explicit WebPage(Call& call);

    /// In the reader's language, escaped; empty when there is no such text.
    std::string Text(std::string_view key) const;
    /// The beginning of a form that posts to that path, or to the page's own address. "</form>" ends it.
    std::string BeginForm(std::string_view path = "") const;
    /// Completes the response. `body` is HTML: escape what players wrote.
    void Show(std::string_view title, std::string_view body);

protected:
    Call& call;

private:
    std::string Header() const;

    const std::string_view language;
};
