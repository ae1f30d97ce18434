/*
 * Brings a playtest client into a battle with bots turned off and sets the player's vehicle on a
 * block high above the map. EnterBattle has to come first, since the other helpers work with the
 * vehicles of the running battle. AddEnemy spawns through the battle's own vehicle list and places
 * the result with Put, as EnterBattle does with the player's vehicle.
 */
#include "game/vehicle/tests/shared/ProvingGround.h"

#include "engine/rooms/RoomClient.h"
#include "game/battle/BattleController.h"
#include "game/battle/BattleControllerVehicles.h"
#include "game/battle/network/InstantiationData.h"
#include "game/model/GameData.h"

using namespace engine;

void ProvingGround::EnterBattle(std::string_view setup, std::string_view inHangar) {
    test.Run("data options BotSettings/isBotsEnabled false");
    test.Run(setup);
    test.Run("start");
    test.Run(inHangar);
    test.Run("include parts/enter-battle");
    ASSERT_TRUE(test.Host().RunUntil([] { return BattleController::PlayerInBattle(); }));
    // The block is 10 high, so a centre at -5 puts its top at 0, which is a world height of 300.
    AddBlock(At(0, -5, 0), {300, 10, 300});
    Put(Mine(), At(0, 0, 0));
}

void ProvingGround::TearDown() {
    // Comparing with an empty list makes a failure print the errors themselves.
    EXPECT_EQ(test.Host().TakeErrors(), std::vector<std::string>());
}

SceneObject& ProvingGround::AddBlock(Vector3 center, Vector3 size, Vector3 eulerAngles) {
    SceneObject& block = SceneObject::Create("Block");
    block.SetLayer(LayerByName("Terrain"));
    block.SetPose(center, Quaternion::Euler(eulerAngles));
    block.Add<BoxCollider>().SetSize(size);
    return block;
}

void ProvingGround::Put(VehicleController& vehicle, Vector3 position, float yaw) {
    vehicle.MakeRespawn(position, Quaternion::Euler(0, yaw, 0), true);
    Run(0.3);
}

TankControllerVL& ProvingGround::AddEnemy(Vector3 position, float yaw, int vehicleId, bool parked) {
    const int viewId = RoomClient::Current().AllocateRoomViewId();
    const VehicleInfo& info = *GameData::vehicleInfos.At(vehicleId);
    const auto data = std::make_shared<TankData>("Dummy", 1, "xx", false, SocialPlatform::Undefined, "",
                                                 info.baseParams, 0, 0, 0, false, 0, false, "", 0, 0, 1.0f);
    // The id follows from the newly allocated view id, so that two enemies don't share one.
    data->playerId = 900 + viewId;
    const Value payload =
        InstantiationDataBot::Create(data, BotBehaviours::Target, 1e9, 0, vehicleId).GetObjectArray();
    auto& enemy = dynamic_cast<TankControllerVL&>(*BattleController::vehicles->VehicleSpawn(
        info.TemplateNameBattle(), position, Quaternion::Euler(0, yaw, 0), viewId, payload, true));
    Put(enemy, position, yaw);
    enemy.SetEnabled(!parked);
    return enemy;
}

TankControllerVL& ProvingGround::Mine() {
    return dynamic_cast<TankControllerVL&>(*BattleController::MyVehicle());
}
