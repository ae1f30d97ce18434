#include <gtest/gtest.h>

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

class Gun : public engine::Object {
    ENGINE_CLASS(Gun)
public:
    void Load(int count, const std::string& kind) { loaded += kind + std::to_string(count); }
    int Count() const { return count; }
    void SetCount(int value) { count = value; }

    std::vector<Shell> shells;
    std::string loaded;
    int count = 3;
    engine::Event<int> Fired;
};

class TwinGun : public Gun {
    ENGINE_CLASS(TwinGun)
    engine::Vector3 second;
};

}  // namespace

ENGINE_MEMBERS(Shell) {
    members.Field("caliber", &Shell::caliber);
    members.Field("weight", &Shell::weight);
}
ENGINE_MEMBERS(Gun) {
    members.Field("shells", &Gun::shells);
    members.Operation("Load", &Gun::Load);
    members.Property("Count", &Gun::Count, &Gun::SetCount);
    members.Event("Fired", &Gun::Fired);
}
ENGINE_MEMBERS(TwinGun, Gun) {
    members.Field("second", &TwinGun::second);
}

TEST(Members, ReachesFieldsOfTheClassAndItsBaseByName) {
    const engine::ClassInfo* info = engine::ClassInfo::Find("TwinGun");
    ASSERT_TRUE(info);
    EXPECT_TRUE(info->Is(Gun::Class()));
    EXPECT_TRUE(info->Field("shells"));
    EXPECT_FALSE(info->Field("nothing"));
    EXPECT_EQ(info->make()->GetClass().name, "TwinGun");
}
