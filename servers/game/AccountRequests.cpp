// Accounts: an e-mail address and a password bring the player to another device.
#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "servers/game/Requests.h"
#include "servers/game/Secret.h"

using engine::Value;

namespace {

// The page's minlength repeats this number for the browser, so change both together.
constexpr std::size_t kShortestPassword = 8;  // characters

// Only a rough check of the form: "a@b" passes, while "@b", "a@" and anything with a blank, a
// quote or an angle bracket don't. Whether the address exists is not asked.
bool IsEmail(std::string_view text) {
    const std::size_t at = text.find('@');
    return at != text.npos && at > 0 && at + 1 < text.size() && text.size() <= 200 &&
           text.find_first_of(" \t\r\n<>\"") == text.npos;
}

/// {email}. The password is chosen on the page below.
void Register(Call& call) {
    const std::string_view email = engine::Trim(call.form["email"]);
    const Value other = call.database.First("SELECT id FROM players WHERE email = ?", {email});
    // A player may register his own address again: only a row with another id counts as taken.
    const bool isTaken = !other.IsNone() && other["id"].ToLong() != call.player->Id();
    if (!IsEmail(email) || isTaken) throw Refusal{Http::Error::InternalInvalidParameters};
    // The address is kept twice: LogIn and the check above search the column, while the line below
    // sets it in the player's own data.
    call.database.Run("UPDATE players SET email = ? WHERE id = ?", {email, call.player->Id()});
    call.player->Set("Email", email);
}

/// {email, password}. Device and session belong to that player from now on.
void LogIn(Call& call) {
    const Value known = call.database.First("SELECT id, password FROM players WHERE email = ?",
                                            {engine::Trim(call.form["email"])});
    // Unknown addresses take as long as wrong passwords.
    static const std::string nobody = HashPassword("");
    // The substitute hash serves both an address nobody has and a player who has not chosen a
    // password yet.
    const std::string_view hash = known["password"].ToText(nobody);
    // The order matters: the slow comparison runs first in every case, and only then is a missing
    // password refused, even if the comparison with the substitute succeeded.
    if (!IsPassword(call.form["password"], hash) || known["password"].IsNone())
        throw Refusal{Http::Error::InternalInvalidParameters};

    const Value session = call.database.First("SELECT device FROM sessions WHERE name = ?", {call.session});
    call.database.Run("UPDATE devices SET player = ? WHERE name = ?", {known["id"], session["device"]});
    call.database.Run("UPDATE sessions SET player = ? WHERE name = ?", {known["id"], call.session});
    // call.player is still the one who sent the request, so the profile is built from the player
    // just found.
    const Player player(call.database, call.catalogue, known["id"].ToLong(), call.now);
    call.answer.Set("profile", player.Profile());
}

// A pattern for engine::Format: the numbers are the positions of the arguments in ChoosePassword,
// and the braces of the styles are doubled to come out as single ones.
constexpr const char* kPage = R"(<!doctype html>
<html lang="{0}"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<meta name="referrer" content="no-referrer"><title>{1}</title>
<style>body {{ font: 18px sans-serif; max-width: 24em; margin: 4em auto; padding: 0 1em }}
input, button {{ font: inherit; width: 100%; box-sizing: border-box; margin: .5em 0; padding: .6em }}</style>
<h1>{1}</h1><p>{2}</p>
<form method="post"><input type="hidden" name="token" value="{3}">
<input type="password" name="password" minlength="8" maxlength="200" required placeholder="{4}" autofocus>
<button>{5}</button></form></html>)";

/// The game opens this page with its session: whoever plays may choose the password of his account.
void ChoosePassword(Call& call) {
    const std::string_view token = call.form["token"], password = call.form["password"];
    // Sessions are stored under the hash of their token, so the token is hashed before the search.
    const Value session = call.database.First(
        "SELECT players.id, email, json_extract(data, '$.LanguageIndex') AS language "
        "FROM sessions JOIN players ON players.id = player WHERE name = ?",
        {HashSecret(token)});
    if (session.IsNone()) throw Refusal{Http::Error::PlayerUnknownToken};

    // The key of the text to show. It stays like this when no password was sent, as when the page
    // is first opened.
    const char* message = "purpose";
    // Without an address a password would be of no use, since LogIn finds the player by it.
    // Otherwise seven characters give "tooShort" and eight are saved.
    if (session["email"].IsNone()) {
        message = "noEmail";
    } else if (!password.empty() && engine::CountCharacters(password) < kShortestPassword) {
        message = "tooShort";
    } else if (!password.empty()) {
        call.database.Run("UPDATE players SET password = ? WHERE id = ?",
                          {HashPassword(password), session["id"]});
        message = "saved";
    }
    const Value& texts = call.catalogue.PasswordPage(session["language"].ToLong());
    // Whatever the outcome, the same form comes back with the token in its hidden field, so the
    // player can try again at once.
    call.page =
        engine::Format(kPage, texts["code"].ToText(), texts["title"].ToText(), texts[message].ToText(),
                       token,  // digits only, since it is known
                       texts["field"].ToText(), texts["button"].ToText());
}

}  // namespace

// ChoosePassword is open to anybody because it finds the player by the token in the form; the
// other two work with the session of the request.
const Requests account{{"/player/registration/register", Access::Player, Register},
                       {"/player/login", Access::Player, LogIn},
                       {"/public/resetPassword/", Access::Anybody, ChoosePassword}};
