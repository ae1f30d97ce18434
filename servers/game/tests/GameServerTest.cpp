/*
 * Tests the whole server from outside: signed clients start sessions, buy, save, fight and log in,
 * and the tests compare the answers with the stored profile. Clients remember the revision they
 * have seen, which decides whether a request is done, answered again or refused with 1002. Many
 * tests lose responses, move the clock, restart the server or damage its files between two
 * requests. The fixture's Begin, Report and Has speak for its own client, so tests with a second
 * player swap the two. Restart changes the address, which other clients must then be given.
 */
#include "servers/game/tests/GameServerTest.h"

#include <fstream>

#include "engine/base/Text.h"
#include "engine/base/tests/LogRecorder.h"
#include "engine/system/tests/ScopedSetting.h"
#include "servers/game/tests/BadDisk.h"

using testing::HasSubstr;

TEST_F(GameServerTest, OnlySignedRequestsOfASessionAreAnswered) {
    // This client has a valid token but signs with the wrong key, so it gets status 403 and no
    // answer to read.
    SignedClient forger(server->Url(), "another key");
    forger.token = client.token;
    EXPECT_TRUE(forger.Ask("/player/eula/accept").IsNone());
    EXPECT_EQ(forger.status, 403);

    // The signature is right, but there is no session, which is an ordinary answer with the error
    // 4001.
    SignedClient stranger(server->Url());
    EXPECT_EQ(stranger.Ask("/player/eula/accept")["error"].ToInt(), 4001);
    // The token must reach the database as a value. If it became part of the statement, it would
    // match a session.
    stranger.token = "' OR 1=1 --";
    EXPECT_EQ(stranger.Ask("/player/eula/accept")["error"].ToInt(), 4001);
    EXPECT_EQ(client.Ask("/shop/nothing")["error"].ToInt(), 1000);

    // This path is asked without a signature and answers by its status. The token has to belong to
    // the very player who is named.
    const auto roomsAsk = [&](std::int64_t player, std::string_view token) {
        client.AskOpenly("/rooms/session",
                         {{"playerId", std::to_string(player)}, {"token", std::string(token)}});
        return client.status;
    };
    EXPECT_EQ(roomsAsk(client.player, client.token), 200);
    EXPECT_EQ(roomsAsk(client.player + 1, client.token), 403);
    EXPECT_EQ(roomsAsk(client.player, ""), 403);
}

TEST_F(GameServerTest, SettingsAreTheClientsAndMoneyIsTheServers) {
    const auto save = [](SignedClient& who, const char* data) {
        return who.Ask("/player/save", {{"data", data}});
    };
    // Revision 0 stands for a client that has just started. Its first save is not applied but
    // answered with the whole profile.
    client.revision = 0;
    const Value first = save(client, R"({"Silver":5000,"LastMapId":7})")["profile"];
    EXPECT_EQ(first["data"]["LastMapId"].ToInt(), 1401)
        << "what a client believes at its start counts for nothing";
    // The setting is taken over, the million Gold is not. The answer corrects the Gold to 25 and
    // sends no whole profile, as the client is up to date now.
    const Value answer = save(client, R"({"Gold":1000000,"Silver":1000,"Fuel":10,"LastMapId":1402})");
    EXPECT_FALSE(answer.Has("profile"));
    EXPECT_EQ(answer["profileChanges"]["Gold"].ToInt(), 25);

    // The copy has the same identity but gets a session of its own, so it acts as a second device
    // of the same player.
    SignedClient phone = client;
    ASSERT_TRUE(phone.Start());
    // The client doesn't see the answers to its own saves, yet the later ones must still replace
    // the earlier ones. The device that hasn't saved in between is the one that loses.
    for (const char* data : {R"({"Invert":false})", R"({"Invert":true,"AutoAimingType":1})",
                             R"({"Invert":true,"AutoAimingType":2})"})
        WithoutResponse([&] { save(client, data); });
    EXPECT_TRUE(save(phone, R"({"Invert":false})")["profile"]["data"]["Invert"].ToBool())
        << "another device has saved since then";

    Restart();
    ASSERT_TRUE(client.Start());
    const Value data = client.Profile();
    EXPECT_EQ(data["LastMapId"].ToInt(), 1402);
    EXPECT_EQ(data["AutoAimingType"].ToInt(), 2);
    EXPECT_EQ(data["Gold"].ToInt(), 25);
}

TEST_F(GameServerTest, ARequestIsDoneOnceForAClientThatHasntSeenItsEffect) {
    const SignedClient::Fields pack{{"consumableId", "2"}};
    Give(client, "Silver", 10000);
    client.Profile();
    // A prepared request can be sent twice unchanged, as a network might repeat it, while Ask
    // makes a new one.
    const auto prepared = client.Prepare("/shop/buyConsumable", pack);
    const Value answer = client.Send(prepared);
    const std::int64_t left = answer["profileChanges"]["Silver"].ToLong(), price = 10000 - left;
    ASSERT_GT(price, 0);
    // The restart shows that the answer was stored in the file and not just kept in memory.
    Restart();
    EXPECT_EQ(client.Send(prepared), answer) << "the network has repeated it";
    EXPECT_EQ(client.Ask("/shop/buyConsumable", pack)["profileChanges"]["Silver"].ToLong(), left - price)
        << "the player wants another one";
    // The purchase is done, but the client doesn't learn of it. With a price of 360 the Silver
    // goes from 9280 to 8920, and pressing the button again must leave it there.
    WithoutResponse([&] { client.Ask("/shop/buyConsumable", pack); });
    EXPECT_EQ(client.Ask("/shop/buyConsumable", pack)["profileChanges"]["Silver"].ToLong(), left - 2 * price)
        << "he has pressed the button again";
    EXPECT_EQ(Has("Silver"), left - 2 * price);

    // Until it is up to date, nothing is done for a client that has missed too much to tell.
    WithoutResponse([&] {
        // The timestamp makes each save a different request; equal ones would be taken for
        // repetitions.
        for (int i = 0; i < 60; ++i)
            client.Ask("/player/save", {{"data", "{}"}, {"timestamp", std::to_string(i)}});
    });
    const Value refused = client.Ask("/shop/buyConsumable", pack);
    EXPECT_EQ(refused["error"].ToInt(), 1002);
    // The refusal has brought the client up to date, so the same purchase goes through now.
    EXPECT_EQ(client.Ask("/shop/buyConsumable", pack)["status"].ToInt(), 1);
}

TEST_F(GameServerTest, AnyResponseBringsWhatTheClientLacks) {
    // The name is changed, but the client misses the answer. The Gold then changes on the server's
    // side, so two changes are waiting for it.
    WithoutResponse([&] { client.Ask("/player/changeNickName", {{"nick", "Fox"}}); });
    Give(client, "Gold", 7);
    const Value refused = client.Ask("/shop/buyTank", {{"tankId", "99"}});
    EXPECT_EQ(refused["error"].ToInt(), 1000);
    EXPECT_EQ(refused["profileChanges"]["NickName"].ToText(), "Fox");
    EXPECT_EQ(refused["profileChanges"]["Gold"].ToInt(), 7);
    // The refused purchase delivered both changes, so nothing is left to send.
    EXPECT_FALSE(client.Ask("/statistics/friends").Has("profileChanges"));
}

TEST_F(GameServerTest, ADamagedDatabaseGoesBackToTheLatestCopy) {
    // 20 seconds before the day ends. The name and the module are stored on the old day, and 30
    // seconds later the first request of the new day makes the copy.
    now = kDay.EndAfter(now) - 20;
    client.Ask("/player/changeNickName", {{"nick", "Fox"}});
    ASSERT_EQ(client.Ask("/shop/buyModule", {{"tankId", "1"}, {"module", "Cannon"}})["status"].ToInt(), 1);
    now += 30;
    Restart();
    client.Ask("/statistics/friends");  // a copy is made each day, and looked for at the start
    // This name comes after the copy, so it has to be lost with the damaged file.
    client.Ask("/player/changeNickName", {{"nick", "Red Fox"}});
    server.reset();
    // The cut falls into the second page, so the beginning still looks like a database.
    engine::WriteFile(settings.file, engine::ReadFile(settings.file).substr(0, 5000));
    Restart();

    const Value restored = client.Ask("/statistics/friends");
    EXPECT_EQ(restored["profile"]["data"]["NickName"].ToText(), "Fox")
        << "although the client knew later revisions";
    EXPECT_EQ(restored["profile"]["data"]["Gold"].ToInt(), 25);
    EXPECT_EQ(restored["profile"]["data"]["Tanks"]["1"]["awaitedModule"].ToText(), "Cannon")
        << "no wait is shortened";
    const Value notification = restored["profile"]["data"]["Notifications"][0];
    EXPECT_EQ(notification["text"].ToText(), "msgProgressRestored");
    EXPECT_EQ(notification["id"].ToDouble(), now) << "he is told each time";
    EXPECT_FALSE(client.Ask("/statistics/friends").Has("profileChanges"));
    EXPECT_TRUE(engine::FileExists(settings.file + ".damaged"));
    EXPECT_FALSE(engine::FileExists(settings.file + ".backup3")) << "one copy a day";

    server.reset();
    engine::WriteFile(settings.file, "");
    Restart();
    // Taken for new, the empty file would have started a game without players.
    EXPECT_EQ(client.Profile()["NickName"].ToText(), "Fox")
        << "an empty file is no new one when there are copies";
}

TEST_F(GameServerTest, ADatabaseThatIsDamagedWhileTheServerRunsGoesBackToo) {
    client.Ask("/player/changeNickName", {{"nick", "Fox"}});
    // 50 texts of 100,000 characters are about 5 MB, so the query further down has to read from
    // the file.
    server->Run([&](Call& call) {  // more than SQLite keeps in memory
        for (int i = 0; i < 50; ++i)
            call.database.Run(
                "INSERT INTO messages (room, sender, text, created, isModerator) "
                "VALUES ('', ?, ?, 0, 0)",
                {client.player, std::string(100'000, 'x')});
    });
    now = kDay.EndAfter(now);  // a copy is made each day
    Restart();
    client.Ask("/statistics/friends");
    const std::string content = engine::ReadFile(settings.file);
    // Opening with in keeps the file and its length, so the running server goes on reading the
    // same file. The first 100 bytes stay, and the rest is overwritten.
    std::ofstream(settings.file, std::ios::in)
        << content.substr(0, 100) << std::string(content.size() - 100, 'x');
    const engine::LogRecorder log;
    // upper has to read the text itself, so the query meets the damaged pages.
    EXPECT_ANY_THROW(server->Run([](Call& call) { call.database.Run("SELECT upper(text) FROM messages"); }));
    int refused = 0;
    // A few requests may be refused while the server changes over to the copy, but the fifth
    // refusal ends the test.
    while (client.Ask("/player/save", {{"data", "{}"}})["status"].ToInt() != 1)
        ASSERT_LT(++refused, 5);
    EXPECT_EQ(Has("Gold"), 25);
    EXPECT_THAT(log.Lines(), testing::Contains(HasSubstr("go back to its latest copy")));
}

TEST_F(GameServerTest, TheDailyCopyFindsDamageBeforeItCostsMoreThanADay) {
    const engine::LogRecorder log;
    const std::string firstDamaged = settings.file + ".damaged";
    // A folder with something in it stands where the new copy would be written, so the copy can't
    // be made.
    engine::MakeFolder(settings.file + ".new/no copy can be made");
    now = kDay.EndAfter(now);
    client.Ask("/statistics/friends");
    EXPECT_THAT(log.Lines(), testing::Contains(HasSubstr("copying the players failed")));
    std::filesystem::remove_all(settings.file + ".new");
    {
        BadDisk disk;
        disk.Fail(BadDisk::Call::Write, 1);
        // Ten minutes later the copying is tried again and now fails while it writes. Mend returns
        // true, which confirms that the failure took place.
        now += 600;
        client.Ask("/statistics/friends");
        EXPECT_TRUE(disk.Mend());
        EXPECT_FALSE(engine::FileExists(settings.file + ".new")) << "it may fill the disk";
    }
    EXPECT_FALSE(engine::FileExists(firstDamaged)) << "the file itself is whole";

    int progress = 1;
    std::string kept;
    // Damage to the first two parts can be repaired from the rest of the file. Damage to the
    // players themselves has to bring back the day's copy.
    for (const char* part : {"battlesOfPlayers", "responses", "players"}) {
        SCOPED_TRACE(part);
        Restart();
        client.Ask("/statistics/friends");  // the day's copy is made
        // Set after the day's copy, so the value tells later whether the file or the copy was
        // used.
        Give(client, "LastMapId", ++progress);
        const Value battle = Begin("over midnight");
        Restart();  // writes all into the file
        std::int64_t page = 0;
        server->Run([&](Call& call) {
            page =
                call.database.First("SELECT rootpage FROM sqlite_schema WHERE name = ?", {part})["rootpage"]
                    .ToLong();
            // Pages that SQLite still holds in memory would hide the damage, so they are dropped
            // first.
            call.database.Run("PRAGMA shrink_memory");
        });
        // SQLite counts its pages from 1, so page 3 begins at byte 8192. Opening with in and out
        // overwrites the page in place and keeps the rest.
        std::fstream(settings.file, std::ios::in | std::ios::out).seekp((page - 1) * 4096)
            << std::string(4096, 'x');

        // The new day's copy is due with the next request, which is the battle's report, and that
        // is where the damage is found.
        now = kDay.EndAfter(now);
        Value paid = Report(battle, {Event(0, "end", kWon)});
        if (paid["error"].ToInt() == 1002)
            paid = Report(battle, {Event(0, "end", kWon)});  // as the game does
        const bool isWhole = part != std::string_view("players");
        EXPECT_TRUE(paid.Has("result"));
        // In the third round the value is 4 in the file and 3 in the copy, so the player falls
        // back by one step.
        EXPECT_EQ(Has("LastMapId"), isWhole ? progress : progress - 1);
        if (kept.empty()) kept = engine::ReadFile(firstDamaged);
    }
    EXPECT_EQ(engine::ReadFile(firstDamaged), kept) << "later ones are kept beside it";
    EXPECT_TRUE(engine::FileExists(firstDamaged + "3"));
}

TEST_F(GameServerTest, AnUnreadableRecordCostsAtMostItsOwnPlayerADay) {
    const auto progress = [](SignedClient& who) { return who.Profile()["LastMapId"].ToInt(); };
    const auto timesTold = [](SignedClient& who) { return who.Profile()["Notifications"].Size(); };
    std::size_t losses = 0;
    SignedClient absent = NewClient();
    // The texts mark the records to be damaged: RestartWithDamage is given them to find the right
    // place in the file.
    const std::string record = "of the absent player", room = "since the copy";
    struct Case {
        const char* what;
        bool hasFought;
        std::vector<std::string> damage;
    };
    for (const auto& [what, hasFought, damage] :
         {Case{"he was absent", false, {record}}, Case{"he has fought", true, {record}},
          Case{"his battle can't be read either", true, {record, room}}}) {
        SCOPED_TRACE(what);
        Give(client, "LastMapId", 1);
        Give(absent, "LastMapId", 1);
        Give(absent, "Record", record);
        now = kDay.EndAfter(now);
        client.Ask("/statistics/friends");  // the day's copy is made
        Give(client, "LastMapId", 2);
        // Begin speaks for the fixture's client, so the two change places for this battle and
        // change back after it.
        std::swap(client, absent);
        if (hasFought) Begin(room);
        std::swap(client, absent);
        RestartWithDamage(damage);
        absent.url = client.url;
        // The present player keeps what he did after the copy. The absent one gets his record of
        // the copy, where the value is still 1.
        EXPECT_EQ(progress(client), 2);
        EXPECT_EQ(progress(absent), 1);
        // hasFought counts as 0 or 1, so the expected notifications are 0, 1 and 2. Without a
        // battle nothing was lost, and nobody is told of a loss.
        losses += hasFought;
        EXPECT_EQ(timesTold(client), losses);
        EXPECT_EQ(timesTold(absent), losses);
    }
}

TEST_F(GameServerTest, AnUnreadableRecordCostsNobodyHisWeeklyPrize) {
    SignedClient absent = NewClient();
    // The battle belongs to the absent player, so that he has a place in the week's ranking.
    std::swap(client, absent);
    const Value battle = Begin("room");
    now += 60;
    Report(battle, {Event(0, "end", kWon)});
    std::swap(client, absent);
    Give(absent, "Record", "of the absent player");
    // The same request pays the prizes and makes the copy. Whatever their order, the prize must
    // still be there after his record has come from the copy.
    now = kWeek.EndAfter(now);
    client.Ask("/statistics/friends");  // the day's copy is made, and the week's prizes are paid
    RestartWithDamage({"of the absent player"});
    absent.url = client.url;
    EXPECT_TRUE(absent.Profile().Has("weeklyAwards"));
}

TEST_F(GameServerTest, ARepairThatWasCutShortMakesNobodyANewcomer) {
    client.Ask("/player/changeNickName", {{"nick", "Fox"}});
    server.reset();
    // As it is for a moment where there are no hard links.
    std::filesystem::rename(settings.file, settings.file + ".new");
    // The players exist under the second name alone. The start has to use that file and not begin
    // an empty one.
    Restart();
    ASSERT_TRUE(client.Start());
    EXPECT_EQ(client.Profile()["NickName"].ToText(), "Fox");
}

TEST_F(GameServerTest, MoneyAndGoodsAgreeWhenTheDiskFails) {
    constexpr std::int64_t kSilver = 1'000'000, kPrice = 360, kPackSize = 3;
    Give(client, "Silver", kSilver);
    // Made before the restart, so that the server opens its files with the failing disk in place.
    BadDisk disk;
    Restart();
    client.Profile();
    const engine::LogRecorder log;
    std::int64_t packs = 0, refused = 0;
    // 2 kinds of call and 8 positions make 16 purchases, so the failure strikes at different
    // moments of a write.
    for (const auto call : {BadDisk::Call::Write, BadDisk::Call::Sync}) {
        for (int after = 0; after < 8; ++after) {
            disk.Fail(call, after, 1 + after % 3);
            // The same request is sent until it succeeds. After a failure the client can't know
            // whether it was done, so a repetition must neither charge twice nor lose the
            // purchase.
            const auto purchase = client.Prepare("/shop/buyConsumable", {{"consumableId", "2"}});
            while (client.Send(purchase)["status"].ToInt() != 1)
                ASSERT_LT(++refused, 100);
            ++packs;
        }
    }
    EXPECT_GT(refused, 10);
    disk.Mend();
    Restart();
    const Value player = client.Profile();
    // 16 packs cost 5760 Silver, which leaves 994240, and bring 48 pieces.
    EXPECT_EQ(player["Silver"].ToLong(), kSilver - packs * kPrice);
    EXPECT_EQ(player["Consumables"]["2"]["count"].ToLong(), packs * kPackSize);
    EXPECT_EQ(std::ssize(log.Lines()), refused) << "one line for each failure";
}

TEST_F(GameServerTest, NamesAreUniqueAndValidated) {
    const auto call = [](SignedClient& who, std::string_view nick) {
        return who.Ask("/player/changeNickName", {{"nick", std::string(nick)}});
    };
    // Spaces at both ends go away, and the three in the middle, one of them a no-break space,
    // become one.
    const Value answer = call(client, "  Алый \u00a0 Лис ");
    EXPECT_EQ(answer["profileChanges"]["NickName"].ToText(), "Алый Лис");
    EXPECT_FALSE(answer["profileChanges"].Has("Gold")) << "the first one is free";

    SignedClient other(server->Url());
    ASSERT_TRUE(other.Start());
    // Besides blank, short and long names, the list has the taken name in lower case and with
    // invisible characters, a name of blank signs, markup, a control character, and swear words in
    // disguise.
    for (const char* nick :
         {"", "   ", "x", "a name that is much too long", "алый лис", "Алый\u00a0Лис", "Алый\u200b Лис",
          "\u2800\u2800\u2800", "<b>Fox</b>", "Fox\x01", "F.u-c_k you", "5h1t", "Сука 7"})
        EXPECT_EQ(call(other, nick)["error"].ToInt(), 1001) << nick;
    // This is the name that the next new player would have been given, so the server has to find
    // another for him.
    EXPECT_EQ(call(other, "Recruit 3")["status"].ToInt(), 1);
    SignedClient third(server->Url());
    ASSERT_TRUE(third.Start()) << "the name that waited for him is taken";
    for (const char* nick : {"Yoshito", "Барсук", "K-9_(x)"})
        EXPECT_EQ(call(third, nick)["status"].ToInt(), 1) << nick;
    SignedClient fourth = NewClient();
    EXPECT_EQ(call(fourth, "J\u00f6rg")["status"].ToInt(), 1);
    // An o with a combining diaeresis after it is the same letter as the single character used
    // above.
    EXPECT_EQ(call(other, "Jo\u0308rg")["error"].ToInt(), 1001) << "the same letters in another spelling";
    std::string longest;
    // A round adds two visible characters in 7 bytes: 4 for the flame and 3 for the o with its
    // mark. Ten rounds give 20 characters in 70 bytes, so counting bytes would refuse the name.
    for (int i = 0; i < 10; ++i)
        longest += "🔥o\u0308";
    EXPECT_EQ(call(fourth, longest + "!")["error"].ToInt(), 1001) << "21 characters";
    EXPECT_EQ(call(fourth, longest)["status"].ToInt(), 1) << "20 characters, in whatever encoding";
}

TEST_F(GameServerTest, APlayerIsAskedForHisNameOnce) {
    const auto isAsked = [this] {
        // The restart shows that the answer is kept in the file. The player is asked while he has
        // neither entered nor rejected a name.
        Restart();
        EXPECT_TRUE(client.Start());
        const Value data = client.Profile();
        return !data["NickEntered"].ToBool() && !data["NickRejected"].ToBool();
    };
    EXPECT_TRUE(isAsked());
    EXPECT_TRUE(client.Ask("/player/rejectNickName")["profileChanges"]["NickRejected"].ToBool());
    EXPECT_FALSE(isAsked());
    EXPECT_TRUE(
        client.Ask("/player/changeNickName", {{"nick", "Fox"}})["profileChanges"]["NickEntered"].ToBool());
    EXPECT_FALSE(isAsked());
}

TEST_F(GameServerTest, ABattlePaysOnceAndByTheServersRules) {
    Give(client, "Experience", 4000);  // new players respawn at once for nothing
    const Value battle = Begin("room");
    // The battle takes one of the ten units of fuel when it begins.
    EXPECT_EQ(battle["profileChanges"]["Fuel"].ToInt(), 9);

    now += 240;
    EXPECT_FALSE(Report(battle, {Event(0, "kill"), Event(1, "buyHastenRespawn")}).Has("result"));
    // Event 1 was in the previous report already. It is sent again, as after a lost answer, and
    // must be paid for once: the 1 in 25 - 1 below.
    const std::vector<std::string> last{Event(1, "buyHastenRespawn"), Event(2, "kill"),
                                        Event(3, "takeItem", R"(,"item":"Gold","amount":1000000)"),
                                        Event(4, "end", kWon)};
    const Value result = Report(battle, last);
    EXPECT_EQ(result["stats"]["frags"].ToInt(), 2);
    // 240 seconds are 4 minutes, and the million in the event is cut down to what can be found in
    // that time.
    EXPECT_EQ(result["stats"]["gold"].ToLong(), MaxGold(4)) << "so much is believed";
    EXPECT_EQ(result["result"]["award"]["value"].ToInt(), 400);
    EXPECT_TRUE(result["stats"]["isDoubleExp"].ToBool());
    const Value paid = client.Profile();
    EXPECT_EQ(paid["Gold"].ToLong(), 25 - 1 + MaxGold(4));
    EXPECT_EQ(paid["Silver"].ToInt(), 1000 + 400 + result["stats"]["silverBase"].ToInt());
    EXPECT_EQ(paid["Experience"].ToInt(), 4000 + result["stats"]["experienceBase"].ToInt());

    // The report of a battle that is over returns the same stats and pays nothing more.
    const Value again = Report(battle, last);
    EXPECT_EQ(again["stats"], result["stats"]);
    EXPECT_EQ(Has("Silver"), paid["Silver"].ToInt());

    SignedClient other(server->Url());
    ASSERT_TRUE(other.Start());
    // Report speaks for the fixture's client, so after the swap the battle is reported by a player
    // who didn't begin it.
    std::swap(client, other);
    EXPECT_EQ(Report(battle, last)["error"].ToInt(), 1000) << "another player's battle";
}

TEST_F(GameServerTest, WhatIsFoundInABattleCountsAndCanBeSpentThere) {
    Give(client, "Gold", 0);
    const Value battle = Begin("room");
    now += 240;
    // Without any experience the quick respawn is free, so it works with 0 Gold. The 4 Gold found
    // then pay for the prolongation and leave 1, so the events have to be applied in their order.
    const std::vector<std::string> found{
        Event(0, "buyHastenRespawn"), Event(1, "takeItem", R"(,"item":"Gold","amount":4)"),
        Event(2, "takeItem", R"(,"item":"Health","amount":0)"),
        Event(3, "takeItem", R"(,"item":"Fuel","amount":0)"), Event(4, "buyProlongation")};
    EXPECT_EQ(Report(battle, found)["profileChanges"]["Gold"].ToInt(), 1) << "as his game shows it";
    const Value result = Report(battle, {Event(5, "end", kWon)});
    // The stats tell what was found, not what is left. An amount of 0 still counts as one find for
    // health and fuel.
    EXPECT_EQ(result["stats"]["gold"].ToInt(), 4);
    EXPECT_EQ(result["stats"]["heals"].ToInt(), 1);
    EXPECT_EQ(result["stats"]["fuel"].ToInt(), 1);
    EXPECT_EQ(Has("Gold"), 1);
    EXPECT_EQ(Has("Fuel"), 10);
}

TEST_F(GameServerTest, PrizesNeedEnoughPlayersAndDoubleExperienceAProperEnd) {
    const auto play = [&](std::string_view room, std::string_view end) {
        const Value battle = Begin(room);
        now += 60;
        return Report(battle, {Event(0, "end", end)});
    };
    // The first place brings no prize here because the battle was left early, and the day's double
    // experience isn't used up by it.
    const Value left = play("left", R"(,"place":1,"isProperBattleEnd":0,"isEnoughPlayers":true)");
    EXPECT_EQ(left["result"]["award"]["value"].ToInt(), 0);
    EXPECT_FALSE(left["stats"]["isDoubleExp"].ToBool());
    const Value lonely = play("lonely", R"(,"place":1,"isProperBattleEnd":1,"isEnoughPlayers":false)");
    EXPECT_EQ(lonely["result"]["award"]["value"].ToInt(), 0);
    EXPECT_TRUE(lonely["stats"]["isDoubleExp"].ToBool());
    // Both battles last 60 seconds without kills, so the factor of 2 is the whole difference.
    EXPECT_EQ(lonely["stats"]["experienceBase"].ToInt(), 2 * left["stats"]["experienceBase"].ToInt());
    EXPECT_FALSE(play("again", kWon)["stats"]["isDoubleExp"].ToBool()) << "once a day";
    now = kDay.EndAfter(now);
    EXPECT_TRUE(play("tomorrow", kWon)["stats"]["isDoubleExp"].ToBool());
}

TEST_F(GameServerTest, ABattleWhoseEndWasNeverReportedIsPaidAtTheNextStart) {
    const Value battle = Begin("room");
    now += 60;
    Report(battle, {Event(0, "kill")});
    // The next start comes more than a day later, but the pay covers the 60 seconds up to the last
    // event that was reported.
    now += 100000;
    ASSERT_TRUE(client.Start());
    const Value paid = client.Profile();
    EXPECT_EQ(paid["Silver"].ToInt(), 1000 + SilverFor(60, 1));
    EXPECT_EQ(paid["Tanks"]["1"]["battlesCount"].ToInt(), 1);
    // A second start finds the battle settled and pays nothing more.
    ASSERT_TRUE(client.Start());
    EXPECT_EQ(Has("Silver"), paid["Silver"].ToInt());
    EXPECT_EQ(Has("Fuel"), 10) << "it has refilled";
}

TEST_F(GameServerTest, AnEndThatIsReportedAfterTheNextStartPaysInFull) {
    const Value battle = Begin("room");
    now += 60;
    Report(battle, {Event(0, "kill")});
    now += 86400;
    ASSERT_TRUE(client.Start());
    // The end happened 70 seconds into the battle, 10 after the kill, but is reported a day later.
    const std::string end = std::string(kWon) + R"(,"timestamp":70)";
    const Value result = Report(battle, {Event(0, "kill"), Event(1, "end", end)}, 60 + 86400);
    EXPECT_EQ(result["result"]["award"]["value"].ToInt(), 400);
    EXPECT_EQ(result["stats"]["silverBase"].ToInt(), SilverFor(70, 1)) << "for 70 seconds, not for a day";
    // The start in between has already paid for 60 seconds. The late end adds the difference and
    // the prize, so the sum is that of one battle.
    EXPECT_EQ(Has("Silver"), 1000 + 400 + result["stats"]["silverBase"].ToInt());
}

TEST_F(GameServerTest, ABattleOnOneDeviceIsPaidInFullWhateverAnotherDoes) {
    const Value battle = Begin("room");
    now += 60;
    Report(battle, {Event(0, "kill"), Event(1, "takeItem", R"(,"item":"Gold","amount":1)")});

    SignedClient other(server->Url());
    // The same device leads to the same player, but with a second session whose start settles the
    // open battle.
    other.device = client.device;
    ASSERT_TRUE(other.Start());
    EXPECT_EQ(other.Profile()["Silver"].ToInt(), 1000 + SilverFor(60, 1))
        << "for all that he knows it is over";
    now += 60;
    EXPECT_FALSE(Report(battle, {Event(2, "kill")}).Has("result"));
    // The second report repeats the first. Time and kills are those of the whole battle, 120
    // seconds and 2 kills, and what the other start paid is part of the sum.
    for (int answer = 0; answer < 2; ++answer) {
        const Value stats = Report(battle, {Event(3, "end", kWon)})["stats"];
        EXPECT_EQ(stats["silverBase"].ToInt(), SilverFor(120, 2));
        const Value paid = other.Profile();
        EXPECT_EQ(paid["Silver"].ToInt(), 1000 + 400 + stats["silverBase"].ToInt());
        EXPECT_EQ(paid["Experience"], stats["experienceBase"]);
        EXPECT_EQ(paid["Gold"].ToInt(), 26);
        EXPECT_EQ(paid["Tanks"]["1"]["battlesCount"].ToInt(), 1);
    }
}

TEST_F(GameServerTest, NoBattleBeginsWithoutItsFuel) {
    // The battle that wasn't entered gives its fuel back when the next one begins. The ten others
    // report an event, which makes their fuel count, so the tank is empty after the loop.
    for (int i = 0; i < 10; ++i) {
        EXPECT_TRUE(Begin("never entered").Has("battleId")) << "it costs nothing";
        Report(Begin(std::to_string(i)), {Event(0, "begin")});
    }
    EXPECT_EQ(Begin("one more")["error"].ToInt(), 1000);
    now += 100;
    EXPECT_EQ(Begin("one more")["error"].ToInt(), 1000);
    now += 100;
    EXPECT_TRUE(Begin("one more").Has("battleId")) << "the client's clock may be ahead";
    // The early beginning must not push the fuel below 0.
    EXPECT_EQ(client.Profile()["Fuel"].ToDouble(), 0);
}

TEST_F(GameServerTest, FuelThatWasReturnedIsPaidWhenTheBattleWasFoughtAfterAll) {
    const Value battle = Begin("on the other device");
    ASSERT_TRUE(client.Start());
    EXPECT_EQ(Has("Fuel"), 10) << "for all that the server knows, he never got into it";
    now += 60;
    // The report proves that the battle took place, so the fuel given back by the start is taken
    // again: from 10 to 9.
    Report(battle, {Event(0, "kill")});
    EXPECT_EQ(Has("Fuel"), 9);
    ASSERT_TRUE(client.Start());
    EXPECT_EQ(Has("Silver"), 1000 + SilverFor(60, 1)) << "it is paid, like any other without an end";
    EXPECT_EQ(Has("Fuel"), 9);
}

TEST_F(GameServerTest, TheMantaBringsMoreFuelAlong) {
    const std::string file = engine::ReadFile(CATALOGUE "/player.json");
    // Players who are made from now on own tank 6 as well. The fixture's client was made before
    // and keeps its 10 units.
    ChangeCatalogue("player.json", engine::ReplaceAll(file, R"("Tanks": [1])", R"("Tanks": [1, 6])"));
    SignedClient owner(server->Url());
    ASSERT_TRUE(owner.Start());
    EXPECT_EQ(owner.Profile()["MaxFuel"].ToInt(), 12);
    // Time enough to fill the tank, which has to stop at the larger limit.
    now += 10000;
    EXPECT_EQ(owner.Profile()["Fuel"].ToInt(), 12);
    EXPECT_EQ(Has("MaxFuel"), 10);
}

TEST_F(GameServerTest, ABattleNeedsAnOpenMapAndCostsWhatTheClientCounts) {
    ChangeCatalogue("maps.json", R"([
        {"mapId": 1000, "isEnabled": true, "mapLevel": 1, "fuelRequired": 2},
        {"mapId": 1401, "isEnabled": true, "mapLevel": 1, "fuelRequired": 1},
        {"mapId": 1402, "isEnabled": false, "mapLevel": 1, "fuelRequired": 1},
        {"mapId": 1403, "isEnabled": true, "mapLevel": 2, "fuelRequired": 3}])");
    client.Ask("/player/save", {{"data", R"({"CompletedTutorials":{"battleTutorial":false}})"}});
    // Map 0 isn't in the list, 1402 is closed, and 1403 needs level 2, which a new player doesn't
    // have.
    for (const int map : {0, 1000, 1402, 1403})
        EXPECT_EQ(Begin("closed", map)["error"].ToInt(), 1000) << map;

    const Value tutorial = Begin("tutorial", 1401, 0);
    EXPECT_EQ(Has("Fuel"), 10);
    Report(tutorial, {Event(0, "end")});
    // The client still says that the tutorial isn't done and that the battle costs 0, but the
    // first one has been fought, so the map's price of 1 is taken.
    Begin("not the first", 1401, 0);
    EXPECT_EQ(Has("Fuel"), 9) << "whatever the client says of his tutorial";
    // 500 experience open the maps of level 2. The limit is reached by playing, so the level comes
    // from the battles themselves.
    while (Has("Experience") < 500) {
        const Value battle = Begin("to level 2");
        now += 300;
        Report(battle, {Event(0, "end", kWon)});
    }
    now += 1000;
    // The tank is full again after the 1000 seconds. The price of 2, less than the map's 3, is
    // accepted and leaves 8 of 10.
    EXPECT_EQ(Begin("drawn by lot", 1403, 2)["profileChanges"]["Fuel"].ToInt(), 8);
    // The 2 units of the unused battle come back first, so 10 - 3 = 7 remain.
    EXPECT_EQ(Begin("chosen", 1403, 3)["profileChanges"]["Fuel"].ToInt(), 7) << "he never got into the other";
}

TEST_F(GameServerTest, AnAccountBringsThePlayerToAnotherDevice) {
    client.Ask("/player/changeNickName", {{"nick", "Fox"}});
    EXPECT_EQ(client.Ask("/player/registration/register", {{"email", "fox"}})["error"].ToInt(), 1000);
    EXPECT_EQ(client.Ask("/player/registration/register", {{"email", "fox@example.org"}})["status"].ToInt(),
              1);
    const auto choose = [&](const char* password) {
        return client.SubmitPage("/public/resetPassword/", {{"password", password}});
    };
    EXPECT_THAT(choose("short"), HasSubstr("at least 8"));
    // The page takes its language from the saved settings, so it must answer in German from here
    // on.
    client.Ask("/player/save", {{"data", R"({"LanguageIndex":3})"}});
    EXPECT_THAT(client.OpenPage("/public/resetPassword/"), HasSubstr("Passwort"));
    const std::string saved = choose("a long password");
    EXPECT_THAT(saved, AllOf(HasSubstr("Gespeichert"), Not(HasSubstr("<form"))));

    SignedClient phone(server->Url());
    ASSERT_TRUE(phone.Start());
    // The address differs in its first letter's case alone and has to count as taken.
    EXPECT_EQ(phone.Ask("/player/registration/register", {{"email", "Fox@example.org"}})["error"].ToInt(),
              4005);
    const auto logIn = [&](const char* password) {
        return phone.Ask("/player/login", {{"email", "fox@example.org"}, {"password", password}});
    };
    EXPECT_EQ(logIn("another password")["error"].ToInt(), 1000);
    EXPECT_EQ(logIn("")["error"].ToInt(), 1000);
    // The login succeeds, but the phone misses the answer. Its next request of another kind has to
    // bring the other player's whole profile.
    WithoutResponse(phone, [&] { logIn("a long password"); });
    EXPECT_EQ(phone.Ask("/statistics/friends")["profile"]["data"]["NickName"].ToText(), "Fox");
    ASSERT_TRUE(phone.Start());
    EXPECT_EQ(phone.player, client.player);
}

TEST_F(GameServerTest, APlayerWithoutAPasswordWaitsOnHisDevice) {
    const auto choosePassword = [](SignedClient& who, const char* email) {
        who.Ask("/player/registration/register", {{"email", email}});
        who.SubmitPage("/public/resetPassword/", {{"password", "a long password"}});
    };
    const auto logIn = [](SignedClient& who, const char* email) {
        return who.Ask("/player/login", {{"email", email}, {"password", "a long password"}});
    };
    choosePassword(client, "fox@example.org");
    SignedClient phone = NewClient();
    const std::int64_t recruit = phone.player;
    // An address without a password: he can't log in with it, so he can be reached from this
    // device alone.
    phone.Ask("/player/registration/register", {{"email", "owl@example.org"}});
    EXPECT_EQ(phone.Ask("/player/logout")["error"].ToInt(), 1000) << "he is the one who began here";

    EXPECT_TRUE(logIn(phone, "fox@example.org")["profileChanges"]["CanLogOut"].ToBool());
    EXPECT_EQ(client.Ask("/player/logout")["error"].ToInt(), 1000) << "nobody waits on the other device";
    ASSERT_TRUE(phone.Start());
    EXPECT_EQ(phone.player, client.player);
    // The first logout is done but its answer is lost. The repetition has to return the same
    // player instead of an error for having nobody to go back to.
    WithoutResponse(phone, [&] { phone.Ask("/player/logout"); });
    const Value back = phone.Ask("/player/logout");
    EXPECT_EQ(back["status"].ToInt(), 1) << "the same request again";
    EXPECT_EQ(back["profile"]["playerId"].ToLong(), recruit);
    // The default is true, so a missing field fails the test as well.
    EXPECT_FALSE(back["profileChanges"]["CanLogOut"].ToBool(true));
    ASSERT_TRUE(phone.Start());
    EXPECT_EQ(phone.player, recruit);

    // With a password the recruit can log in by himself, so he no longer waits on the device and
    // the logout is refused.
    choosePassword(phone, "owl@example.org");
    EXPECT_FALSE(logIn(phone, "fox@example.org")["profileChanges"]["CanLogOut"].ToBool(true));
    EXPECT_EQ(phone.Ask("/player/logout")["error"].ToInt(), 1000) << "he needs his password now";
    EXPECT_EQ(logIn(phone, "owl@example.org")["profile"]["playerId"].ToLong(), recruit);
}

TEST_F(GameServerTest, PlayersKeepTheirCountryWhateverStartsTheServer) {
    const auto country = [&] {
        return std::string(client.Ask("/options/load")["location"]["country_code"].ToText());
    };
    const std::string first = country();
    // The language is chosen to differ from the country found first, so a server that asked its
    // surroundings again would give another answer.
    const ScopedSetting language("LC_ALL", first == "FR" ? "de_DE.UTF-8" : "fr_FR.UTF-8");
    Restart();
    EXPECT_EQ(country(), first);
}

TEST_F(GameServerTest, WhatOnePlayerAskedForIsNotDoneForTheNext) {
    client.Ask("/player/registration/register", {{"email", "fox@example.org"}});
    client.SubmitPage("/public/resetPassword/", {{"password", "a long password"}});
    Give(client, "Silver", 10000);
    SignedClient phone = NewClient();
    phone.Ask("/player/registration/register", {{"email", "owl@example.org"}});
    phone.OpenPage("/public/resetPassword/");
    // Both requests are made while the phone still plays as the recruit and are sent after the
    // login, when the same session belongs to the other player.
    const auto purchase = phone.Prepare("/shop/buyConsumable", {{"consumableId", "2"}});
    const auto save = phone.Prepare("/player/save", {{"data", R"({"LastMapId": 1402})"}});
    phone.Ask("/player/login", {{"email", "fox@example.org"}, {"password", "a long password"}});

    for (const auto& late : {purchase, save}) {
        const Value refused = phone.Send(late);
        EXPECT_EQ(refused["error"].ToInt(), 1002);
        // The refusal brings the profile of the player who is logged in now, so the phone is up to
        // date for its next request.
        EXPECT_EQ(refused["profile"]["playerId"].ToLong(), client.player);
    }
    // The form was opened for the recruit. If it were accepted now, it would change the password
    // of the other player, which the login below rules out.
    phone.browser.Submit({{"password", "of the recruit's page"}});
    EXPECT_THAT(phone.browser.page, HasSubstr("out of date"));
    EXPECT_EQ(
        NewClient()
            .Ask("/player/login", {{"email", "fox@example.org"}, {"password", "a long password"}})["status"]
            .ToInt(),
        1);
    EXPECT_EQ(Has("Silver"), 10000);
    EXPECT_EQ(Has("LastMapId"), 1401);
    EXPECT_EQ(phone.Ask("/shop/buyConsumable", {{"consumableId", "2"}})["status"].ToInt(), 1);
}

TEST_F(GameServerTest, StartsOnOneDeviceEndNoSessionOnAnother) {
    client.Ask("/player/registration/register", {{"email", "fox@example.org"}});
    client.SubmitPage("/public/resetPassword/", {{"password", "a long password"}});
    SignedClient phone = NewClient();
    phone.Ask("/player/login", {{"email", "fox@example.org"}, {"password", "a long password"}});
    // The starts on the phone may replace sessions of that device, but the one on the first device
    // has to stay valid.
    for (int start = 0; start < 8; ++start)
        ASSERT_TRUE(phone.Start());
    EXPECT_EQ(client.Ask("/statistics/friends")["status"].ToInt(), 1);
}

TEST_F(GameServerTest, DamagedRequestsHurtNobody) {
    // Empty text, broken JSON, a list, missing fields, wrong types and an unknown tank all have to
    // end in the same ordinary error.
    for (const char* json : {"", "[", "[]", "{}", R"({"tank":5,"room":[]})", R"({"tank":{"tankId":99}})"})
        EXPECT_EQ(client.Ask("/battle/start", {{"json", json}})["error"].ToInt(), 1000) << json;
    const Value battle = Begin("room");
    // Events that make no sense must not spoil the report: it still gets a status, and the Silver
    // stays at 1000.
    for (const char* event :
         {"x", "[]", "{}", R"({"eventId":-5,"path":7})",
          R"({"eventId":0,"path":"/battle/takeItem","item":"end","amount":-5,"stats":3})"})
        EXPECT_TRUE(Report(battle, {event}).Has("status")) << event;
    // A percent sign has to be escaped in a form, so this also makes the request about three times
    // as long as its text.
    const std::string text(100000, '%');
    EXPECT_EQ(client.Ask("/player/log", {{"action", text}})["status"].ToInt(), 1);
    EXPECT_EQ(Has("Silver"), 1000);

    // The largest 64-bit number. Two of them can't be added without an overflow, so the amounts
    // have to be limited before they are summed.
    const std::string_view most = R"(,"item":"Gold","amount":9223372036854775807)";
    now += 60;
    const Value result = Report(battle, {Event(1, "takeItem", most), Event(2, "takeItem", most),
                                         R"({"eventId":9223372036854775807})", Event(3, "end")});
    EXPECT_EQ(result["stats"]["gold"].ToLong(), MaxGold(1)) << "so many can't be believed";
}
