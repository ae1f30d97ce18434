#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/Observable.h"

using namespace engine;
using testing::ElementsAre;

TEST(Stream, TellsSubscribersInTheirOrderUntilTheyEnd) {
    Stream<int> stream;
    std::vector<std::string> heard;
    const auto hear = [&](std::string name) {
        return [&heard, name](int news) { heard.push_back(name + std::to_string(news)); };
    };
    Subscription a = stream.Subscribe(hear("a"));
    Subscription b = stream.Subscribe([&](int) { a.End(), throw Error("b fails"); });
    Subscription late;
    const Subscription c = stream.Subscribe([&](int) {
        if (!late) late = stream.Subscribe(hear("late"));
    });
    const Subscription d = stream.Subscribe(hear("d"));
    stream.Send(1);
    stream.Send(2);
    EXPECT_THAT(heard, ElementsAre("a1", "d1", "d2", "late2"));
    stream.Close();
    stream.Send(3);
    EXPECT_EQ(heard.size(), 4u);
}

TEST(Stream, MayEndWithinItsOwnNewsAndBeforeItsSubscriptions) {
    auto stream = std::make_unique<Stream<int>>();
    int heard = 0;
    Subscription own;
    own = stream->Subscribe([&, keep = std::make_shared<int>(5)](int) {
        own.End();
        heard = *keep;  // still there, though the subscription has ended
    });
    const Subscription other = stream->Subscribe([&](int) { stream.reset(); });
    const Subscription never = stream->Subscribe([&](int) { heard = -1; });
    stream->Send(1);
    EXPECT_EQ(heard, 5);
}

TEST(Stream, GathersNewsUntilTheEndOfTheFrame) {
    Stream<std::string> a, b;
    std::vector<std::string> heard;
    const Subscription fromB =
        b.SubscribeBatched([&](const std::string& name) { heard.push_back("b." + name); });
    Subscription fromA = a.SubscribeBatched([&](const std::string& name) {
        heard.push_back("a." + name);
        if (name == "Y") b.Send("Later");
        if (name == "Fail") throw Error("an update fails");
        if (name == "End") fromA.End();
    });
    for (const char* name : {"X", "Y", "X"})
        a.Send(name);
    b.Send("Z");
    EXPECT_TRUE(heard.empty());
    FlushBatchedChanges();
    EXPECT_THAT(heard, ElementsAre("a.X", "a.Y", "a.X", "b.Z"));

    heard.clear();
    for (const char* name : {"Fail", "Lost"})
        a.Send(name);
    FlushBatchedChanges();
    EXPECT_THAT(heard, ElementsAre("b.Later", "a.Fail"));

    heard.clear();
    for (const char* name : {"End", "Lost"})
        a.Send(name);
    FlushBatchedChanges();
    a.Send("Lost");
    FlushBatchedChanges();
    EXPECT_THAT(heard, ElementsAre("a.End"));
}

TEST(Observable, TellsItsValueAtOnceAndThenEveryOtherOne) {
    Observable<int> value = 3;
    std::vector<int> heard;
    const Subscription subscription = value.Subscribe([&](int now) { heard.push_back(now); });
    value.Set(3);
    value.Set(4);
    value = Observable<int>(5);
    EXPECT_THAT(heard, ElementsAre(3, 4, 5));
    Observable<int> copy = value;
    copy.Set(6);
    EXPECT_EQ(heard.size(), 3u);
}

TEST(ObservableList, TellsWhatCameAndWent) {
    ObservableList<std::string> list({"a"});
    std::vector<std::string> heard;
    const AnyObservableList& seen = list;
    const Subscription subscription = seen.Subscribe([&](const ListChange& change) {
        const auto* item = static_cast<const std::string*>(change.item);
        heard.push_back(std::string(NameOf(change.kind)) + std::to_string(change.index) +
                        (item ? *item : ""));
    });
    list.Add("b");
    list.Insert(1, "c");
    EXPECT_TRUE(list.Remove("a"));
    EXPECT_FALSE(list.Remove("a"));
    EXPECT_THAT(list.Items(), ElementsAre("c", "b"));
    list.Clear();
    list.Clear();
    EXPECT_THAT(heard, ElementsAre("Added0a", "Added1b", "Added1c", "Removed0a", "Cleared0"));
    EXPECT_EQ(seen.ItemType().type, typeid(std::string));
}

TEST(ObservableList, MayChangeWhileItTells) {
    ObservableList<std::string> list;
    std::vector<std::string> heard;
    const Subscription fills = list.Subscribe([&](const ListChange&) {
        if (list.Size() < 3) list.Add("another text that is too long to stand in the list itself");
    });
    const Subscription hears = list.Subscribe(
        [&](const ListChange& change) { heard.push_back(*static_cast<const std::string*>(change.item)); });
    list.Add("one that has to be kept elsewhere as well");
    EXPECT_EQ(heard.back(), "one that has to be kept elsewhere as well");
}
