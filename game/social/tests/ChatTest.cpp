// The chat window of the real hangar, fed with responses that the test makes up.
#include <gmock/gmock.h>

#include "engine/input/Devices.h"
#include "engine/interface/UIRect.h"
#include "game/model/GameData.h"
#include "game/playtest/Playtest.h"
#include "game/playtest/Screen.h"
#include "game/social/chat/ChatController.h"
#include "game/social/helpcalls/HelpCallController.h"

using engine::Value;
using testing::ElementsAre;
using testing::HasSubstr;
using VQ::Models::ChatRoom;

namespace {

// SetUp leaves the chat open with at least one row on display. The helpers hand data straight to
// the controllers, bypassing the server, while the scripts and Lines check what appears on screen.
struct ChatTest : testing::Test {
    playtest::Playtest test;

    void SetUp() override { test.Run("level 5\nstart\ncrowd 2\nrestart\ntap Chat\nwait MessageRow"); }

    static double Now() { return GameData::CorrectedCurrentTimeStamp(); }
    static Value Message(int id, std::string_view text, double time) {
        return Value::Table(
            {{"id", 2}, {"nickName", "Bob"}, {"messageId", id}, {"message", text}, {"createTime", time}});
    }
    static void ReceiveCountry(const Value& messages) {
        // The key "messages" occurs at two levels: the outer one maps room keys to rooms, the
        // inner one is the list of a single room.
        const Value room = Value::Table({{"country", Value::Table({{"messages", messages}})}});
        ChatController::Instance->ChatDataReceived(Value::Table({{"messages", room}}), ChatRoom::Country);
    }
    /// Newest first.
    std::vector<std::string> Lines() {
        // The rows are read from the scene, so the game has to run for a moment before new data
        // shows.
        test.Run("wait 0.1");
        std::vector<std::string> lines;
        for (const engine::SceneObject* row : playtest::FindElements("Country/*Row"))
            lines.push_back(playtest::TextOf(*row));
        return lines;
    }
    void ReceiveCall(double expiry, SenderArea area = SenderArea::Country) {
        // Room and caller are the same in each call, so that repeated calls concern one and the
        // same request for help.
        auto caller =
            VQ::Models::Player::Create(2, "Bob", 0, SocialPlatform::Undefined, "", 0, false, std::nullopt);
        test.Host().Get<HelpCallController>().HandleNewHelpCall(
            std::make_shared<HelpCall>("room", 1401, 1, 1, expiry, 1, 0, caller), area);
    }
};

}  // namespace

TEST_F(ChatTest, OverlappingResponsesShowEachMessageOnceAndOldOnesMakeWay) {
    ReceiveCountry(Value::List({Message(10, "first", Now()), Message(11, "second", Now())}));
    ReceiveCountry(Value::List({Message(11, "second", Now()), Message(12, "third", Now())}));
    // Message 11 is in both responses but has one row. The two rows without an expected text were
    // there before the test's own messages.
    EXPECT_THAT(Lines(), ElementsAre(HasSubstr("third"), HasSubstr("second"), HasSubstr("first"), testing::_,
                                     testing::_));

    Value flood = Value::List();
    // 150 messages with ids 100 to 249 arrive and 100 rows may stay: 150 to 249. The three from
    // above have to go as well.
    for (int id = 100; id < 250; ++id)
        flood.Add(Message(id, engine::Format("line {0}", id), Now()));
    ReceiveCountry(flood);
    test.Run("wait 2");
    const std::vector<std::string> lines = Lines();
    ASSERT_EQ(lines.size(), 100u);
    EXPECT_THAT(lines.front(), HasSubstr("line 249"));
    EXPECT_THAT(lines.back(), HasSubstr("line 150"));
}

TEST_F(ChatTest, ALateResponseOfTheFormerClanIsDropped) {
    test.Host().maxWebWait = 0.02;
    test.Run(R"(
        web /public/profile/myClan action found name "Foxes" emblem 2
        tap ClanTab
        wait text:ClanTab/Text = "Clan: Foxes"
        tap Input
        type "For foxes"
        press Return
        wait Clan/"For foxes"
        restart
    )");
    // From here on answers are held back, so the request for the Foxes' room is still open when
    // the player changes clans.
    test.GetServers().Inject(Fault::LateResponse);
    test.Run(R"(
        tap Chat
        tap ClanTab
        wait 1
        expect no MessageRow
        web /public/profile/myClan action leave id 1
        web /public/profile/myClan action found name "Wolves" emblem 2
        wait text:ClanTab/Text = "Clan: Wolves"
    )");
    test.GetServers().Inject(Fault::None);
    // The second of waiting gives the late answer time to arrive; checked at once, the test would
    // pass without having tried anything.
    test.Run("wait 1\nexpect no Clan/\"For foxes\"");
}

TEST_F(ChatTest, ALateRecordDoesNotReplaceTheNextPlayers) {
    test.Host().maxWebWait = 0.02;
    test.Run("tap Country/\"Recruit 3\"");
    test.GetServers().Inject(Fault::LateResponse);
    // The empty name shows that the record of Recruit 3 is still under way when his window closes
    // and that of Recruit 2 opens.
    test.Run(R"(
        tap ChatMenu/Info
        wait window = PlayerInfoWindow
        wait 0.5
        expect text:Panel/Name = ""
        press Escape
        wait window = ChatWindow
        tap Country/"Recruit 2"
        tap ChatMenu/Info
        wait text:Panel/Name = "Recruit 2"
    )");
    test.GetServers().Inject(Fault::None);
    // The name was right before the delayed record could arrive, and has to be right afterwards
    // too.
    test.Run("wait 1\nexpect text:Panel/Name = \"Recruit 2\"");
}

TEST_F(ChatTest, ASecondReturnSendsAMessageOnce) {
    test.Host().maxWebWait = 0.02;
    test.GetServers().Inject(Fault::LateResponse);
    // The second Return follows at once and the third half a second later, both while the answer
    // to the first is delayed.
    test.Run("tap Input\ntype \"Once\"\npress Return\npress Return\nwait 0.5\npress Return");
    test.GetServers().Inject(Fault::None);
    // A duplicate might come in later than the first row, hence the further wait before counting.
    test.Run(
        "wait Country/\"Once\"\nwait 6\nexpect count:Country/\"Once\" = 1\nexpect text:Input/Text = \"\"");
}

TEST_F(ChatTest, AWordThatIsStillComposedIsSentToo) {
    test.Run("tap Input\ntype \"see you \"");
    // Composed text is what an input method still holds open. Send is tapped without finishing it,
    // and the word must go out with the typed part.
    engine::Devices::Get().Compose("tomorrow");
    test.Run("wait 0.1\ntap Send\nwait Country/\"see you tomorrow\"\nexpect text:Input/Text = \"\"");
}

TEST_F(ChatTest, TheNextMessageMayBeginInTheFrameThatSendsOne) {
    test.Run("tap Input");
    engine::Devices& devices = engine::Devices::Get();
    // No frame runs between these inputs, so the game meets them together. The text after Return
    // belongs to the next message: it must neither be sent with "Hello" nor be cleared with it.
    devices.Type("Hello");
    devices.Press(engine::Key::Return);
    devices.Type("Anybody?");
    test.Run("wait Country/\"Hello\"\nexpect text:Input/Text = \"Anybody?\"");
    devices.Release(engine::Key::Return);
}

TEST_F(ChatTest, AHelpCallIsShownOnceUntilItsLatestExpiryOrItsWithdrawal) {
    // After 6 seconds the first expiry of 3 has passed and the row stands by the second of 10,
    // though that came from another area. Another 6 seconds reach to 12, by when it has to be
    // gone.
    ReceiveCall(Now() + 3);
    ReceiveCall(Now() + 10, SenderArea::Friends);
    test.Run("wait 6\nexpect count:Country/HelpCallRow = 1\nwait no HelpCallRow within 6");

    ReceiveCall(Now() + 60);
    test.Run("wait HelpCallRow");
    // An expiry of 0 withdraws the call: the row vanishes within 0.1 seconds although 60 were
    // granted.
    ReceiveCall(0);
    test.Run("wait no HelpCallRow within 0.1");
}

TEST_F(ChatTest, TheFriendsPageKeepsItsOrderOverPollsAndShowsWhatIsNew) {
    // The 11 seconds leave time for polls, which must neither double the two rows nor swap them.
    // Recruit 2 is on the second row until "Latest" makes his conversation the newest and lifts
    // him to the first.
    test.Run(R"(
        tap FriendsTab
        wait count:FriendRow = 2
        wait 11
        expect count:FriendRow = 2
        expect text:FriendRow#1/Name = "Recruit 3"
        tap FriendRow#2
        tap Input
        type "Latest"
        press Return
        wait Friend/"Latest"
        tap FriendsTab
        wait FriendRow#1/"Latest"
        expect text:FriendRow#1/Name = "Recruit 2"
        expect count:FriendRow = 2
    )");
}

TEST_F(ChatTest, AFullMessageTakesNoMoreLettersAndKeepsItsLast) {
    const std::string full(100, '.');
    // The string constructor repeats a single char, but this letter takes two bytes in UTF-8,
    // hence the detour over dots. The result is 100 letters in 200 bytes, so a limit counted in
    // bytes would fail here.
    const std::string cyrillic = engine::ReplaceAll(full, ".", "я");
    // Home puts the cursor in front, where an inserted letter would push out the last one if the
    // field merely cut off the end.
    test.Run("tap Input\ntype \"" + cyrillic +
             "\"\npress Home\ntype \"ж\"\nwait 0.2\nexpect text:Input = \"" + cyrillic + "\"");
}

TEST_F(ChatTest, NewMessagesDontMoveTheOldOnesThatThePlayerReads) {
    test.Run("crowd 20\nrestart\ntap Chat\nwait 2\ndrag List 0 400\nwait 2");
    // The row is looked up at each call, so the measurement doesn't depend on the same object
    // surviving new messages or a change of window.
    const auto place = [] {
        return engine::UIRect::Of(*playtest::FindElements("Country/*Row/\"Recruit 15\"").at(0))->ScreenRect();
    };
    const engine::Rect before = place();
    ReceiveCountry(Value::List({Message(100, "first", Now()), Message(101, "second", Now())}));
    test.Run("wait Country/\"second\"\nwait 1");
    // Two rows have been added on the newer side; the row being read may shift by no more than 1.
    EXPECT_NEAR(place().y, before.y, 1);

    test.Run(
        "tap Country/*Row/\"Recruit 15\"\ntap Info\nwait window = PlayerInfoWindow\npress Escape\nwait 1");
    EXPECT_NEAR(place().y, before.y, 1) << "back from a player's record";
    // Opened anew from the main menu, the chat starts at the newest row instead: an empty answer
    // means that nothing keeps the first row from being tapped.
    test.Run("press Escape\nwait window = MainMenu\ntap Chat\nwait 1");
    EXPECT_EQ(playtest::WhyNotTappable(*playtest::FindElements("MessageRow").at(0)), "");
}

TEST_F(ChatTest, AnotherTabOpensAtItsNewestRow) {
    // The drag takes the country list away from its newest row. If the friends' list took over
    // that position, its first row would be out of reach.
    test.Run("crowd 20\nrestart\ntap Chat\nwait 2\ndrag List 0 600\ntap FriendsTab\nwait 1");
    EXPECT_EQ(playtest::WhyNotTappable(*playtest::FindElements("FriendRow").at(0)), "");
}
