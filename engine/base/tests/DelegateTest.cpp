/*
 * Checks what delegates, handles and events do when their objects are destroyed or their handlers
 * change in the middle of a call, and how enum values turn into names and back. The listeners at
 * the top are simple receivers that the tests bind by object and member pointer. Some handlers are
 * plain functions, which cannot capture anything, so they reach their state through static
 * variables that have to be set before the event is raised.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <memory>
#include <optional>

#include "engine/base/Delegate.h"
#include "engine/base/Enum.h"
#include "engine/base/Object.h"
#include "engine/base/tests/Allocations.h"

using namespace engine;

namespace {

// Next has no value of its own and follows Far, so it is 0x10 + 1 = 17.
ENGINE_ENUM(Flags, None = 0, First = 1 << 0, Second = 1 << 1, Both = First | Second, Far = 0x10, Next,
            Below = -1)

struct Listener : Object {
    void Receive(int message) { received.push_back(message); }
    virtual int Twice(int value) { return value * 2; }
    std::vector<int> received;
};
// Shows that a call bound through &Listener::Twice is still virtual: 3 gives 12 here, where the
// base would give 6.
struct Louder : Listener {
    int Twice(int value) override { return value * 4; }
};

struct ILocked {
    virtual ~ILocked() = default;
    virtual void OnLocked() = 0;
};
struct IClosed {
    virtual ~IClosed() = default;
    virtual void OnClosed() = 0;
};
struct Window : Object, ILocked, IClosed {
    void OnLocked() override {}
    void OnClosed() override {}
};

int Negative(int value) {
    return -value;
}

}  // namespace

TEST(Delegate, IsEqualWhenObjectAndOperationAre) {
    Louder a, b;
    const Delegate<int(int)> call = {&a, &Listener::Twice}, same = {&a, &Listener::Twice},
                             other = {&b, &Listener::Twice};
    EXPECT_TRUE(call == same);
    EXPECT_FALSE(call == other);
    EXPECT_EQ(call(3), 12);
    EXPECT_EQ(Delegate<int(int)>(&Negative)(3), -3);
    EXPECT_TRUE(Delegate<int(int)>(&Negative) == Delegate<int(int)>(&Negative));
    EXPECT_FALSE(Delegate<int(int)>());

    Window window;  // each is the first operation of its interface
    // Member pointers of two interfaces with the same layout can look alike, so equality has to
    // take in the interface as well.
    EXPECT_FALSE(Delegate<void()>(&window, &ILocked::OnLocked) ==
                 Delegate<void()>(&window, &IClosed::OnClosed));
}

TEST(Delegate, DoesNothingOnceItsObjectIsDestroyed) {
    std::optional<Louder> object(std::in_place);
    const Delegate<int(int)> call = {&*object, &Listener::Twice};
    const Handle<Listener> handle = *object;
    object.reset();
    EXPECT_EQ(call(3), 0);
    EXPECT_FALSE(call);
    // The handle equals null but still knows that it was set, which tells a destroyed object from
    // one that was never given.
    EXPECT_TRUE(handle == nullptr && !handle.IsUnset());
    EXPECT_THROW(handle->Twice(1), DanglingHandleError);
    // The new object has the address of the old one, so comparing addresses alone would bring the
    // old handle and delegate back to life.
    object.emplace();  // in the same memory
    EXPECT_FALSE(handle || call);
}

TEST(Event, HandlersCanBeAddedAndRemovedDuringACall) {
    static Event<int>* running;
    static Listener *first, *late;
    Listener a, b, c;
    Event<int> event;
    running = &event;
    first = &a;
    late = &c;
    event.Add(&a, &Listener::Receive);
    // Removes a after it has received 1, adds c, then throws. b still receives 1, and c joins only
    // with the next message. During 2 the removal finds nothing, and the second addition of c
    // comes too late for that call.
    event.Add(+[](int) {
        running->Remove(first, &Listener::Receive);
        running->Add(late, &Listener::Receive);
        throw Error("a handler fails");
    });
    event.Add(&b, &Listener::Receive);
    event(1);
    event(2);
    EXPECT_THAT(a.received, testing::ElementsAre(1));
    EXPECT_THAT(b.received, testing::ElementsAre(1, 2));
    EXPECT_THAT(c.received, testing::ElementsAre(2));
    event.Clear();
    EXPECT_TRUE(event.IsEmpty());
}

TEST(Event, DoesNotGrowWithDestroyedListenersWhileItIsNeverRaised) {
    Event<int> event;
    Listener survivor;
    event.Add(&survivor, &Listener::Receive);
    const auto addShortLived = [&](int count) {
        for (int i = 0; i < count; ++i) {
            Listener listener;
            event.Add(&listener, &Listener::Receive);
        }
    };
    // Lets the event reach its lasting size first, so that the next thousand listeners have to
    // reuse the places of destroyed ones.
    addShortLived(10);
    const long before = allocations;
    addShortLived(1000);
    EXPECT_EQ(allocations, before);
    event(7);
    EXPECT_EQ(survivor.received, std::vector{7});
}

TEST(Event, MayBeDestroyedByItsHandler) {
    static std::unique_ptr<Event<bool>> event;
    static int received;
    event = std::make_unique<Event<bool>>();
    // The outer call raises the event again with false, and that inner call destroys it. The count
    // stops at 2 because the second handler, which adds 10, runs in neither call.
    event->Add(+[](bool isFirst) {
        ++received;
        isFirst ? (*event)(false) : event.reset();
    });
    event->Add(+[](bool) { received += 10; });
    (*event)(true);
    EXPECT_EQ(received, 2);
}

TEST(Enum, ConvertsToAndFromNames) {
    EXPECT_EQ(NameOf(Flags::Next), "Next");
    EXPECT_EQ(static_cast<int>(Flags::Next), 17);
    EXPECT_EQ(NamesOf(Flags()).Value("Next", false), 17);
    EXPECT_EQ(ParseEnum<Flags>("both"), Flags::Both);
    // With false the case has to match, so "both" no longer finds Both.
    EXPECT_EQ(ParseEnum<Flags>("both", false), std::nullopt);
    EXPECT_EQ(ParseEnum<Flags>("-1"), Flags::Below);
    EXPECT_EQ(ParseEnum<Flags>("third"), std::nullopt);
    EXPECT_EQ(NameOf(static_cast<Flags>(99)), "");
    EXPECT_TRUE(Has(Flags::Both, Flags::First));
    // Has wants every bit of its second argument: First is 1 and lacks the bit 2 of Both, which is
    // 3.
    EXPECT_FALSE(Has(Flags::First, Flags::Both));
}
