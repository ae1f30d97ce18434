// Accounts: an e-mail address and a password bring the player to another device.
#include "engine/base/Culture.h"
#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "servers/game/Requests.h"
#include "servers/game/Secret.h"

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
    const Value other = call.database.First("SELECT id FROM players WHERE email = ?", {email});
    const bool isTaken = !other.IsNone() && other["id"].ToLong() != call.player->Id();
    Require(IsEmail(email) && !isTaken);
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
    Require(call.CountAttempt(engine::Format("login by {0}", call.player->Id()), kPasswordAttempts));
    Require(call.CountAttempt("login to " + engine::Culture::Invariant().Lower(email), kPasswordAttempts));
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

constexpr const char* kPage = R"(<!doctype html>
<html lang="{0}"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<meta name="referrer" content="no-referrer"><title>{1}</title>
<style>body {{ font: 18px sans-serif; max-width: 24em; margin: 4em auto; padding: 0 1em }}
input, button {{ font: inherit; width: 100%; box-sizing: border-box; margin: .5em 0; padding: .6em }}</style>
<h1>{1}</h1><p>{2}</p>
<form method="post"><input type="hidden" name="token" value="{3}"><input type="hidden" name="player" value="{6}">
<input type="password" name="password" minlength="8" maxlength="200" required placeholder="{4}" autofocus>
<button>{5}</button></form></html>)";

void ShowPasswordPage(Call& call, const Player& player, std::string_view message) {
    const Value& texts = call.catalogue.PasswordPage(player["LanguageIndex"].ToLong());
    call.page =
        engine::Format(kPage, texts["code"].ToText(), texts["title"].ToText(), texts[message].ToText(),
                       call.form["token"],  // digits only, since it is a known one
                       texts["field"].ToText(), texts["button"].ToText(), player.Id());
}

/// {token, player, password}. The game opens this page with its session: whoever plays may choose the account's password.
void ChoosePassword(Call& call) {
    const std::int64_t id = call.PlayerIdOfToken(call.form["token"]);
    Require(call.form["player"].empty() ||
            call.form.Number("player") == id);  // somebody else has logged in since
    const Player& player = call.PlayerById(id);
    const std::string password(call.form["password"]);
    if (player["Email"].IsNone()) return ShowPasswordPage(call, player, "noEmail");
    if (password.empty()) return ShowPasswordPage(call, player, "purpose");
    if (engine::CountCharacters(password) < kMinPasswordLength)
        return ShowPasswordPage(call, player, "tooShort");

    Require(call.CountAttempt(engine::Format("password of {0}", id), kPasswordAttempts),
            Http::Error::InternalServerError);
    call.Defer([password] { return Value(HashPassword(password)); },
               [id](Call& resumed, const Value& hash) {
                   resumed.database.Run("UPDATE players SET password = ? WHERE id = ?", {hash, id});
                   ShowPasswordPage(resumed, resumed.PlayerById(id), "saved");
               });
}

const RegisterFeature accounts({.name = "accounts",
                                .requests = {{"/player/registration/register", Access::Player, Register},
                                             {"/player/login", Access::Player, LogIn},
                                             {"/player/logout", Access::Player, LogOut},
                                             {"/public/resetPassword/", Access::Anybody, ChoosePassword}},
                                .onChangesSent = SendWayBack});

}  // namespace
