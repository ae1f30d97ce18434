// Accounts: an e-mail address and a password bring the player to another device.
#include "engine/base/Culture.h"
#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "servers/game/Requests.h"
#include "servers/game/Secret.h"
#include "servers/game/WebPage.h"

using engine::Format;
using engine::Value;

namespace {

constexpr std::size_t kMinPasswordLength = 8;  // characters
constexpr RateLimit kPasswordAttempts{5, 60};

bool IsEmail(std::string_view text) {
    const std::size_t at = text.find('@');
    return at != text.npos && at > 0 && at + 1 < text.size() && text.size() <= 200 &&
           text.find_first_of(" \t\r\n<>\"") == text.npos;
}

/// {email}. The password is chosen on the page below.
void Register(Call& call) {
    const std::string_view email = engine::Trim(call.form["email"]);
    Require(IsEmail(email));
    const Value other = call.database.First("SELECT id FROM players WHERE email = ?", {email});
    Require(other.IsNone() || other["id"].ToLong() == call.player->Id(), Http::Error::PlayerEmailIsTaken);
    call.database.Run("UPDATE players SET email = ? WHERE id = ?", {email, call.player->Id()});
    call.player->Set("Email", email);
}

/// Device and session belong to that player from now on.
void SwitchPlayer(Call& call, std::int64_t id) {
    const Value session = call.database.First("SELECT device FROM sessions WHERE name = ?", {call.session});
    call.database.Run("UPDATE devices SET player = ? WHERE name = ?", {id, session["device"]});
    call.database.Run("UPDATE sessions SET player = ?, since = ? WHERE name = ?",
                      {id, call.revision, call.session});
    call.player = &call.PlayerById(id);
    call.knownRevision = 0;
}

/// {email, password}
void LogIn(Call& call) {
    const std::string_view email = engine::Trim(call.form["email"]);
    Require(IsEmail(email));
    Require(call.CountAttempt(Format("login by {0}", call.player->Id()), kPasswordAttempts) &&
                call.CountAttempt("login to " + engine::Culture::Invariant().Lower(email), kPasswordAttempts),
            Http::Error::InternalTooManyAttempts);
    const Value account = call.database.First("SELECT id, password FROM players WHERE email = ?", {email});
    // An unknown address is hashed too, so that it takes as long as a wrong password.
    call.Defer([password = std::string(call.form["password"]),
                account] { return Value(VerifyPassword(password, account["password"].ToText())); },
               [account](Call& resumed, const Value& isRight) {
                   Require(isRight.ToBool());
                   SwitchPlayer(resumed, account["id"].ToLong());
               });
}

/// The player who began on this device, while somebody else is logged in there and he himself has no password to log in with.
/// None when there is no such player.
Value WaitingPlayer(const Call& call) {
    return call.database.First(
        "SELECT players.id FROM sessions JOIN devices ON devices.name = device "
        "JOIN players ON players.id = firstPlayer "
        "WHERE sessions.name = ? AND players.id <> ? AND password IS NULL",
        {call.session, call.player->Id()})["id"];
}

/// {}: back to the player whom a log-in left behind on this device.
void LogOut(Call& call) {
    const Value waiting = WaitingPlayer(call);
    Require(!waiting.IsNone());
    SwitchPlayer(call, waiting.ToLong());
}

/// It is different on each of the player's devices, so it is sent along with him, not stored with him.
void SendWayBack(Call& call, Value& changes) {
    if (call.knownRevision == 0) changes.Set("CanLogOut", !WaitingPlayer(call).IsNone());
}

/// Asks for the account's password, or says why there is none to choose.
void ShowPasswordPage(Call& call) {
    WebPage page(call);
    std::string html = Format("<h1>{0}</h1>", page.Text("password"));
    const bool isSaved = !call.form["saved"].empty();
    if (isSaved || (*call.player)["Email"].IsNone())
        return page.Show("password", html + page.Text(isSaved ? "passwordSaved" : "noEmail"));
    html += Format("<p>{0}</p>{1}", page.Text("passwordPurpose"), page.BeginForm(call.http.path));
    page.Show(
        "password",
        html + Format(R"(<input type="password" name="password" minlength="{0}" maxlength="200" required )"
                      R"(autocomplete="new-password" placeholder="{1}" autofocus>)"
                      R"(<button class="main">{2}</button></form>)",
                      kMinPasswordLength, page.Text("newPassword"), page.Text("save")));
}

/// {password}. The game opens this page with its session: whoever plays may choose the account's password.
void ChoosePassword(Call& call) {
    Require(call.player, Http::Error::PlayerUnknownToken);
    if (call.http.method != "POST") return ShowPasswordPage(call);

    const auto answer = [](Call& answered, std::string_view field, std::string_view value) {
        engine::WebForm query;
        query.Add(field, value);
        Redirect(answered, answered.http.path, query);
    };
    const std::int64_t id = call.player->Id();
    const std::string password(call.form["password"]);
    if (engine::CountCharacters(password) < kMinPasswordLength)
        return answer(call, "notice", "passwordTooShort");
    if ((*call.player)["Email"].IsNone()) return Redirect(call, call.http.path);
    if (!call.CountAttempt(Format("password of {0}", id), kPasswordAttempts))
        return answer(call, "notice", "tryLater");
    call.Defer([password] { return Value(HashPassword(password)); },
               [id, answer](Call& resumed, const Value& hash) {
                   resumed.database.Run("UPDATE players SET password = ? WHERE id = ?", {hash, id});
                   answer(resumed, "saved", "1");
               });
}

const RegisterFeature accounts({.name = "accounts",
                                .requests = {{"/player/registration/register", Access::Player, Register},
                                             {"/player/login", Access::Player, LogIn},
                                             {"/player/logout", Access::Player, LogOut},
                                             {"/public/resetPassword/", Access::Browser, ChoosePassword}},
                                .onChangesSent = SendWayBack});

}  // namespace
