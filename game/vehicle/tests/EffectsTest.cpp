// What a vehicle shows of its damage and its death, and what it does to scenery.
#include <algorithm>

#include "engine/graphics/Renderer.h"
#include "engine/scene/World.h"
#include "game/app/Events.h"
#include "game/app/tests/EventLog.h"
#include "game/render/destruction/CrashableObject.h"
#include "game/render/destruction/CrashableVehicle.h"
#include "game/settings/Settings.h"
#include "game/vehicle/tests/shared/ProvingGround.h"
#include "game/weapons/DamageEvent.h"

namespace {

using namespace engine;

// Takes vehicles through damage, death and wreck, and drives one through a fence. DamageTo sends
// the damage as an event instead of firing, just enough to bring the victim from its present
// armour down to the given share of the maximum: with 550 of 1000 left, a ratio of 0.3 sends 250.
// The ratios of a test must therefore fall from call to call. Half a second passes afterwards, so
// the effects can be checked at once.
struct VehicleEffects : ProvingGround {
    void DamageTo(const VehicleController& victim, float healthRatio) {
        const int damage = victim.Armor() - static_cast<int>(victim.MaxArmor() * healthRatio);
        Dispatcher::Send(EventId::VehicleTakesDamage,
                         DamageEvent{victim.PlayerId(), damage, Mine().PlayerId()});
        Run(0.5);
    }
};

TEST_F(VehicleEffects, SmokeThenFireThenAWreckThatSinksAway) {
    EnterBattle();
    World::Current().Find<VQ::Settings>()->SetGraphicsLevel(GraphicsLevel::NormalQuality);
    TankControllerVL& enemy = AddEnemy(At(4, 0, 14), 60);
    const auto shows = [&](const char* effect) { return enemy.EffectsPoint()->Find(effect)->IsActive(); };
    EventLog<PlayerEvent> deaths(EventId::DeathAnimationDone);

    DamageTo(enemy, 0.55f);
    EXPECT_FALSE(shows("Smoke"));
    // Smoke has to start between 0.55 and 0.3 of full armour, and fire between 0.3 and 0.2.
    DamageTo(enemy, 0.3f);
    EXPECT_TRUE(shows("Smoke"));
    EXPECT_FALSE(shows("Fire"));
    DamageTo(enemy, 0.2f);
    EXPECT_TRUE(shows("Fire"));
    EXPECT_EQ(World::Current().Find<CrashTransformVehicle>(), nullptr);

    // Kept from before the death, to show that the wreck appears where the tank stood.
    const Vector3 position = Position(enemy);
    DamageTo(enemy, 0);
    EXPECT_TRUE(deaths.events.empty()) << "it is to be seen first";
    const auto* wreck = World::Current().Find<CrashTransformVehicle>();
    ASSERT_NE(wreck, nullptr);
    const SceneObject& hull = *wreck->GetObject().Find("Hull");
    EXPECT_LT(Distance(hull.Position(), position), 3);
    EXPECT_TRUE(hull.Get<MeshRenderer>()->IsRunning());
    Run(10);
    EXPECT_FALSE(hull.IsActive());
    // The end of the death is reported exactly once, and only after the hull has gone.
    ASSERT_EQ(deaths.events.size(), 1u);
    EXPECT_EQ(deaths.events[0].playerId, enemy.PlayerId());
}

TEST_F(VehicleEffects, ATankCrushesAFenceWithoutStopping) {
    EnterBattle();
    const auto crushable = World::Current().FindAll<CrashableObjectDisappear>();
    const auto isFence = [](const auto* object) { return object->GetObject().Name().starts_with("Fence"); };
    SceneObject& fence = (*std::ranges::find_if(crushable, isFence))->GetObject();
    fence.SetPose(At(0, 0, 10), {});
    test.Run("press W 3");
    EXPECT_FALSE(fence.IsActive());
    // The fence stood at z = 10, so the tank has driven on over its place.
    EXPECT_GT(Position(Mine()).z, 15);
}

}  // namespace
