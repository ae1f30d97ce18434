// The messages of notifications.json. Each player gets each once, and keeps it in his profile until he has answered it.
#include "servers/game/Requests.h"

using engine::Value;

namespace {

constexpr std::string_view kButtons[] = {"OK", "Close", "Acquire", "Action"};

/// Once.
void Notify(Player& player, const Value& notification) {
    const std::string id = std::to_string(notification["id"].ToLong());
    // By id: the button that he has pressed, or an empty text.
    Value answers = TableOrEmpty(player.State("notifications"));
    if (answers.Has(id)) return;
    answers.Set(id, "");
    player.SetState("notifications", answers);
    Value waiting = player["Notifications"].IsList() ? player["Notifications"] : Value::List();
    waiting.Add(notification.Copy());
    player.Set("Notifications", waiting);
}

/// With "level" it is only for those who reach that level: its award still waits for them.
bool IsFor(const Player& player, const Value& notification) {
    if (!notification.Has("level")) return player.Level() >= notification["fromLevel"].ToInt();
    const int level = notification["level"].ToInt();
    return player.Level() >= level && player["LastLevelUpAward"].ToInt() < level;
}

void Deliver(Call& call, Player& player) {
    for (const Value& notification : call.catalogue.File("notifications")["notifications"].Items()) {
        if (IsFor(player, notification)) Notify(player, notification);
    }
}

void TellOfRestoration(Call& call) {
    const Value notification =
        Value::Table({{"id", static_cast<std::int64_t>(call.now)},
                      {"header", "lblProgressRestored"},  // keys: the client has the texts in all languages
                      {"text", "msgProgressRestored"},
                      {"buttons", Value::List({Value::Table({{"button", "OK"}})})}});
    const Value players = call.database.Run("SELECT id FROM players");
    for (const Value& player : players.Items())
        Notify(call.PlayerById(player["id"].ToLong()), notification);
}

/// {id, button}
void Acknowledge(Call& call) {
    Player& player = *call.player;
    const std::int64_t id = call.form.Number("id");
    Value answers = player.State("notifications");
    Require(answers.Has(std::to_string(id)) && std::ranges::count(kButtons, call.form["button"]) > 0);
    answers.Set(std::to_string(id), call.form["button"]);
    player.SetState("notifications", answers);

    // Stored, but not sent as a change: the client has the others already, and would show them twice.
    Value waiting = player["Notifications"];
    for (std::size_t index = waiting.Size(); index-- > 0;) {
        if (waiting[index]["id"].ToLong() == id) waiting.RemoveAt(index);
    }
}

const RegisterFeature notifications({.name = "notifications",
                                     .requests = {{"/player/notification/callback", Access::Player,
                                                   Acknowledge}},
                                     .onPlayerLoaded = Deliver,
                                     .onRestored = TellOfRestoration});

}  // namespace
