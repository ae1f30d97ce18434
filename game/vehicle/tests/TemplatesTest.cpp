// The vehicles of the content, as the hangar and battles make them.
#include <gmock/gmock.h>

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/content/Content.h"
#include "engine/content/tests/SmallContent.h"
#include "engine/graphics/Renderer.h"
#include "engine/navigation/NavigationMap.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "engine/rooms/NetworkView.h"
#include "engine/scene/World.h"
#include "engine/system/Files.h"

namespace {

using namespace engine;

// Opens the three vehicle bundles for each test and looks into their templates without making
// copies. The world and the content are declared first because opening the bundles needs them.
struct VehicleTemplates : testing::Test {
    World world;
    Content content;
    std::shared_ptr<Bundle> models = Open("models"), hangar = Open("hangar"), battle = Open("battle");

    std::shared_ptr<Bundle> Open(const std::string& name) {
        return WaitFor(content.OpenFile(JoinPath(ContentFolder(), "Android/velloa2/vehicles/" + name)));
    }
    // Load returns a reference into a template, so the templates are kept here until the test
    // ends.
    std::vector<std::shared_ptr<Template>> loaded;
    /// The template itself: a copy would need the services of its scene.
    const SceneObject& Load(const std::shared_ptr<Bundle>& bundle, const std::string& name) {
        const auto vehicle = WaitFor(bundle->Load<Template>(name));
        // A reference can't stand for a missing template, so this throws. That ends the test at
        // this vehicle, while a missing part only fails its own check and the loop goes on.
        if (!vehicle) throw Error("there is no " + name);
        return loaded.emplace_back(vehicle)->Original();
    }
};

TEST_F(VehicleTemplates, HoldWhatHangarAndBattlesLookForInEachVehicleOfTheCatalogue) {
    const Value catalogue = ParseJson(ReadFile(CATALOGUE "/tanks.json"));
    for (const Value& tank : catalogue.Items()) {
        // Ids are padded to two digits: 7 gives "07" and the template "07_VL2_hangar".
        const std::string number = Format("{0:D2}", tank["id"].ToInt());
        SCOPED_TRACE(number);
        const SceneObject& shown = Load(hangar, number + "_VL2_hangar");
        for (const char* path :
             {"Body/Stickers_Body", "Body/Turret/Stickers_Turret", "CamLookPoints/Cannon/pivot",
              "CamLookPoints/Armor/pivot", "CamLookPoints/Tracks/pivot", "CamLookPoints/Engine/pivot",
              "CamLookPoints/Reloader/pivot"})
            EXPECT_TRUE(shown.Find(path)) << path;

        // For the bot it is enough that the template loads; the parts are checked on the battle
        // template.
        EXPECT_TRUE(WaitFor(battle->Load<Template>(number + "_VL2_bot")));
        const SceneObject& fighter = Load(battle, number + "_VL2_battle");
        EXPECT_TRUE(fighter.Get<RigidBody>() && fighter.Get<NetworkView>() &&
                    fighter.Get<NavigationObstacle>());
        for (const char* path : {"IndicatorPoint", "Body/Effects", "Body/Turret/ShotPoint",
                                 "Body/Turret/CannonEnd", "Body/Turret/Antenna", "Body/Turret/forCam",
                                 "Body/Turret/cameraEndPoint", "Body/Turret/lookPoint"})
            EXPECT_TRUE(fighter.Find(path)) << path;
        // These parts also need a collider. Find comes first in the condition, so a missing part
        // is reported by its path and not dereferenced.
        for (const char* path : {"Body", "Body/Turret", "Body/GroundCollider"})
            EXPECT_TRUE(fighter.Find(path) && fighter.Find(path)->Get<Collider>()) << path;
        // Takes the bottom of the part's mesh in world space, so the offsets of its parents are
        // included.
        const auto lowest = [&](const char* path) {
            return fighter.Find(path)->Get<MeshRenderer>()->WorldBounds().Min().y;
        };
        EXPECT_NEAR(lowest("Suspension/TrackLeft"), 0, 0.04f) << "it stands on the ground";
        // The track has to reach lower than the wheel, or the vehicle would seem to stand on its
        // wheels.
        EXPECT_GT(lowest("Suspension/WheelLeft1"), lowest("Suspension/TrackLeft"));
    }
}

}  // namespace
