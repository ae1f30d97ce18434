/*
 * Checks that action lists and records can be read from stored values, run, copied and relinked.
 * Small classes register their members by name, the Doors fixture resolves references to its two
 * doors, and each door logs the calls it receives, so the tests can compare what ran, in which
 * order and with which argument.
 */
#include <gtest/gtest.h>
#include <map>

#include "engine/base/ActionList.h"
#include "engine/base/Inline.h"
#include "engine/base/Members.h"

namespace {

using engine::Value;

class Door : public engine::Object {
    ENGINE_CLASS(Door)
public:
    void Open(int width) { log += "open " + std::to_string(width) + ";"; }
    void Close() { log += "close;"; }
    // Fails at run time, after the list has been read successfully.
    void Jam() { throw engine::Error("jammed"); }
    std::string log;
};

class Shape : public engine::Object {
    ENGINE_CLASS(Shape)
};
class Ring : public Shape {
    ENGINE_CLASS(Ring)
public:
    float radius = 1;
    engine::Handle<Door> door;
};

struct Page {
    ENGINE_RECORD(Page)
    engine::ActionList<int> onOpen;
    engine::Inline<Shape> shape;
};

// Two doors, "left" and "right"; as a CopyMap it puts the right one in the left one's place.
struct Doors : engine::FieldReader, engine::CopyMap {
    Door left, right;
    engine::Object* FindObject(const Value& reference, const engine::WantedType& wanted) override {
        // Any reference other than "left" finds the right door; only None or an unwanted type
        // gives null.
        engine::Object* found = reference.ToText() == "left" ? &left : &right;
        return reference.IsNone() || !wanted.fits(*found) ? nullptr : found;
    }
    std::shared_ptr<engine::Asset> FindAsset(const Value&, const engine::WantedType&) override { return {}; }
    engine::Object* CopyOf(engine::Object* original) const override {
        // The method is const but has to return a mutable object, hence the cast. Objects other
        // than the left door map to themselves.
        return original == &left ? const_cast<Door*>(&right) : original;
    }
};

// Leaves out "argument" when there is none, so that the call takes the argument of the event
// instead.
Value Call(const char* target, const char* operation, Value argument = {}) {
    Value call = Value::Table({{"target", target}, {"call", operation}});
    if (!argument.IsNone()) call.Set("argument", argument);
    return call;
}

}  // namespace

ENGINE_MEMBERS(Door) {
    members.Operation("Open", &Door::Open);
    members.Operation("Close", &Door::Close);
    members.Operation("Jam", &Door::Jam);
}
ENGINE_MEMBERS(Shape) {}
ENGINE_MEMBERS(Ring, Shape) {
    members.Field("radius", &Ring::radius);
    members.Field("door", &Ring::door);
}
ENGINE_MEMBERS(Page) {
    members.Event("onOpen", &Page::onOpen);
    members.Field("shape", &Page::shape);
}

TEST(ActionList, RunsConfiguredCallsThenHandlersAndSkipsFailedAndDestroyedOnes) {
    Doors doors;
    engine::ActionList<int> list;
    {
        // Destroyed at the end of this block while the list still has its handler, which must then
        // be skipped.
        Door gone;
        ReadField(Value::List({Call("left", "Open", 5), Call("left", "Jam"), Call("left", "Open"),
                               Call("right", "Close")}),
                  list, doors);
        list.Add(&gone, &Door::Open);
    }
    list.Add(&doors.left, &Door::Open);
    list(7);
    // The stored 5 wins over the event's 7; Jam throws without stopping the rest; the Open without
    // an argument gets 7, and so does the handler added last.
    EXPECT_EQ(doors.left.log, "open 5;open 7;open 7;");
    EXPECT_EQ(doors.right.log, "close;");
}

TEST(ActionList, RejectsInvalidCalls) {
    Doors doors;
    engine::ActionList<> list;
    // In order: an unknown operation, a missing argument that this list cannot supply, an argument
    // too many, one of the wrong type, no target, and a call that is not a table.
    for (const Value& wrong :
         {Call("left", "Explode"), Call("left", "Open"), Call("left", "Close", 1),
          Call("left", "Open", "wide"), Value::Table({{"call", "Close"}}), Value("Close")}) {
        EXPECT_THROW(ReadField(Value::List({wrong}), list, doors), engine::Error);
    }
}

TEST(Fields, ARecordIsCopiedDeeplyAndRelinked) {
    Doors doors;
    Page page;
    const Value stored =
        Value::Table({{"onOpen", Value::List({Call("left", "Open", 2)})},
                      {"shape", Value::Table({{"class", "Ring"}, {"radius", 3}, {"door", "left"}})}});
    ReadField(stored, page, doors);

    Page copy;
    CopyFields(&page, &copy, Page::Class());
    // Copying alone keeps references to the original objects; this step replaces them by way of
    // CopyOf, so the left door becomes the right one.
    RelinkField(copy, doors);

    // Throws if the copy lost its derived class and is no longer a Ring.
    const Ring& ring = dynamic_cast<const Ring&>(*copy.shape);
    EXPECT_NE(&ring, page.shape.Get());
    EXPECT_EQ(ring.radius, 3);
    EXPECT_EQ(ring.door, &doors.right);
    page.onOpen.Add(&doors.left, &Door::Open);  // not for the copy
    // Assignment takes over the configured call but not the handler added in code, and the target
    // is the left door again until the list is relinked.
    copy.onOpen = page.onOpen;
    RelinkField(copy, doors);
    copy.onOpen(0);
    // The left log must be empty for the joined text to match. The configured 2 is used, not the 0
    // passed to the event.
    EXPECT_EQ(doors.left.log + doors.right.log, "open 2;");
    EXPECT_EQ(doors.right.log, "open 2;");
    // Door is a registered class but not a Shape, so the field must refuse it.
    EXPECT_THROW(ReadField(Value::Table({{"class", "Door"}}), page.shape, doors), engine::Error);
}
