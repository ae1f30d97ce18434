/*
 * Loads one scene and puts it into the world without the rest of the game. It looks for the
 * scene's bundle through the manifest and opens that with its dependencies, or loads the scene
 * directly when no bundle has it. Objects that need services are switched off before the scene is
 * placed, so they never become active in the world.
 */
#include "game/start/ScenePreview.h"

#include <algorithm>

#include "engine/content/Content.h"
#include "engine/graphics/Camera.h"
#include "engine/interface/Canvas.h"
#include "engine/scene/World.h"
#include "engine/system/Files.h"

using namespace engine;

namespace {

/// Opens the scene's bundle after its dependencies; nothing for a built-in scene.
Task<std::vector<std::shared_ptr<Bundle>>> OpenBundlesOf(std::string scene) {
    Content& content = Content::Current();
    const std::string folder = JoinPath(ContentFolder(), "Android");
    const auto list = co_await content.OpenFile(JoinPath(folder, "Android"));
    const auto manifest = co_await list->Load<BundleManifest>("AssetBundleManifest");
    std::vector<std::shared_ptr<Bundle>> bundles;
    for (const BundleManifest::Entry& entry : manifest->Bundles()) {
        const auto bundle = co_await content.OpenFile(JoinPath(folder, entry.name));
        // A bundle must be opened to learn what scenes it holds; the search ends at the first
        // match.
        if (!bundle->HasScene(scene)) continue;
        for (const std::string& name : entry.dependencies)
            bundles.push_back(co_await content.OpenFile(JoinPath(folder, name)));
        bundles.push_back(bundle);
        break;
    }
    co_return bundles;
}

// Asks the base classes too, since a class can inherit a need. Only a request for exactly one
// counts.
bool RequiresServices(const ClassInfo& type) {
    for (const ServiceMember& member : type.services) {
        if (std::ranges::count(member.requests, ServiceRequest::Amount::One, &ServiceRequest::amount))
            return true;
    }
    return type.base && RequiresServices(*type.base);
}

}  // namespace

Task<> OpenScenePreview(std::string name) {
    // The scene's own bundle is the last in the list. The list lives until the coroutine ends, and
    // holds the dependencies meanwhile.
    const auto bundles = co_await OpenBundlesOf(name);
    NewTree tree =
        co_await (bundles.empty() ? Content::Current().LoadScene(name) : bundles.back()->LoadScene(name));
    for (Component* component : tree.Components()) {
        if (RequiresServices(component->GetClass())) component->GetObject().SetActive(false);
    }
    World& world = World::Current();
    world.ChangeScene(name, [&](Scene& scene) { tree.Place(scene); });
    if (world.Find<Camera>() || world.Find<Canvas>()) co_return;
    // The game normally supplies the camera; this one looks at the centre.
    SceneObject& camera = SceneObject::Create("Camera");
    camera.SetPosition({-5, 3, 7});
    camera.LookAt({0, 1, 0});
    camera.Add<Camera>();
}
