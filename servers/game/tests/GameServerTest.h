// A game server on the test's own clock, and a client in a session.
#pragma once

#include <filesystem>

#include "engine/base/Format.h"
#include "engine/base/Text.h"
#include "engine/system/Files.h"
#include "servers/game/GameServer.h"
#include "servers/game/Requests.h"
#include "servers/game/tests/SignedClient.h"
#include "servers/game/tests/TrainedCatalogue.h"

struct GameServerTest : testing::Test {
    using Value = engine::Value;

    double now = 1.8e9;
    engine::TemporaryFolder folder;
    GameServer::Settings settings{.file = folder.Path() + "/players.db",
                                  .catalogue = TrainedCatalogue(folder.Path()),
                                  .key = "key",
                                  .clock = [this] { return now; }};
    std::unique_ptr<GameServer> server = std::make_unique<GameServer>(settings);
    SignedClient client{server->Url()};

    void SetUp() override { ASSERT_TRUE(client.Start()); }
    void Restart() {
        server.reset();
        server = std::make_unique<GameServer>(settings);
        client.url = server->Url();
    }
    /// Starts the server again after the disk has damaged each record that contains one of these texts.
    void RestartWithDamage(const std::vector<std::string>& texts) {
        server.reset();  // writes all into the file
        std::string content = engine::ReadFile(settings.file);
        for (const std::string& text : texts)
            content = engine::ReplaceAll(content, text, std::string(text.size(), '\x80'));
        engine::WriteFile(settings.file, content);
        Restart();
    }
    /// From now on the server knows the catalogue with this file.
    void ChangeCatalogue(const char* file, std::string_view text) {
        settings.catalogue = folder.Path() + "/catalogue";
        std::filesystem::copy(TrainedCatalogue(folder.Path()), settings.catalogue,
                              std::filesystem::copy_options::recursive);
        engine::WriteFile(engine::JoinPath(settings.catalogue, file), text);
        Restart();
    }
    /// Another player, in a session of his own.
    SignedClient NewClient() {
        SignedClient other(server->Url());
        EXPECT_TRUE(other.Start());
        return other;
    }
    /// Sets a key of a player's profile.
    void Give(const SignedClient& who, std::string_view key, const Value& value) {
        server->Run([&](Call& call) { call.PlayerById(who.player).Set(key, value); });
    }
    std::int64_t Has(const char* what) { return client.Profile()[what].ToLong(); }
    /// The server carries out the client's requests, but he never gets their responses.
    static void WithoutResponse(SignedClient& who, const std::function<void()>& ask) {
        const std::int64_t known = who.revision;
        ask();
        who.revision = known;
    }
    void WithoutResponse(const std::function<void()>& ask) { WithoutResponse(client, ask); }

    Value Begin(std::string_view room, int map = 1401, int fuel = 1, int mode = 1) {
        return client.Ask(
            "/battle/start",
            {{"json",
              engine::Format(
                  R"({{"tank":{{"tankId":1}},"room":{{"name":"{0}"}},"mapId":{1},"fuel":{2},"mode":{3}}})",
                  room, map, fuel, mode)}});
    }
    static std::string Event(int id, std::string_view path, std::string_view fields = "") {
        return engine::Format(R"({{"path":"/battle/{0}","eventId":{1},"stats":{{"givenDamage":900}}{2}}})",
                              path, id, fields);
    }
    /// By the catalogue's rules, with the damage above.
    static std::int64_t SilverFor(double seconds, int kills) {
        const Value pay = engine::ParseJson(engine::ReadFile(CATALOGUE "/rewards.json"))["silver"];
        return static_cast<std::int64_t>(pay["perMinute"].ToDouble() * seconds / 60 +
                                         pay["perDamage"].ToDouble() * 900 +
                                         pay["perKill"].ToDouble() * kills);
    }
    /// The gold that the server believes was found in that time.
    static std::int64_t MaxGold(int minutes) {
        const Value rules = engine::ParseJson(engine::ReadFile(CATALOGUE "/rewards.json"));
        return rules["maxPerMinute"]["gold"].ToLong() * minutes;
    }
    static constexpr const char* kWon = R"(,"place":1,"isProperBattleEnd":1,"isEnoughPlayers":true)";
    Value Report(const Value& battle, const std::vector<std::string>& events, int time = 0) {
        SignedClient::Fields fields{{"timestamp", std::to_string(time)},
                                    {"battleId", std::to_string(battle["battleId"].ToLong())}};
        for (const std::string& event : events)
            fields.emplace_back("events[]", event);
        return client.Ask("/battle/events", fields);
    }
};
