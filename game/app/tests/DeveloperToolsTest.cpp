/*
 * Runs the developer tools in small worlds and checks what each leaves behind: lines in a panel,
 * the colour of a material, a count of drawing calls, text in a log. The panel is driven by a
 * playtest script; the other tools sit on a ball and a floor while the world is stepped.
 */
#include <gmock/gmock.h>

#include "engine/base/tests/LogRecorder.h"
#include "engine/content/Template.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/World.h"
#include "game/app/developer/CollisionSignalizer.h"
#include "game/app/developer/DebugPanel.h"
#include "game/app/developer/LogSceneObjectStateChange.h"
#include "game/app/developer/VTest.h"
#include "game/playtest/Playtest.h"
#include "game/util/scene/GraphicsExtensions.h"

TEST(DebugPanel, ShowsMessagesLoggedAfterCreation) {
    playtest::Playtest test;
    test.Run("start");
    // Without a panel object the text is dropped and only an error is logged.
    DebugPanel::Log("lost");
    EXPECT_THAT(test.Host().TakeErrors(), testing::ElementsAre("Instance = NULL. Cant Log to DebugPanel!"));

    test.Host().Get<engine::Container>().Create(
        *engine::Content::Current().Resource<engine::Template>("Developer/DebugPanel"));
    DebugPanel::Log("kept");
    test.Run(R"(
        wait text:DebugPanel/Lines = "kept*"
        tap DebugPanel/Clear
        expect text:DebugPanel/Lines = ""
        tap DebugPanel/Toggle
        expect no DebugPanel/Clear
    )");
}

TEST(Probes, ShowContactsActivationsAndQueuedDrawing) {
    using namespace engine;
    World world;
    const auto step = [&](int steps) {
        // The extra microsecond keeps rounding from leaving a step just short of a physics step.
        for (int i = 0; i < steps; ++i)
            world.Step(World::kPhysicsStep + 1e-6);
    };
    SceneObject &floor = SceneObject::Create("Floor"), &ball = SceneObject::Create("Ball");
    floor.Add<BoxCollider>();
    ball.SetPosition({0, 1.1f, 0});
    RigidBody& body = ball.Add<RigidBody>();
    ball.Add<SphereCollider>();
    auto& renderer = ball.Add<MeshRenderer>();
    renderer.SetSharedMaterial(std::make_shared<Material>());
    ball.Add<CollisionSignalizer>();
    step(20);
    EXPECT_EQ(renderer.SharedMaterial()->GetColor(ShaderParam::BaseColor), (Color{1, 0, 0, 1}));
    // Throws the ball off the floor, so that the end of the contact turns red into grey.
    body.SetVelocity({0, 20, 0});
    step(5);
    EXPECT_EQ(renderer.SharedMaterial()->GetColor(ShaderParam::BaseColor), (Color{0.5f, 0.5f, 0.5f, 1}));

    int drawn = 0;
    floor.Add<Vequor::VTest>();
    Vequor::VTest::DrawGizmos([&] { ++drawn; });
    // Three steps follow one queued call, so a count of 1 shows that it isn't repeated.
    step(3);
    EXPECT_EQ(drawn, 1);

    // Must exist before the component is added, because "Floor enabled" is logged on adding.
    engine::LogRecorder log;
    floor.Add<LogSceneObjectStateChange>();
    floor.SetActive(false);
    EXPECT_THAT(log.Text(), testing::ContainsRegex("Floor enabled.*Floor disabled"));
}
