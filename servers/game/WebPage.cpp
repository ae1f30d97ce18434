/*
 * Ties browser requests to the page handlers and builds the HTML they answer with.
 * EnterBrowserSession turns the cookie into `call.player`; ServePage then trades a log-in token
 * for a cookie, checks a posted form, or runs the handler. Output goes through WebPage::Show,
 * which fills `call.page`, or through Redirect, which fills `call.redirect`. The player must be
 * known before a WebPage is made, since language, header and form tokens depend on him.
 */
#include "servers/game/WebPage.h"

#include <algorithm>

#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "servers/game/Locale.h"
#include "servers/game/Requests.h"
#include "servers/game/Secret.h"

using engine::Format;

namespace {

// The equals sign belongs to it: it keeps a cookie such as "session2=x" from matching, and LogIn
// writes the value straight behind it.
constexpr std::string_view kCookie = "session=";

// In the game's colours and shapes. Buttons ignore the first moment, since the second half of a double click may fall on a page
// that has just appeared, with another button under the pointer.
constexpr std::string_view kStyle = R"(<style>
:root { color-scheme: dark }
* { box-sizing: border-box }
body { margin: 0; min-height: 100vh; overflow-wrap: anywhere; color: #f4f7f8;
  font: 18px/1.35 "Roboto Condensed", sans-serif-condensed, "Arial Narrow", sans-serif;
  background: #1a2126 radial-gradient(ellipse at 50% 0, #5a4534, #1a2126 70%) no-repeat }
body::before { content: ""; display: block; height: 8px;
  background: repeating-linear-gradient(-45deg, #ffc43c 0 16px, #1a2126 16px 32px) }
header, main { max-width: 42em; margin: 0 auto; padding: 1em }
header { display: flex; flex-wrap: wrap; gap: .5em; padding-bottom: 0 }
h1 { margin: 0 0 .4em; font-size: 1.7em } h2 { margin: 1.2em 0 .4em; font-size: 1.2em }
h1, h2, b, button, header { font-weight: bold }
small { color: #9fb0b8; font-weight: normal }
.level, .emblem { color: #ffc43c } .emblem { font-size: 1.4em; line-height: 1 }
ul { margin: 0; padding: 0; list-style: none }
li, header a, input, button, .notice { border: 1px solid #3d4a52; background: #0b0f12d9;
  clip-path: polygon(9px 0, 100% 0, 100% calc(100% - 9px), calc(100% - 9px) 100%, 0 100%, 0 9px) }
li { display: flex; flex-wrap: wrap; align-items: center; gap: .3em .7em; min-height: 3.4em; margin: 6px 0; padding: .4em .8em }
li > div:first-of-type { flex: 1 1 9em; min-width: 0 } li small { display: block } .number { white-space: nowrap }
header a { padding: .4em .9em; color: inherit; text-decoration: none } nav { margin-left: auto }
.notice { margin: 0 0 1em; padding: .6em 1em; border-color: #d8402a; background: #6b1c12 }
form, nav, .actions { display: flex; flex-wrap: wrap; gap: .5em } form > div { flex: 1 1 100% }
.actions { margin-top: 1em } li .actions { flex-wrap: nowrap; margin: 0 0 0 auto }
input, button { font: inherit; color: inherit; padding: .45em .9em }
input:not([type=radio]) { flex: 1 1 9em; min-width: 0 }
input[type=radio] { clip-path: none; width: 1.1em; height: 1.1em; accent-color: #ffc43c }
label { display: inline-flex; align-items: center; gap: .3em; margin-right: .7em }
button { font-weight: bold; cursor: pointer }
button.main { color: #3b1d02; border-color: #8a4b08; border-bottom-width: 4px; background: linear-gradient(#ffc04a, #ee971c) }
button:hover, header a:hover { filter: brightness(1.15) }
:focus-visible { outline: 3px solid #fff; outline-offset: -3px; box-shadow: inset 0 0 0 5px #1a2126 }
input[type=radio]:focus-visible { outline-offset: 2px; box-shadow: none }
button, header a { animation: appear .6s } @keyframes appear { 0%, 100% { pointer-events: none } }
</style>)";

/// Empty when the browser has none.
std::string_view SessionCookie(const Call& call) {
    // "a=1; session=abc" splits into "a=1" and " session=abc"; the blank has to go before the
    // prefix can match, and "abc" is left. The first match wins.
    for (std::string_view cookie : engine::Split(call.http.cookies, ';')) {
        cookie = engine::Trim(cookie);
        if (cookie.starts_with(kCookie)) return cookie.substr(kCookie.size());
    }
    return {};
}

/// Only a page that was opened in this session, for this player, can contain it.
std::string FormToken(const Call& call) {
    // Computed from the cookie and the player's id, so nothing has to be stored: BeginForm writes
    // it, and ServePage computes it again to compare. `call.player` must be set.
    return HashSecret(Format("{0} {1}", SessionCookie(call), call.player->Id())).substr(0, 32);
}

/// The game logs its player in. Whoever was logged in in this browser before is not any more.
void LogIn(Call& call) {
    const std::string session = call.TakePageToken(call.form["token"]);
    // Without "Secure", since a server at home speaks plain HTTP.
    call.cookie = Format("{0}{1}; Path=/public/; HttpOnly; SameSite=Lax", kCookie, session);
    engine::WebForm query;
    // The other fields survive the log-in: "?token=T&x=1" leads to "?x=1", so the game can open a
    // page with parameters.
    for (const auto& [name, value] : call.form.Fields().Fields()) {
        if (name != "token") query.Add(name, value);
    }
    Redirect(call, call.http.path, query);
}

}  // namespace

void EnterBrowserSession(Call& call) {
    const engine::Value session =
        call.database.First("SELECT player FROM sessions WHERE name = ?", {HashSecret(SessionCookie(call))});
    if (!session.IsNone()) call.player = &call.PlayerById(session["player"].ToLong());
}

void ServePage(Call& call, const std::function<void(Call&)>& handle) {
    // Anything but a POST counts as reading and needs no form token.
    if (call.http.method != "POST") return call.form["token"].empty() ? handle(call) : LogIn(call);
    // The player is tested first because FormToken dereferences him.
    if (call.player && IsEqualSecret(call.form["formToken"], FormToken(call))) return handle(call);
    // The page asks again, with what was entered. Secrets don't belong into an address.
    engine::WebForm query;
    query.Add("notice", "outdated");
    // An old "notice" would compete with the one just added, and the page that opens next writes a
    // form token of its own.
    for (const auto& [name, value] : call.form.Fields().Fields()) {
        if (name != "notice" && name != "formToken" && name != "token" && name != "password")
            query.Add(name, value);
    }
    Redirect(call, call.http.path, query);
}

void ShowRefusal(Call& call, Refusal refusal) {
    const bool isFailure = refusal.error == Http::Error::InternalServerError;
    call.httpStatus = isFailure ? 500 : 403;
    WebPage page(call);
    // LogIn redirects to an address without the token, so one that is still there points to a link
    // that didn't work.
    const char* const reason = isFailure                     ? "tryLater"
                               : !call.form["token"].empty() ? "linkIsOver"
                                                             : "notLoggedIn";
    page.Show("account", Format("<h1>{0}</h1>", page.Text(reason)));
}

void Redirect(Call& call, std::string_view path, const engine::WebForm& query) {
    call.redirect = path;
    // "/public/profile/" with the notice "outdated" becomes "/public/profile/?notice=outdated".
    // The path must not bring a query of its own.
    if (!query.Fields().empty()) call.redirect += "?" + query.Encoded();
}

std::string EscapeHtml(std::string_view text) {
    std::string escaped;
    // "<" becomes "&#60;", as `int{c}` gives the number instead of the character. Each character
    // is looked at once, so the ampersand of a replacement isn't escaped again. Both quotes are
    // covered, so the result also fits into attribute values.
    for (const char c : text)
        escaped += std::string_view("&<>\"'").find(c) == std::string_view::npos ? std::string(1, c)
                                                                                : Format("&#{0};", int{c});
    return escaped;
}

WebPage::WebPage(Call& call)
    : call(call),
      language(call.player ? LanguageCode(*call.player) : LanguageOfBrowser(call.http.languages)) {}

std::string WebPage::Text(std::string_view key) const {
    return EscapeHtml(call.catalogue.File("webPages")[key][language].ToText());
}

std::string WebPage::BeginForm(std::string_view path) const {
    // Without a path the attribute is left out, and the browser posts to the address it shows. A
    // form needs somebody logged in, because of FormToken.
    return Format(R"(<form method="post"{0}><input type="hidden" name="formToken" value="{1}">)",
                  path.empty() ? "" : Format(R"( action="{0}")", path), FormToken(call));
}

void WebPage::Show(std::string_view title, std::string_view body) {
    // The request names only a key, so what appears is a text from the catalogue. An unknown key
    // gives an empty text, and then the paragraph is left out.
    const std::string notice = Text(call.form["notice"]);
    // The style goes in as an argument, since its braces would count as placeholders in the
    // pattern. `title` is a key, whereas `body` is inserted unchanged.
    call.page =
        Format(R"(<!doctype html><html lang="{0}"><meta charset="utf-8">)"
               R"(<meta name="viewport" content="width=device-width, initial-scale=1"><title>{1}</title>)"
               "{2}{3}<main>{4}{5}</main></html>",
               language, Text(title), kStyle, Header(),
               notice.empty() ? "" : Format(R"(<p class="notice">{0}</p>)", notice), body);
}

/// The player, and the way to the other pages.
std::string WebPage::Header() const {
    if (!call.player) return {};
    const Player& player = *call.player;
    const bool isInClan = player["ClanInfo"].Size() > 0;
    // The nickname is the player's own text and must be escaped here; Text has already escaped
    // what it returns.
    return Format(R"(<header><a href="/public/profile/">{0} <span class="level">{1}&nbsp;{2}</span></a>)"
                  R"(<nav>{3}<a href="/public/profile/searchClans">{4}</a></nav></header>)",
                  EscapeHtml(player["NickName"].ToText()), Text("level"), player.Level(),
                  isInClan ? Format(R"(<a href="/public/profile/myClan">{0}</a>)", Text("myClan")) : "",
                  Text("clans"));
}
