// A real battle without bots. The tests take place on a flat platform high above the map.
#pragma once

#include <gtest/gtest.h>

#include "engine/input/Devices.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "game/playtest/Playtest.h"
#include "game/vehicle/TankControllerVL.h"

class ProvingGround : public testing::Test {
protected:
    static constexpr float kFloor = 300;

    /// Both are playtest lines: `setup` runs before the game starts, `inHangar` before the battle.
    void EnterBattle(std::string_view setup = "", std::string_view inHangar = "");

    /// Positions are relative to the middle of the platform's surface.
    static engine::Vector3 At(float x, float y, float z) { return {x, kFloor + y, z}; }
    static engine::SceneObject& AddBlock(engine::Vector3 center, engine::Vector3 size,
                                         engine::Vector3 eulerAngles = {});
    /// Respawns the vehicle there and lets it settle.
    void Put(VehicleController& vehicle, engine::Vector3 position, float yaw = 0);
    /// An enemy without an AI, simulated here. It obeys the player's keys unless it is `parked`.
    TankControllerVL& AddEnemy(engine::Vector3 position, float yaw = 0, int vehicleId = 1,
                               bool parked = true);

    static TankControllerVL& Mine();
    static engine::Vector3 Position(const VehicleController& vehicle) {
        return vehicle.GetObject().Position();
    }
    void Run(double seconds) { test.Host().Run(seconds); }
    void RunFrames(int frames) { Run((frames - 0.5) * playtest::Client::kFrameSeconds); }

    void TearDown() override;

    playtest::Playtest test;
    engine::Devices& devices = engine::Devices::Get();
};
