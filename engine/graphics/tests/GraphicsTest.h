// A world with a GPU and a camera, for tests that look at small pictures.
#pragma once

#include <gmock/gmock.h>
#include <memory>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/SpriteRenderer.h"
#include "engine/graphics/Trail.h"
#include "engine/scene/World.h"

namespace engine {

// Members are built in this order, so the world and the graphics exist before the camera's
// initialiser creates its object. They are destroyed in reverse.
struct GraphicsTest : testing::Test {
    World world;
    Graphics graphics{{.offscreen = true, .width = 160, .height = 90}};
    Camera& camera = SceneObject::Create("eye").Add<Camera>();

    /// On plain black, without effects, two metres before the origin.
    GraphicsTest() {
        // The environment is shared through Get(), so settings from an earlier test would
        // otherwise carry over into this one.
        Environment::Get() = Environment();
        Environment::Get().fog = false;
        graphics.SetQualityLevel(1);
        camera.clear = CameraClear::Color;
        camera.postProcessing = false;
        camera.GetObject().SetPosition({0, 0, -2});
    }

    // Each call makes its own object and material, so one thing's colour can change without
    // touching another's. The mesh is shared with the caller, who can edit it later.
    MeshRenderer& Show(std::shared_ptr<Mesh> mesh, Color color, Vector3 at = {},
                       std::string_view shader = "Unlit") {
        SceneObject& object = SceneObject::Create("thing");
        object.SetPosition(at);
        auto& renderer = object.Add<MeshRenderer>();
        renderer.SetSharedMesh(std::move(mesh));
        auto material = std::make_shared<Material>(shader);
        material->SetColor(color);
        renderer.SetSharedMaterial(material);
        return renderer;
    }

    /// The next frame's colour at a place of the picture, 0..1 from the lower left.
    Color32 RenderAndSample(float x, float y) {
        world.Step(0.02);
        return At(x, y);
    }
    // Reads the picture as it stands, without a step, so several places of one frame can be
    // checked. Both x and y must stay below 1: at width 160, 0.5 gives column 80, but 1 would give
    // 160, one past the last.
    Color32 At(float x, float y) const {
        const Image image = graphics.Screenshot();
        return image.At(static_cast<int>(x * image.width), static_cast<int>(y * image.height));
    }
};

/// Some of everything that takes memory.
inline void FillScene() {
    auto mesh = Mesh::Sphere()->Copy();
    auto material = std::make_shared<Material>("Lit");
    material->SetMainTexture(std::make_shared<Texture>(Image(64, 64, {200, 180, 90, 255}), true));
    for (int i = 0; i < 20; ++i) {
        SceneObject& object = SceneObject::Create("ball");
        // Five columns by four rows, centred near the axis: ball 7 lands at x = 0, y = -1.
        object.SetPosition({float(i % 5) - 2, float(i / 5) - 2, 3});
        auto& renderer = object.Add<MeshRenderer>();
        renderer.SetSharedMesh(mesh);
        renderer.SetSharedMaterial(material);
    }
    auto& smoke = SceneObject::Create("smoke").Add<ParticleSystem>();
    smoke.rate = 50;
    SceneObject::Create("shell").Add<Trail>();
    SceneObject::Create("lamp").Add<Light>();
    auto& sun = SceneObject::Create("sun").Add<Light>();
    sun.kind = LightKind::Sun;
    // In a GraphicsTest this is a second camera beside the fixture's own.
    SceneObject::Create("eye").Add<Camera>();
}

/// Much of one colour, little of the others.
MATCHER(IsRed, "") {
    // The halves are whole numbers: with red at 91, green and blue may reach 44 at most.
    return arg.r > 90 && arg.g < arg.r / 2 && arg.b < arg.r / 2;
}
MATCHER(IsGreen, "") {
    return arg.g > 90 && arg.r < arg.g / 2 && arg.b < arg.g / 2;
}
MATCHER(IsBlue, "") {
    return arg.b > 90 && arg.r < arg.b / 2 && arg.g < arg.b / 2;
}
MATCHER(IsDark, "") {
    return arg.r < 40 && arg.g < 40 && arg.b < 40;
}
MATCHER(IsBright, "") {
    return arg.r > 150 && arg.g > 150 && arg.b > 150;
}

// GoogleTest finds this by the namespace of Color32 and uses it in failure messages. Without the
// casts, byte-sized channels would print as characters.
inline void PrintTo(Color32 color, std::ostream* out) {
    *out << "rgb(" << int(color.r) << ", " << int(color.g) << ", " << int(color.b) << ", " << int(color.a)
         << ")";
}

}  // namespace engine
