/*
 * Checks that classes described with ENGINE_MEMBERS can be found by name, and that their fields,
 * properties, operations and steps work through that description alone. The local types are a
 * record, a class with an interface beside its engine base, and a class derived from it. Values
 * travel through untyped pointers, so the caller has to provide variables of exactly the types
 * that the members use.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/DateTime.h"
#include "engine/base/Delegate.h"
#include "engine/base/Json.h"
#include "engine/base/Members.h"

namespace {

ENGINE_ENUM(Caliber, Small = 1, Large = 2, Huge = 4)

struct Shell {
    ENGINE_RECORD(Shell)
    Caliber caliber = Caliber::Small;
    float weight = 1;
};

struct IAim {
    virtual ~IAim() = default;
    virtual int Range() const = 0;
    // Lies in the interface part of a Gun, which need not start where the Gun does, so AddRange
    // finds it only through a correctly adjusted pointer.
    int ranged = 0;
    void AddRange(int more) { ranged += more; }
};

// Object has to stay the first base: the last test shows that Declare throws when an interface
// comes before it.
class Gun : public engine::Object, public IAim {
    ENGINE_CLASS(Gun)
public:
    // Returns everything loaded so far and not only the new part.
    std::string Load(int count, const std::string& kind) { return loaded += kind + std::to_string(count); }
    int Count() const { return count; }
    void SetCount(int value) { count = value; }
    int Range() const override { return 100; }
    const std::string& Loaded() const { return loaded; }
    // twin starts as null and has to be set before this is called.
    Gun& Twin() const { return *twin; }
    engine::DateTime Made() const { return engine::DateTime(2026, 1, 2); }
    void Recount() { count *= 2; }

    std::vector<Shell> shells;
    std::string loaded;
    int count = 3;
    Gun* twin = nullptr;
    IAim* aim = nullptr;
    engine::Event<int> Fired;
};

class TwinGun : public Gun {
    ENGINE_CLASS(TwinGun)
public:
    int Range() const override { return 200; }
    engine::Vector3 second;
};

}  // namespace

ENGINE_MEMBERS(Shell) {
    members.Field("caliber", &Shell::caliber);
    members.Field("weight", &Shell::weight);
}
ENGINE_MEMBERS(Gun, engine::Object) {
    members.Field("shells", &Gun::shells);
    members.Operation("Load", &Gun::Load);
    members.Operation("AddRange", &Gun::AddRange);
    members.Property("Count", &Gun::Count, &Gun::SetCount);
    members.Property("Range", &Gun::Range);
    members.Property("Loaded", &Gun::Loaded);
    members.Property("Twin", &Gun::Twin);
    members.Property("Made", &Gun::Made);
    members.Event("Fired", &Gun::Fired);
    members.Source("aim", &Gun::aim);
    members.Step("Recount", &Gun::Recount)
        .OnChange<IAim>({"Range", "Wind"})
        .OnAnyChange()
        .OnEvent({Caliber::Huge});
}
// Lists only the field that it adds; the others are found through Gun, which is named as the base.
ENGINE_MEMBERS(TwinGun, Gun) {
    members.Field("second", &TwinGun::second);
}

TEST(Members, ReachesFieldsOfTheClassAndItsBaseByName) {
    const engine::ClassInfo* info = engine::ClassInfo::Find("TwinGun");
    ASSERT_TRUE(info);
    EXPECT_TRUE(info->Is(Gun::Class()) && info->Is(engine::Object::Class()));
    EXPECT_FALSE(Gun::Class().Is(*info));
    EXPECT_TRUE(info->Field("shells"));
    EXPECT_FALSE(info->Field("nothing"));
    EXPECT_EQ(info->make()->GetClass().name, "TwinGun");
    // A record is not an engine::Object, so there is nothing that could make one.
    EXPECT_FALSE(Shell::Class().make);
}

TEST(Members, CallsOperationsWithTypedArguments) {
    TwinGun gun;
    int count = 4;
    std::string kind = "HE";
    // Pointers to the arguments, in the order of the parameters of Load.
    void* const arguments[] = {&count, &kind};
    const engine::OperationMember* load = gun.GetClass().Operation("Load");
    EXPECT_EQ(load->parameters[1]->type, typeid(std::string));
    EXPECT_EQ(load->call(static_cast<engine::Object*>(&gun), arguments).ToText(), "HE4");
    // AddRange takes a single int, so it uses only the first argument, 4. It belongs to IAim, so
    // the call has to get from the object to that part of it.
    gun.GetClass().Operation("AddRange")->call(static_cast<engine::Object*>(&gun), arguments);
    EXPECT_EQ(gun.ranged, 4);
}

TEST(Members, ReadsAndWritesPropertiesOfEveryType) {
    TwinGun gun;
    gun.twin = &gun;
    engine::Object* const object = &gun;
    const engine::ClassInfo& info = gun.GetClass();
    int number = 7;
    info.Property("Count")->set(object, &number);
    EXPECT_EQ(gun.count, 7);
    info.Property("Range")->get(object, &number);  // of the derived class
    EXPECT_EQ(number, 200);
    // Declared with a getter alone, so there is no setter to call.
    EXPECT_FALSE(info.Property("Range")->set);

    Gun* twin = nullptr;
    const engine::PropertyMember* property = info.Property("Twin");
    // Twin returns a reference, which is read as a pointer to the same object.
    property->get(object, &twin);
    EXPECT_EQ(property->type->object(&twin), object);
    // The target is the declared class Gun, although the object is a TwinGun.
    EXPECT_EQ(*property->type->target, typeid(Gun));

    engine::DateTime made;
    info.Property("Made")->get(object, &made);
    EXPECT_EQ(made.Year(), 2026);
    EXPECT_TRUE(info.Property("Made")->type->write(&made).IsNone());  // content can't hold it
}

TEST(Members, DescribesStepsWithTheirTriggersAndSources) {
    TwinGun aim;
    Gun gun;
    gun.aim = &aim;
    const engine::ClassInfo& info = Gun::Class();
    const engine::FieldMember& source = info.sources[0];
    EXPECT_EQ(*source.type->target, typeid(IAim));
    // In gives the place of the field within gun. The pointer stored there is an IAim*, from which
    // object has to find the engine::Object that it belongs to.
    EXPECT_EQ(source.type->object(source.In(static_cast<engine::Object*>(&gun))), &aim);

    const engine::StepMember& step = info.steps[0];
    // OnChange makes one trigger for each property it names, so Range, Wind, any change and the
    // event make four, in the order of declaration.
    ASSERT_EQ(step.triggers.size(), 4u);
    EXPECT_EQ(*step.triggers[1].model, typeid(IAim));
    EXPECT_STREQ(step.triggers[1].property, "Wind");
    // The trigger for any change names neither a property nor a model.
    EXPECT_FALSE(step.triggers[2].property || step.triggers[2].model || step.triggers[2].isEvent);
    // The event is kept as the number of its enum value, and Huge is 4.
    EXPECT_EQ(step.triggers[3].event, 4);
    step.run(static_cast<engine::Object*>(&gun));
    // Recount doubles the initial 3.
    EXPECT_EQ(gun.count, 6);
}

TEST(Members, RefusesAClassThatNamesAnInterfaceBeforeItsEngineClass) {
    struct Wrong : IAim, engine::Object {
        int Range() const override { return 0; }
    };
    // Calls Declare by hand, within the test, so that the error can be caught here.
    EXPECT_THROW(engine::Members<Wrong>::Declare("Wrong", nullptr, [](engine::Members<Wrong>&) {}),
                 engine::Error);
}
