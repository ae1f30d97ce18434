/*
 * Plays friends, chat, clans, platoons and broadcasts through several signed clients against one
 * running server, and checks what each player gets to see. The fixture's helpers wrap one request
 * each and reduce the response to an error code, a list of texts or a JSON value, so that a test
 * reads as a sequence of acts. Time is the fixture's variable now, which moves only when a test
 * changes it. State builds up on the server within a test, so most steps depend on the ones before
 * them.
 */
#include "engine/base/Text.h"
#include "servers/game/tests/GameServerTest.h"

using engine::Value;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// Ann, Bob and Eve, all of a level that may do everything.
struct SocialTest : GameServerTest {
    // Ann is the client that the base fixture already has, so what its helpers do for that client
    // happens to her.
    SignedClient& ann = client;
    SignedClient bob{""}, eve{""};

    void SetUp() override {
        GameServerTest::SetUp();
        bob = NewClient();
        eve = NewClient();
        // A client that a test makes later with NewClient lacks this experience, which is why the
        // newcomer in the chat test is still refused.
        for (const SignedClient* who : {&ann, &bob, &eve})
            Give(*who, "Experience", 50'000);
    }

    // The text is replaced in the original options file, not in an earlier changed copy, so a
    // second call in one test would drop the first change. The original must match the file to the
    // blank.
    void ChangeOption(std::string_view original, std::string_view changed) {
        ChangeCatalogue("options.json",
                        engine::ReplaceAll(engine::ReadFile(CATALOGUE "/options.json"), original, changed));
        // Each client keeps its own copy of the address, so all three are pointed at the server
        // that runs with the changed options.
        for (SignedClient* who : {&ann, &bob, &eve})
            who->url = server->Url();
    }

    static Value About(SignedClient& who, std::string_view path, const SignedClient& other) {
        return who.Ask(path, {{"playerId", std::to_string(other.player)}});
    }
    // The order matters: the first one asks and the second accepts. A failed assertion leaves only
    // this helper, and the test goes on.
    static void Befriend(SignedClient& a, SignedClient& b) {
        About(a, "/player/addFriend", b);
        ASSERT_EQ(About(b, "/player/acceptFriend", a)["status"].ToInt(), 1);
    }
    /// -1 when he is not on the list.
    static int StatusOf(SignedClient& who, const SignedClient& other) {
        // The tests see 0 for a request that is still open, 1 for a friendship and 2 once the
        // other has declined.
        const Value list = who.Ask("/statistics/friends")["stats"];
        for (const Value& entry : list.Items()) {
            if (entry["id"].ToLong() == other.player) return entry["status"].ToInt();
        }
        return -1;
    }
    // The room's name is the key both in the payload and in the response. Poll(bob, "friends", 0,
    // 7) sends {"friends":{"lastMessageId":0,"playerId":7}} and returns what stands under
    // "friends".
    static Value Poll(SignedClient& who, const char* room, std::int64_t afterId = 0, std::int64_t with = 0) {
        const std::string payload =
            engine::Format(R"({{"{0}":{{"lastMessageId":{1},"playerId":{2}}}}})", room, afterId, with);
        return who.Ask("/chat/load/messages", {{"payload", payload}})[room];
    }
    static std::vector<std::string> Texts(const Value& room) {
        std::vector<std::string> texts;
        for (const Value& message : room["messages"].Items())
            texts.emplace_back(message["message"].ToText());
        return texts;
    }
    // Here the messages lie one level deeper, under the room's name again, while the friends' room
    // has a list of conversations. The message with the id afterId itself is left out.
    static std::vector<std::string> Country(SignedClient& who, std::int64_t afterId = 0) {
        return Texts(Poll(who, "country", afterId)["messages"]["country"]);
    }
    // Returns the error code, 0 when the message was taken. The receiver matters only for a
    // friend's message; the other rooms are sent 0.
    static int Say(SignedClient& who, const std::string& text, const char* path = "/chat/setMessage",
                   std::int64_t to = 0) {
        return who.Ask(path, {{"playerId", std::to_string(to)}, {"message", text}})["error"].ToInt();
    }
    static const std::string& Found(SignedClient& who, const std::string& name,
                                    const std::string& slogan = "") {
        return who.SubmitPage("/public/profile/myClan",
                              {{"action", "found"}, {"name", name}, {"slogan", slogan}, {"emblem", "2"}});
    }
    /// The one that asks about that action.
    static void OpenClanPage(SignedClient& who, const std::string& action) {
        // The first call logs the browser in as this player; the second then loads the page with
        // the query in that same session.
        who.OpenPage("/public/profile/myClan");
        who.browser.Open(who.url + "/public/profile/myClan?action=" + action);
    }
    // Returns the first request on the commander's list, so it is the applicant's only if no other
    // was open before. The commander must have a clan already, as its id comes from the profile.
    static Value RequestTo(SignedClient& commander, SignedClient& applicant) {
        applicant.Ask("/player/addClanRequest",
                      {{"clanId", std::to_string(commander.Profile()["ClanInfo"]["id"].ToLong())}});
        return Poll(commander, "clan")["requests"][0];
    }
    // The codes that the tests meet are 0 for success, 1000 for a request to another clan, 5004
    // for a full clan and 5008 for someone without one.
    static int Approve(SignedClient& who, const Value& request) {
        return who
            .Ask("/player/approveClanRequest",
                 {{"requestId", std::to_string(request["requestId"].ToLong())}})["error"]
            .ToInt();
    }
};

}  // namespace

TEST_F(SocialTest, AFriendshipNeedsBothAndEndsForBoth) {
    EXPECT_EQ(About(ann, "/player/acceptFriend", bob)["error"].ToInt(), 1000) << "he has not asked";
    EXPECT_EQ(About(ann, "/player/addFriend", ann)["error"].ToInt(), 1000);
    About(ann, "/player/addFriend", bob);
    About(eve, "/player/addFriend", bob);
    // An open request shows only in the list of the one who asked. The one who was asked finds it
    // among the requests of the friends' room.
    EXPECT_EQ(StatusOf(ann, bob), 0);
    EXPECT_EQ(StatusOf(bob, ann), -1);
    EXPECT_EQ(Poll(bob, "friends")["requests"].Size(), 2u);

    // Eve asks again after the refusal, and it still stands: her status stays 2 and Bob gets no
    // new request.
    About(bob, "/player/declineFriend", eve);
    About(eve, "/player/addFriend", bob);
    // Bob asks Ann while her own request is open, which counts as accepting it.
    About(bob, "/player/addFriend", ann);
    EXPECT_EQ(StatusOf(eve, bob), 2);
    EXPECT_EQ(StatusOf(ann, bob), 1);
    EXPECT_EQ(StatusOf(ann, ann), 0) << "he must not count as his own friend";
    EXPECT_EQ(Poll(bob, "friends")["requests"].Size(), 0u);

    About(bob, "/player/removeFriend", ann);
    EXPECT_EQ(StatusOf(ann, bob), -1);
}

TEST_F(SocialTest, MessagesComeInOrderAndOnlyValidOnes) {
    ChangeOption("\"minAccessLevel\": 1", "\"minAccessLevel\": 3");
    // The blanks at both ends go and the line break becomes a blank, but the markup and the
    // percent signs come back unchanged, as the list below shows.
    EXPECT_EQ(Say(ann, " <b>%%0</b>\n你好 "), 0);
    EXPECT_EQ(Say(bob, "two"), 0);
    // One is empty once trimmed, the other is too long. Neither may appear in the room afterwards.
    for (const std::string& invalid : {std::string(" \t"), std::string(300, 'x')})
        EXPECT_EQ(Say(ann, invalid), 1003);
    SignedClient newcomer = NewClient();
    EXPECT_EQ(Say(newcomer, "too early"), 1000);
    // Whoever may not write yet can still read. The country's messages come oldest first.
    EXPECT_THAT(Country(newcomer), ElementsAre("<b>%%0</b> 你好", "two"));
    EXPECT_THAT(Country(eve, 1), ElementsAre("two"));

    // The clock stands still, so all of these fall into the same moment: ten are taken and the
    // eleventh is refused.
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(Say(eve, "spam"), 0);
    EXPECT_EQ(Say(eve, "spam"), 1003);
    // Blocking hides Eve's ten messages from Ann alone, who is left with the first two; Bob still
    // gets all 12.
    About(ann, "/chat/blacklist/add", eve);
    EXPECT_EQ(Country(ann).size(), 2u);
    EXPECT_EQ(Country(bob).size(), 12u);
}

TEST_F(SocialTest, NobodyReadsOrWritesInARoomThatHeIsNotIn) {
    Befriend(ann, bob);
    Found(ann, "Foxes");
    EXPECT_EQ(Say(ann, "first", "/chat/setFriendMessage", bob.player), 0);
    EXPECT_EQ(Say(bob, "second", "/chat/setFriendMessage", ann.player), 0);
    EXPECT_EQ(Say(ann, "members only", "/chat/setClanMessage"), 0);
    EXPECT_EQ(Say(eve, "hello", "/chat/setFriendMessage", bob.player), 1000);
    EXPECT_EQ(Say(eve, "hello", "/chat/setClanMessage"), 4002);

    // With a friend's id the whole conversation comes, newest first. Without one, only the latest
    // message of each conversation does.
    EXPECT_THAT(Texts(Poll(bob, "friends", 0, ann.player)["messages"][0]), ElementsAre("second", "first"));
    EXPECT_THAT(Texts(Poll(bob, "friends")["messages"][0]), ElementsAre("second"));
    // Naming Ann doesn't open her conversation to Eve, who gets no entry at all instead of an
    // empty one.
    EXPECT_EQ(Poll(eve, "friends", 0, ann.player)["messages"].Size(), 0u);
    EXPECT_THAT(Texts(Poll(eve, "clan")), IsEmpty());
    EXPECT_THAT(Country(eve), IsEmpty());
}

TEST_F(SocialTest, ANewFriendshipEndsABlock) {
    Befriend(ann, bob);
    About(ann, "/chat/blacklist/add", bob);
    Say(bob, "hello?", "/chat/setFriendMessage", ann.player);
    // The block works when Ann reads: Bob's message is kept, and it turns up below once the block
    // has ended.
    EXPECT_THAT(Texts(Poll(ann, "friends")["messages"][0]), IsEmpty());
    About(ann, "/player/removeFriend", bob);
    // Ann asks Bob again after she blocked him, and this act of her own is what ends the block.
    Befriend(ann, bob);
    EXPECT_THAT(Texts(Poll(ann, "friends")["messages"][0]), ElementsAre("hello?"));

    // Here her request is older than the block, and the later acceptance is Eve's, so the block
    // must hold.
    About(ann, "/player/addFriend", eve);
    About(ann, "/chat/blacklist/add", eve);
    About(eve, "/player/acceptFriend", ann);
    EXPECT_EQ(Say(eve, "ha!", "/chat/setFriendMessage", ann.player), 0);
    EXPECT_THAT(Texts(Poll(ann, "friends", 0, eve.player)["messages"][0]), IsEmpty())
        << "whom she has blocked since she asked can't end that";

    // The reverse case: Eve blocks Bob while his request is open and then accepts it herself,
    // which ends her block.
    About(bob, "/player/addFriend", eve);
    About(eve, "/chat/blacklist/add", bob);
    About(eve, "/player/acceptFriend", bob);
    EXPECT_EQ(Say(bob, "thanks", "/chat/setFriendMessage", eve.player), 0);
    EXPECT_THAT(Texts(Poll(eve, "friends", 0, bob.player)["messages"][0]), ElementsAre("thanks"));
}

TEST_F(SocialTest, WhoeverHidesHisFlagShowsItNowhere) {
    server->Run([&](Call& call) { call.PlayerById(ann.player).SetState("country", "DE"); });
    // Asks the server anew at each use, so the same expression shows the record before and after
    // the change.
    const auto record = [&] { return About(bob, "/player/info", ann)["player"]; };
    EXPECT_NE(record()["countryCode"].ToText(), "");
    EXPECT_TRUE(record().Has("country"));
    // The code stays in the record as an empty text, while the other field is gone altogether.
    Give(ann, "HideMyFlag", true);
    EXPECT_EQ(record()["countryCode"].ToText(), "");
    EXPECT_FALSE(record().Has("country"));
}

TEST_F(SocialTest, OnlyAModeratorBansAndTheBanEnds) {
    EXPECT_EQ(About(eve, "/player/chatBan", bob)["error"].ToInt(), 1000);
    ChangeCatalogue("social.json", engine::Format(R"({{"moderators": [{0}]}})", ann.player));
    // Bob's client still has the address from before the catalogue was changed; Ann's has the
    // current one.
    bob.url = ann.url;
    EXPECT_EQ(ann.Ask("/options/load")["playerPrivilege"].ToInt(), 1);
    EXPECT_EQ(About(ann, "/player/chatBan", bob)["status"].ToInt(), 1);
    // The response names the moment when the ban ends, not how long it lasts.
    EXPECT_EQ(bob.Ask("/chat/setMessage", {{"message", "rude"}})["ban"].ToDouble(), now + 3600);
    // This is exactly the end of the ban, and Bob may already write again. His message from before
    // was dropped, not held back, so only the later one shows.
    now += 3600;
    Say(bob, "sorry");
    EXPECT_EQ(Poll(bob, "country")["ban"].ToInt(), 0);
    EXPECT_THAT(Country(ann), ElementsAre("sorry"));
}

TEST_F(SocialTest, AClanIsFoundedJoinedHandedOverAndDissolved) {
    EXPECT_THAT(Found(ann, "Foxes & \"Co\"", "<script>x</script>"), HasSubstr("Foxes &#38; &#34;Co&#34;"));
    // Names that differ only in case count as the same. The refused form comes back with what Bob
    // entered, escaped like everything else.
    EXPECT_THAT(
        Found(bob, "FOXES & \"co\"", "Run"),
        AllOf(HasSubstr("This name is taken."), HasSubstr("value=\"FOXES &#38;"), HasSubstr("\"Run\"")));
    // What was searched for and what a clan's founder wrote both end up in the page, so both must
    // be escaped. After the loop the browser holds the result for "fox", with Ann's slogan in it.
    for (const char* query : {"%22%3E%3Cscript%3E", "fox"})
        EXPECT_THAT(bob.OpenPage(std::string("/public/profile/searchClans/") + query),
                    Not(HasSubstr("<script")));
    EXPECT_THAT(bob.browser.page, HasSubstr("&#60;script&#62;x"));

    const Value request = RequestTo(ann, bob);
    Found(eve, "Wolves");
    EXPECT_EQ(Approve(bob, request), 5008);
    EXPECT_EQ(Approve(eve, request), 1000) << "she commands another clan";
    EXPECT_EQ(Approve(ann, request), 0);
    // Bob learns that he was taken in from his next request, whatever it is about. The change is
    // handed over once, so the same request brings none the second time.
    const Value joined = bob.Ask("/statistics/friends")["profileChanges"]["ClanInfo"];
    EXPECT_EQ(joined["rank"].ToText(), "Fighter");
    EXPECT_EQ(joined["membersCount"].ToInt(), 2);
    EXPECT_FALSE(bob.Ask("/statistics/friends").Has("profileChanges"));

    const SignedClient::Fields leave{{"action", "leave"}, {"id", std::to_string(joined["id"].ToLong())}};
    // The commander leaves first and Bob, the only one left, takes her place. When he leaves as
    // well, the clan is gone.
    ann.SubmitPage("/public/profile/myClan", leave);
    EXPECT_EQ(ann.Profile()["ClanInfo"].Size(), 0u);
    EXPECT_EQ(bob.Profile()["ClanInfo"]["rank"].ToText(), "Commander");
    EXPECT_THAT(bob.SubmitPage("/public/profile/myClan", leave), Not(HasSubstr("Foxes")));
}

TEST_F(SocialTest, AClanBelongsToItsCommanderAndThenToItsLongestServingMember) {
    SignedClient dan = NewClient();
    Give(dan, "Experience", 50'000);
    // The clock moves after each approval, so Eve has served 10 seconds longer than Bob and is
    // next in line.
    const auto joinAnn = [&](SignedClient& who) {
        ASSERT_EQ(Approve(ann, RequestTo(ann, who)), 0);
        now += 10;
    };
    // Starts from the page for leaving, which a plain member can open too, and sends a dismissal
    // from there. So the server's own check is tested, not which buttons a page shows.
    const auto dismiss = [&](SignedClient& who, const SignedClient& member) {
        const SignedClient::Fields fields{{"action", "dismiss"}, {"id", std::to_string(member.player)}};
        OpenClanPage(who, "leave");
        who.browser.Forge(fields);
    };
    // Clans are numbered in the order of their founding, so Foxes is 1 and Wolves is 2; 0 means no
    // clan.
    const auto clanOf = [](SignedClient& who) { return who.Profile()["ClanInfo"]["id"].ToInt(); };
    Found(ann, "Foxes");
    joinAnn(eve);
    joinAnn(bob);
    Found(dan, "Wolves");
    // Dan commands, but another clan; Bob is in the right clan, but doesn't command it.
    for (SignedClient* other : {&dan, &bob})
        dismiss(*other, eve);
    EXPECT_EQ(clanOf(eve), 1) << "only her own commander may";

    const SignedClient::Fields leaveFoxes{{"action", "leave"}, {"id", "1"}};
    OpenClanPage(bob, "leave");
    // A copy of the browser keeps the page as it was while Bob was still one of the Foxes. It is
    // submitted only after he has joined the Wolves, and the clan's id in the form must keep him
    // from leaving those.
    Browser formerPage = bob.browser;
    ann.SubmitPage("/public/profile/myClan", leaveFoxes);
    EXPECT_EQ(eve.Profile()["ClanInfo"]["rank"].ToText(), "Commander");
    dismiss(eve, bob);
    EXPECT_EQ(clanOf(bob), 0);
    ASSERT_EQ(Approve(dan, RequestTo(dan, bob)), 0);
    formerPage.Submit(leaveFoxes);
    EXPECT_EQ(clanOf(bob), 2) << "the page was about his former clan";
}

TEST_F(SocialTest, AClanTakesNoMoreThanItsMaximum) {
    // The founder counts as a member, so there is a place for just one more.
    ChangeOption("\"maxMembers\": 20", "\"maxMembers\": 2");
    Found(ann, "Foxes");
    RequestTo(ann, bob);
    RequestTo(ann, eve);
    // Both requests are fetched before the first is approved, so that the second still has an id
    // to approve once the clan is full.
    const Value requests = Poll(ann, "clan")["requests"];
    EXPECT_EQ(Approve(ann, requests[0]), 0);
    EXPECT_EQ(Approve(ann, requests[1]), 5004) << "both applied while there was a place";
    EXPECT_EQ(ann.Profile()["ClanInfo"]["membersCount"].ToInt(), 2);
}

TEST_F(SocialTest, APageBelongsToWhomTheGameLoggedIn) {
    Found(ann, "Foxes");
    const std::string page = bob.OpenPage("/public/profile/searchClans/fox");
    const std::string address = bob.browser.url;
    EXPECT_EQ(address, bob.url + "/public/profile/searchClans/fox") << "the token is no part of it";
    EXPECT_THAT(bob.browser.cookie, HasSubstr(bob.token));
    EXPECT_THAT(bob.browser.cookieAttributes, AllOf(HasSubstr("HttpOnly"), HasSubstr("SameSite=Lax")));

    // Without a session the search still works, but the page has no form and no button to apply.
    Browser stranger;
    stranger.Open(address);
    EXPECT_THAT(stranger.page, AllOf(HasSubstr("Foxes"), Not(HasSubstr("post")), Not(HasSubstr("Recruit"))));
    for (const char* own : {"", "myClan"}) {
        stranger.Open(bob.url + "/public/profile/" + own);
        EXPECT_EQ(stranger.status, 403) << own;
    }
    // Others on Bob's machine can read the address that his game gives to the browser.
    const auto link = [&] {
        return bob.url +
               "/public/profile/?token=" + std::string(bob.Ask("/player/pageToken")["token"].ToText());
    };
    // Two links with a token each: one is opened at once, the other is left to grow old.
    const std::string used = link(), old = link();
    Browser another;
    another.Open(used);
    EXPECT_EQ(another.status, 200);
    now += 61;
    // The first link has been opened before, the second is merely 61 seconds old, and the third
    // has the session's token where a page token belongs. None may give the browser a cookie.
    for (const std::string& invalid : {used, old, bob.url + "/public/profile/?token=" + bob.token}) {
        stranger.Open(invalid);
        EXPECT_EQ(stranger.status, 403) << invalid;
        EXPECT_THAT(stranger.page, HasSubstr("no longer valid"));
        EXPECT_EQ(stranger.cookie, "");
    }

    // The game opens a page for Eve in the same browser: Bob's page is still open in another window.
    Browser window = bob.browser;
    // Windows of one browser share their cookies, so Bob's open page is now sent with Eve's
    // session. The form must not act for her unseen; it comes back as out of date, and a second
    // press then applies for Eve.
    window.cookie = "session=" + eve.token;
    const SignedClient::Fields apply{{"action", "apply"}, {"id", "1"}};
    window.Submit(apply);
    EXPECT_THAT(window.page, HasSubstr("out of date"));
    // A form of another site has no token at all; the browser may add the cookie.
    engine::WebForm form;
    for (const auto& [name, value] : apply)
        form.Add(name, value);
    auto forged = engine::WebRequest::Post(address, form);
    forged.SetHeader("Cookie", bob.browser.cookie);
    forged.Send();
    while (!forged.IsDone())
        engine::WaitForWeb(1);
    // The answer is a redirect, as after a valid form, so only the clan's empty list of requests
    // proves that nothing was done.
    EXPECT_EQ(forged.Status(), 303);
    EXPECT_EQ(Poll(ann, "clan")["requests"].Size(), 0u);

    window.Submit(apply);
    EXPECT_EQ(Poll(ann, "clan")["requests"][0]["id"].ToLong(), eve.player);

    // The game was started again meanwhile. What was entered is still there.
    OpenClanPage(bob, "found");
    window = bob.browser;
    // Starting again gives Bob a new token, while the copied window still shows a form of the
    // earlier session.
    ASSERT_TRUE(bob.Start());
    window.cookie = "session=" + bob.token;
    const SignedClient::Fields found{
        {"action", "found"}, {"name", "Badgers"}, {"slogan", "Dig"}, {"emblem", "3"}};
    window.Submit(found);
    EXPECT_THAT(window.page, AllOf(HasSubstr("out of date"), HasSubstr("\"Badgers\""), HasSubstr("\"Dig\"")));
    // The page that came back has a form of the new session, so the same press works now.
    window.Submit(found);
    EXPECT_EQ(bob.Profile()["ClanInfo"]["name"].ToText(), "Badgers");
}

TEST_F(SocialTest, APageStaysAsItWasAndASecondClickDoesNothing) {
    Found(ann, "Steel Wolves");
    Found(eve, "Foxes");
    const SignedClient::Fields apply{{"action", "apply"}, {"id", "1"}};
    bob.OpenPage("/public/profile/searchClans");
    bob.browser.Open(bob.browser.url + "?name=steel+wolves+");  // with a blank at its end
    // Copied before the first press, so both windows hold the same form.
    Browser secondClick = bob.browser;
    bob.browser.Submit(apply);
    secondClick.Submit(apply);
    // Both must show the result within the same search, hence no Foxes, and the late press must
    // not bring up a notice.
    for (const Browser* browser : {&bob.browser, &secondClick})
        EXPECT_THAT(browser->page,
                    AllOf(HasSubstr("Applied"), Not(HasSubstr("Foxes")), Not(HasSubstr("notice\""))));

    ann.OpenPage("/public/profile/myClan");
    // The id is that of the request when approving and that of the player when dismissing. The
    // page is copied before the first press, so the second one repeats something already done.
    const auto pressTwice = [&](const std::string& query, const char* action, std::int64_t id) {
        ann.browser.Open(ann.url + "/public/profile/myClan" + query);
        secondClick = ann.browser;
        for (Browser* browser : {&ann.browser, &secondClick})
            browser->Submit({{"action", action}, {"id", std::to_string(id)}});
        EXPECT_THAT(secondClick.page, Not(HasSubstr("notice\""))) << action;
    };
    pressTwice("", "approve", Poll(ann, "clan")["requests"][0]["requestId"].ToLong());
    EXPECT_EQ(bob.Profile()["ClanInfo"]["id"].ToInt(), 1);
    pressTwice("?action=dismiss&id=" + std::to_string(bob.player), "dismiss", bob.player);
    EXPECT_EQ(bob.Profile()["ClanInfo"].Size(), 0u);
}

TEST_F(SocialTest, APlatoonIsPaidOnceBelongsToFriendsAndExpires) {
    const auto create = [](SignedClient& who, const char* map = "scnb_vl2_1") {
        return who.Ask("/platoons/add/platoon", {{"mapName", map}});
    };
    EXPECT_EQ(create(ann)["error"].ToInt(), 1000) << "without a friend";
    Befriend(ann, bob);
    for (const char* map : {"", "random_map", "LoadingScene"})
        EXPECT_EQ(create(ann, map)["error"].ToInt(), 1000) << map;
    const Value changes = create(ann)["profileChanges"];
    ASSERT_EQ(changes["Platoons"].Size(), 1u);
    // A second platoon is refused while the first exists, and the refusal costs nothing: the
    // silver below is what one payment leaves.
    EXPECT_EQ(create(ann)["error"].ToInt(), 1000);
    EXPECT_EQ(Has("Silver"), 700);

    EXPECT_EQ(bob.Ask("/platoons/get/list")["profileChanges"]["Platoons"][0]["player"]["id"].ToLong(),
              ann.player);
    // The general list shows the platoon to everyone, but only a friend gets it among the changes
    // to his profile.
    const Value stranger = eve.Ask("/platoons/get/list");
    EXPECT_EQ(stranger["platoons"].Size(), 1u);
    EXPECT_FALSE(stranger["profileChanges"].Has("Platoons"));

    // At the very second of its end the platoon is gone. Bob gets an empty list and not a missing
    // one, which tells his client to remove it.
    now = changes["Platoons"][0]["expirationTime"].ToDouble();
    EXPECT_EQ(bob.Ask("/platoons/get/list")["profileChanges"]["Platoons"], Value::List());
}

TEST_F(SocialTest, ABroadcastReachesItsChannelsOnceUnderTheRealName) {
    Befriend(ann, bob);
    SignedClient late = NewClient();
    const auto received = [](SignedClient& who) {
        return who.Ask("/statistics/friends")["profileChanges"]["BroadcastMessages"];
    };
    // Channel 1 is named twice, yet Bob gets one message per room. The id and the nickname in the
    // payload are false, and the server puts Ann's own in their place.
    ann.Ask("/messenger/broadcast", {{"actionArea", "0"},
                                     {"channels", "[0,1,1,2,9]"},
                                     {"payload", R"({"uid":"a","playerId":99,"playerNickName":"Admin"})"}});
    About(eve, "/player/info", bob);  // loading him must not use it up

    const Value forBob = received(bob);
    EXPECT_EQ(forBob["country"].Size(), 1u);
    ASSERT_EQ(forBob["friends"].Size(), 1u);
    const Value payload = engine::ParseJson(forBob["friends"][0]["payload"].ToText());
    EXPECT_EQ(payload["playerId"].ToLong(), ann.player);
    EXPECT_EQ(payload["playerNickName"], ann.Profile()["NickName"]);
    // Reading hands the messages over, so a second request has none. The sender doesn't get her
    // own.
    EXPECT_TRUE(received(bob).IsNone());
    EXPECT_TRUE(received(ann).IsNone());
    now += 1000;
    // This player existed when the message was sent but asks only 1000 seconds later, when it is
    // no longer delivered.
    EXPECT_TRUE(received(late).IsNone());
}

TEST_F(SocialTest, OthersSeeTheTotalsThatTheServerCounted) {
    const Value battle = Begin("room");
    now += 120;
    // Two hits in three shots make 66.7, rounded to 67. With the 90 shots of the machine gun
    // counted as well it would be about 2.
    Report(battle,
           {Event(0, "kill"), Event(1, "death"),
            R"({"path":"/battle/end","eventId":2,"stats":{"shoots":3,"hits":2,"shootsMachinegun":90}})"});
    const Value info = About(bob, "/player/info", ann)["player"];
    EXPECT_EQ(info["battleStats"]["totalFrags"].ToInt(), 1);
    EXPECT_EQ(info["battleStats"]["overralAccuracy"].ToInt(), 67) << "the gun's, as he sees it himself";
    EXPECT_EQ(info["battleStats"]["battlesCount"].ToInt(), 0) << "he left it, so he doesn't count it either";
    EXPECT_EQ(info["tanks"][0].ToInt(), 1);
    EXPECT_THAT(engine::WriteJson(info), Not(HasSubstr("Silver")));
}
