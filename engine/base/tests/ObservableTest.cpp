/*
 * Checks how streams, observables and observable lists inform their subscribers, also when a
 * handler ends a subscription, adds one, throws or destroys the stream. Each Subscription is kept
 * in a variable while its handler is needed, even if nothing reads it again. Batched messages wait
 * until FlushBatchedChanges is called.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/Observable.h"

using namespace engine;
using testing::ElementsAre;

TEST(Stream, NotifiesSubscribersInOrderUntilTheyUnsubscribe) {
    Stream<int> stream;
    std::vector<std::string> received;
    const auto receive = [&](std::string name) {
        // The handler runs after this call has returned, so it keeps its own copy of name.
        return [&received, name](int message) { received.push_back(name + std::to_string(message)); };
    };
    Subscription a = stream.Subscribe(receive("a"));
    // a has received 1 by the time it is ended, and the error does not keep d from its message.
    Subscription b = stream.Subscribe([&](int) { a.End(), throw Error("b fails"); });
    Subscription late;
    const Subscription c = stream.Subscribe([&](int) {
        // Subscribes only once, while 1 is being sent, so late starts with 2 and comes after d.
        if (!late) late = stream.Subscribe(receive("late"));
    });
    const Subscription d = stream.Subscribe(receive("d"));
    stream.Send(1);
    stream.Send(2);
    EXPECT_THAT(received, ElementsAre("a1", "d1", "d2", "late2"));
    stream.Close();
    stream.Send(3);
    EXPECT_EQ(received.size(), 4u);
}

TEST(Stream, MayBeDestroyedDuringANotificationAndBeforeItsSubscriptions) {
    auto stream = std::make_unique<Stream<int>>();
    int received = 0;
    Subscription own;
    // The handler ends own, so the variable has to exist before the subscription is assigned to
    // it.
    own = stream->Subscribe([&, keep = std::make_shared<int>(5)](int) {
        own.End();
        received = *keep;  // still there, though the subscription has ended
    });
    // Destroys the stream in the middle of Send, so the next subscriber is no longer called and
    // received stays 5. The subscriptions then outlive their stream.
    const Subscription other = stream->Subscribe([&](int) { stream.reset(); });
    const Subscription never = stream->Subscribe([&](int) { received = -1; });
    stream->Send(1);
    EXPECT_EQ(received, 5);
}

TEST(Stream, BatchesMessagesUntilTheEndOfTheFrame) {
    Stream<std::string> a, b;
    std::vector<std::string> received;
    const Subscription fromB =
        b.SubscribeBatched([&](const std::string& name) { received.push_back("b." + name); });
    Subscription fromA = a.SubscribeBatched([&](const std::string& name) {
        received.push_back("a." + name);
        if (name == "Y") b.Send("Later");
        if (name == "Fail") throw Error("an update fails");
        if (name == "End") fromA.End();
    });
    for (const char* name : {"X", "Y", "X"})
        a.Send(name);
    b.Send("Z");
    EXPECT_TRUE(received.empty());
    FlushBatchedChanges();
    // Equal messages are not merged, so X arrives twice. Later is sent to b during this flush and
    // therefore waits for the next one.
    EXPECT_THAT(received, ElementsAre("a.X", "a.Y", "a.X", "b.Z"));

    received.clear();
    for (const char* name : {"Fail", "Lost"})
        a.Send(name);
    FlushBatchedChanges();
    // The error drops the rest of the batch, so Lost never arrives, but the subscription stays and
    // receives End below.
    EXPECT_THAT(received, ElementsAre("b.Later", "a.Fail"));

    received.clear();
    for (const char* name : {"End", "Lost"})
        a.Send(name);
    FlushBatchedChanges();
    a.Send("Lost");
    FlushBatchedChanges();
    // Ending the subscription drops the rest of its batch as well as what is sent afterwards.
    EXPECT_THAT(received, ElementsAre("a.End"));
}

TEST(Observable, NotifiesOfItsValueAtOnceAndThenOfEachChange) {
    Observable<int> value = 3;
    std::vector<int> received;
    const Subscription subscription = value.Subscribe([&](int now) { received.push_back(now); });
    // The value is already 3, so this is no change and nobody is told.
    value.Set(3);
    value.Set(4);
    // Assignment takes over the value and keeps the subscribers of the target, so 5 is reported.
    value = Observable<int>(5);
    EXPECT_THAT(received, ElementsAre(3, 4, 5));
    // A copy has the value but not the subscribers, so setting it to 6 reaches no one.
    Observable<int> copy = value;
    copy.Set(6);
    EXPECT_EQ(received.size(), 3u);
}

TEST(ObservableList, NotifiesOfAdditionsAndRemovals) {
    ObservableList<std::string> list({"a"});
    std::vector<std::string> received;
    const AnyObservableList& seen = list;
    const Subscription subscription = seen.Subscribe([&](const ListChange& change) {
        // The item comes untyped and has to be cast to the item type of the list. It is null when
        // the list is cleared.
        const auto* item = static_cast<const std::string*>(change.item);
        received.push_back(std::string(NameOf(change.kind)) + std::to_string(change.index) +
                           (item ? *item : ""));
    });
    list.Add("b");
    list.Insert(1, "c");
    EXPECT_TRUE(list.Remove("a"));
    EXPECT_FALSE(list.Remove("a"));
    EXPECT_THAT(list.Items(), ElementsAre("c", "b"));
    list.Clear();
    list.Clear();
    // Subscribing reports the item already there, which gives Added0a. Removing a missing item and
    // clearing an empty list report nothing.
    EXPECT_THAT(received, ElementsAre("Added0a", "Added1b", "Added1c", "Removed0a", "Cleared0"));
    EXPECT_EQ(seen.ItemType().type, typeid(std::string));
}

TEST(ObservableList, MayChangeDuringANotification) {
    ObservableList<std::string> list;
    std::vector<std::string> received;
    // Adding within a notification can move the items of the list while the outer change is still
    // being reported. The texts are long so that a pointer to a moved item would not go unnoticed.
    const Subscription fills = list.Subscribe([&](const ListChange&) {
        if (list.Size() < 3) list.Add("another text that is too long to stand in the list itself");
    });
    const Subscription receives = list.Subscribe(
        [&](const ListChange& change) { received.push_back(*static_cast<const std::string*>(change.item)); });
    list.Add("one that has to be kept elsewhere as well");
    // The nested additions reach the second subscriber before the outer one does, so the first
    // text is the last to arrive and has to be intact.
    EXPECT_EQ(received.back(), "one that has to be kept elsewhere as well");
}
