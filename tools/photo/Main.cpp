// Photographs a battle map: its selection image, its minimap, and what a player sees from some of its spawn points.
// It prints what each view costs. See content/README.md, "Maps".
#include <chrono>
#include <cstdio>
#include <ctime>

#include "engine/base/Bytes.h"
#include "engine/base/Format.h"
#include "engine/graphics/BakedLighting.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Volume.h"
#include "engine/physics/Queries.h"
#include "engine/scene/World.h"
#include "engine/system/Files.h"
#include "engine/system/Options.h"
#include "game/render/environment/Fog.h"
#include "game/settings/Settings.h"
#include "game/start/Application.h"
#include "game/start/ScenePreview.h"

using namespace engine;

namespace {

// How many frames Save renders for each image, to report the fastest.
constexpr int kTimedFrames = 6;

// Opens a map once and then moves a single camera from picture to picture; each one goes through
// Save, which renders, measures and writes it. Changes to the camera, the quality and the
// environment stay in force for later pictures. Minimap therefore has to come last: it leaves an
// orthographic camera, no fog and a darker exposure behind.
class Photographer {
public:
    Photographer(const std::string& scene, int quality, std::string folder)
        : scene(scene), folder(std::move(folder)) {
        SetQuality(quality);
        const Task<> opening = OpenScenePreview(scene);
        // Steps of zero length let the opening proceed without advancing the scene's time.
        while (!opening.IsDone())
            world.Step(0);
        opening.Result();
        // Must come before the photographer's own camera is made, or it would be disabled too.
        for (Camera* other : world.FindAll<Camera>())
            other->SetEnabled(false);
        camera = SceneObject::Create("Photographer").Add<Camera>();
        camera->farClip = 1500;
        // Advances the scene by 0.9 s before the first picture.
        for (int frame = 0; frame < 3; ++frame)
            world.Step(0.3);
    }

    /// What the first so many players see who begin in a free-for-all.
    void PlayerViews(int count) {
        // The files count from 1, as in view1_NAME.png. A count above the number of spawn points
        // gives a view from each of them.
        const auto points = Find("SpawnPoints_D/0").Children();
        for (int i = 0; i < count && i < std::ssize(points); ++i)
            PlayerView(Format("view{0}_{1}.png", i + 1, scene), points[i]->Position(), points[i]->Rotation());
    }

    /// What a player sees who has come to the end of the map, at several places on each side.
    void BorderViews() {
        // Four sides with five places each make 20 images. For side 0 and place 42 the ray starts
        // at (42, 60, 100) and goes straight down; the other sides turn that point around the
        // centre of the map. With a length of 100 it finds ground down to a height of -40.
        constexpr float kDistance = 100;
        constexpr float kPlaces[] = {-84, -42, 0, 42, 84};
        for (const int side : {0, 90, 180, 270}) {
            for (const float place : kPlaces) {
                const Quaternion outwards = Quaternion::Euler(0, static_cast<float>(side), 0);
                const Vector3 above = outwards * Vector3{place, 60, kDistance};
                const auto ground = CastRay(above, -Vector3::Up(), 100, {"Terrain"}, Triggers::Ignore);
                if (!ground) throw Error("the map has no ground at its border");
                PlayerView(Format("border{0}_{1}_{2}.png", side, place, scene), ground->point, outwards);
            }
        }
    }

    void SelectionImage() {
        const SceneObject& viewpoint = Find("Viewpoint");
        camera->GetObject().SetPose(viewpoint.Position(), viewpoint.Rotation());
        // Three times the size of the saved image in both directions (3 * 456 = 1368, 3 * 342 =
        // 1026), so that scaling it down smooths the edges.
        graphics.Resize(1368, 1026);
        camera->fieldOfView = 46;
        Environment::Get().shadowDistance = 220;
        Save(Format("Map_Selection_{0}.jpg", scene), 456, 342);
    }

    /// Straight down, without fog, over the frame that the Map object spans.
    void Minimap() {
        const SceneObject& frame = Find("Map");
        graphics.Resize(1024, 1024);
        SetQuality(1);  // above it, water reads the depth buffer as that of a perspective camera
        Environment::Get().shadowDistance = 400;
        // A high sun, whose short shadows hide nothing.
        Find("Sun").SetRotation(Quaternion::Euler(48, 135, 0));
        Find("Terrain").Get<SceneLighting>()->SetEnabled(false);
        // From 150 above the middle of the frame; the pitch of 90 degrees turns the camera
        // downwards.
        camera->GetObject().SetPose(frame.Position() + Vector3::Up() * 150, Quaternion::Euler(90, 0, 0));
        camera->orthographic = true;
        // Half the frame's depth, because the size counts from the middle of the picture to its
        // edge: a frame of 200 needs 100. The picture is square, so its width covers the same
        // length.
        camera->orthographicSize = frame.WorldScale().z / 2;
        for (auto* fog : world.FindAll<Vequor::Fog::FogController>())
            fog->SetEnabled(false);
        Environment& environment = Environment::Get();
        environment.fog = false;
        // Multiplies what the map has set, so a second call would darken the picture again, to
        // 0.36 of the original.
        environment.exposure *= 0.6f;  // the HUD's markers must stand out
        environment.vignette = environment.ssao = 0;
        Save(Format("minimap_{0}.jpg", scene), 320, 320);
    }

private:
    /// From where the battle camera stands behind a vehicle with that pose.
    void PlayerView(const std::string& file, Vector3 position, Quaternion rotation) {
        // The camera is 9 behind the vehicle and 4.6 above its position, and aims at a point 6
        // ahead and 2.6 up. It thus drops 2 over a length of 15, which is a look down of about 8
        // degrees.
        camera->fieldOfView = 55;
        camera->GetObject().SetPosition(position + rotation * Vector3{0, 4.6f, -9});
        camera->GetObject().LookAt(position + rotation * Vector3{0, 2.6f, 6});
        Save(file, 1280, 720);
    }

    // The shader keywords are set again after each change of level, so the two must be changed
    // together, through this method.
    void SetQuality(int level) {
        graphics.SetQualityLevel(level);
        VQ::Settings::SetShaderKeywords();
    }

    // Paths are relative to the map's root: "Sun" means /Battlefield/Sun. A missing object throws
    // with its name, so callers can use the result unchecked.
    SceneObject& Find(std::string_view path) const {
        SceneObject* const object = world.FindObject(Format("/Battlefield/{0}", path));
        if (!object) throw Error(Format("the map has no {0}", path));
        return *object;
    }

    // Renders the current view kTimedFrames times, keeps the last image and scales it to the given
    // size. The world moves on by 6 * 0.02 = 0.12 s meanwhile. The times cover the step and the
    // screenshot, but not scaling, encoding or writing. The ending of the file name chooses
    // between JPEG and PNG.
    void Save(const std::string& file, int width, int height) {
        using Clock = std::chrono::steady_clock;
        Image image;
        auto fastest = Clock::duration::max();  // the others include shader compilation and other processes
        double processorMs = INFINITY;
        for (int frame = 0; frame < kTimedFrames; ++frame) {
            const auto start = Clock::now();
            const std::clock_t processorStart = std::clock();
            world.Step(0.02);
            image = graphics.Screenshot();
            fastest = std::min(fastest, Clock::now() - start);
            // std::clock adds up the processor time of all threads, so this figure can exceed the
            // elapsed time beside it. Its minimum may also come from another frame.
            processorMs = std::min(
                processorMs, 1000.0 * static_cast<double>(std::clock() - processorStart) / CLOCKS_PER_SEC);
        }
        image = Resized(image, width, height);
        const std::vector<std::byte> bytes =
            file.ends_with(".jpg") ? EncodeJpeg(image, 88) : EncodePng(image);
        WriteFile(JoinPath(folder, file), AsText(bytes));
        // These counts belong to the last frame rendered, not to the fastest.
        const Graphics::Statistics& cost = graphics.LastFrame();
        std::printf("%s: %.1f ms (%.0f ms of CPU time), %d triangles, %d draw calls\n", file.c_str(),
                    std::chrono::duration<double, std::milli>(fastest).count(), processorMs, cost.triangles,
                    cost.drawCalls);
    }

    std::string scene, folder;
    // The order of these members matters: world refers into application and so has to follow it,
    // and graphics is destroyed before the application.
    Application application;
    World& world = application.World();
    Graphics graphics{{.offscreen = true}};
    Handle<Camera> camera;
};

}  // namespace

int main(int count, char** arguments) {
    Options options;
    options.Add("scene", "NAME", "the map");
    options.Add("folder", "FOLDER", "where the images go");
    options.Add("quality", "LEVEL", "0 to 4; 4 by default");
    options.Add("views", "COUNT", "so many player views instead of the selection image and the minimap");
    options.Add("borders", "", "views of the map's border instead");
    try {
        options.Read(count, arguments);
        // A quality that isn't a number makes std::stoi throw, which ends in the message and help
        // below.
        Photographer photographer(options.Get("scene"), std::stoi(options.Get("quality", "4")),
                                  options.Get("folder", "."));
        // Views take precedence: with both options given, the borders are left out.
        if (const int views = std::stoi(options.Get("views", "0")); views > 0) {
            photographer.PlayerViews(views);
            return 0;
        }
        if (options.Has("borders")) {
            photographer.BorderViews();
            return 0;
        }
        // Comes before Minimap, whose changes to the camera and the light would spoil this
        // picture.
        photographer.SelectionImage();
        photographer.Minimap();
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n%s", error.what(), options.Help().c_str());
        return 1;
    }
}
