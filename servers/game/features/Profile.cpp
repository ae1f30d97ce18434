// The player himself: his settings, his name, his word on the licence and the game.
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/system/Secrets.h"
#include "servers/game/Nick.h"
#include "servers/game/Requests.h"
#include "servers/game/features/Battles.h"

using engine::Value;

namespace {

constexpr std::size_t kMaxReportBytes = 2000;

/// The server's own money and fuel for a client that believes in more.
void Correct(Player& player, const Value& believed) {
    for (const char* purse : {"Gold", "Silver"}) {
        if (believed[purse].ToLong() != player[purse].ToLong()) player.Touch(purse);
    }
    if (std::abs(believed["Fuel"].ToDouble() - player["Fuel"].ToDouble()) > Player::kFuelDrift) {
        player.Touch("Fuel");
        player.Touch("LastVisit");
    }
}

/// {data, timestamp, lastTimestamp}: what the client has, by which clock, and which save it goes by. One that goes
/// by another than the last knows nothing of this player yet, so it gets him instead.
void Save(Call& call) {
    Player& player = *call.player;
    const std::int64_t time = call.form.Number("timestamp");
    if (time <= 0 || !player.IsKnown(call.form.Number("lastTimestamp"), call.session)) {
        // By now he has told what he still knew of battles in earlier sessions.
        const Value session =
            call.database.First("SELECT begun FROM sessions WHERE name = ?", {call.session});
        SettleBattles(call, session["begun"].ToDouble());
        call.response.Set("profile", player.Profile());
        return;
    }
    const Value saved = call.form.Json("data");
    const bool wasInTraining = !player["CompletedTutorials"][0].ToBool();
    player.TakeSaved(saved, time, call.session);
    // The client empties its stock for the training battle.
    if (wasInTraining && player["CompletedTutorials"][0].ToBool()) player.Touch("Consumables");
    Correct(player, saved);
}

void AcceptLicence(Call& call) {
    call.player->Set("EULA", true);
}

/// {nick}. The first own name is free.
void ChangeNick(Call& call) {
    Player& player = *call.player;
    const std::optional<Nick> nick = ReadNick(call.form["nick"], call.catalogue.RudeWords());
    if (!nick) throw Refusal{Http::Error::InternalInvalidNickname};
    if (player["NickEntered"].ToBool() && nick->shown != player["NickName"].ToText())
        player.Pay(call.catalogue.Rule("GameData/changeNickPrice"));
    if (!player.Rename(*nick)) throw Refusal{Http::Error::InternalInvalidNickname};
    player.Set("NickEntered", true);
}
void RejectNick(Call& call) {
    call.player->Set("NickRejected", true);
}

/// The reward comes once, whatever the client asks.
void RateGame(Call& call) {
    Player& player = *call.player;
    const Value reward = call.catalogue.Rule("GameData/rateGame");
    if (reward["enabled"].ToBool() && !player["RatedForBonus"].ToBool()) player.Earn(reward["price"]);
    player.Set("RatedForBonus", true);
    player.Set("IsGameRated", true);
}
void RejectRating(Call& call) {
    call.player->Set("IsGameRated", true);
}

/// {location, action, ...}: what went wrong with a client.
void Report(Call& call) {
    const engine::WebForm form = engine::MaskSecrets(call.form.Fields());
    std::string line;
    for (const auto& [name, value] : form.Fields())
        line += " " + name + "=" + value;
    for (char& c : line) {
        if (static_cast<unsigned char>(c) < ' ') c = ' ';  // it stays one line
    }
    engine::LogInfo("A client reports:{0}", engine::TruncateToBytes(line, kMaxReportBytes));
}

const RegisterFeature profile({
    .name = "profile",
    .requests = {{"/player/save", Access::Player, Save},
                 {"/player/eula/accept", Access::Player, AcceptLicence},
                 {"/player/changeNickName", Access::Player, ChangeNick},
                 {"/player/rejectNickName", Access::Player, RejectNick},
                 {"/player/rateGame", Access::Player, RateGame},
                 {"/player/rateGameCancel", Access::Player, RejectRating},
                 {"/player/log", Access::Client, Report}},
    .savedByClient = {"CompletedTutorials",
                      "InitialAcceleration",
                      "OverallBattleStatisticsJson",
                      "LaunchesCount",
                      "TutorialIndex",
                      "Achievements",
                      "ConsumableInventoryPanelItems",
                      "SuperWeaponsInventoryPanelItems",
                      "Invert",
                      "SliderControl",
                      "FireOnDoubleTap",
                      "HideMyFlag",
                      "PushForDailyBonus",
                      "PushForUpgrade",
                      "PushForFuel",
                      "VoiceDisabled",
                      "AvatarOption",
                      "ControlOption",
                      "AutoAimingType",
                      "LanguageIndex",
                      "GameMode",
                      "LastMapId",
                      "LastSessionVipStatus"},
});

}  // namespace
