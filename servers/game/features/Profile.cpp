// The player's saved settings, nickname, licence acceptance and rating; clients' error reports.
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/system/Secrets.h"
#include "servers/game/Nick.h"
#include "servers/game/Requests.h"
#include "servers/game/features/Battles.h"

using engine::Value;

namespace {

constexpr std::size_t kMaxReportBytes = 2000;

/// {data, timestamp, lastTimestamp}: stores the settings of a client that has seen the latest ones. Any other gets those,
/// and saves again what its player has changed.
void Save(Call& call) {
    Player& player = *call.player;
    if (player.Saver() != call.session) {
        // The session's first save: by now the client has sent its stored events of earlier battles.
        const Value session =
            call.database.First("SELECT since FROM sessions WHERE name = ?", {call.session});
        SettleBattles(call, session["since"].ToLong());
    }
    if (call.SendsProfile()) return;
    const std::int64_t number = call.form.Number("requestNum");
    if (player.Saver() == call.session && number < player.State("lastSave").ToLong())
        return;  // it was overtaken
    player.SetState("lastSave", number);
    const bool wasInTraining = !player["CompletedTutorials"][0].ToBool();
    player.ApplySave(call.form.Json("data"), call.session);
    // The client empties its stock for the training battle.
    if (wasInTraining && player["CompletedTutorials"][0].ToBool()) player.Touch("Consumables");
    // During a battle it counts these itself. Then the server's figures hold.
    for (const char* counted : {"Gold", "Silver", "Fuel", "LastVisit"})
        player.Touch(counted);
}

void AcceptLicence(Call& call) {
    call.player->Set("EULA", true);
}

/// {nick}. The first own name is free.
void ChangeNick(Call& call) {
    Player& player = *call.player;
    const std::optional<Nick> nick = ReadNick(call.form["nick"], call.catalogue.RudeWords());
    Require(nick.has_value(), Http::Error::InternalInvalidNickname);
    if (player["NickEntered"].ToBool() && nick->shown != player["NickName"].ToText())
        player.Pay(call.catalogue.Rule("GameData/changeNickPrice"));
    Require(player.Rename(*nick), Http::Error::InternalInvalidNickname);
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
