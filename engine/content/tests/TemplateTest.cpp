/*
 * Loads small JSON templates from memory, copies them into a world and checks what arrives: plain
 * fields, references, nested overrides and the order of the hooks. The fixture loads the tank
 * template, and each test places its own copies of it. Gun::log is static and outlives a test, so
 * the tests that read it clear it first.
 */
#include <gmock/gmock.h>

#include "engine/content/tests/Parts.h"
#include "engine/content/tests/SmallContent.h"

namespace {

using namespace engine;

// The root and its Hub name each other as partners. "/" stands for the root of the template that
// it is written in, so it still means the wheel after the wheel is nested in the tank.
const SmallContent::File kWheel = {"resources/wheel.template.json", R"({
    "components": {"Wheel": {"radius": 2, "partner": "Hub"}},
    "children": [{"name": "Hub", "components": {"Wheel": {"partner": "/"}}}]
})"};
// "Gun#2" is the second Gun on an object. In Right, the entry for Hub merges with the wheel's own
// Hub and its null removes that Wheel, while Nut is a new child. "box:blue" picks one entry of
// box.paints.
const SmallContent::File kTank = {"resources/tanks/Tank.template.json", R"({
    "tag": "Friend", "layer": "Vehicles", "static": true,
    "position": [1, 2, 3], "rotation": [0, 90, 0], "scale": [2, 2, 2],
    "components": {
        "Gun": {
            "loaded": 5, "name": "Long", "hits": ["Terrain"], "barrel": "Turret/Barrel",
            "magazines": [{"shells": 3, "place": "Turret"}, {"shells": 4}],
            "stabilizer": {"class": "Gyro", "turns": 7, "axis": "Turret"},
            "paint": "red", "spareWheel": "wheel", "title": "lblGun",
            "onHit": [{"target": "Turret:Gun#2", "call": "Load"}, {"target": "Turret:Gun#2", "call": "Load", "argument": 10},
                      {"target": ".", "call": "SetActive", "argument": false}]
        }
    },
    "children": [
        {"name": "Turret", "active": false,
         "components": {"Gun": {"enabled": false}, "Gun#2": {}}, "children": [{"name": "Barrel"}]},
        {"template": "wheel", "name": "Left"},
        {"template": "wheel", "name": "Right",
         "components": {"Wheel": {"radius": 3, "partner": "/Left"}, "Gun": {"loaded": 1, "paint": "box:blue"}},
         "children": [{"name": "Hub", "components": {"Wheel": null}}, {"name": "Nut"}]}
    ]
})"};
const SmallContent::File kRed = {"resources/red.asset.json", R"({"class": "Paint", "color": "#FF0000"})"};
const SmallContent::File kBox = {"resources/box.paints", "green\nblue"};
const SmallContent::File kEnglish = {"resources/texts/English.dictionary", "# guns\nlblGun=Gun\n"};

struct TemplateTest : testing::Test {
    // Members are built from top to bottom, so the files, the world and the content exist when the
    // tank is loaded. They are destroyed in reverse, the tank first.
    SmallContent files{kWheel, kTank, kRed, kBox, kEnglish};
    World world;
    Content content;
    std::shared_ptr<Template> tank = content.Resource<Template>("tanks/Tank");
};

}  // namespace

TEST_F(TemplateTest, ACopyHasAllFieldsAndRelinkedReferences) {
    Gun::log.clear();
    SceneObject& first = tank->Copy().Place();
    SceneObject& copy = tank->Copy().Place(&first);
    // The number is the Gun's loaded value at creation. Within a copy both create hooks come
    // before the first enable, and the two Guns of the inactive Turret log nothing.
    EXPECT_EQ(Gun::log,
              "create Tank 5;create Right 1;enable Tank;enable Right;create Tank 5;create Right 1;enable "
              "Tank;enable Right;");

    EXPECT_EQ(copy.Name(), "Tank");
    EXPECT_EQ(copy.Tag(), "Friend");
    EXPECT_EQ(copy.Layer(), LayerByName("Vehicles"));
    EXPECT_TRUE(copy.IsStatic());
    EXPECT_EQ(copy.LocalPosition(), Vector3(1, 2, 3));
    EXPECT_NEAR(copy.LocalEulerAngles().y, 90, 0.001);
    EXPECT_EQ(copy.LocalScale(), Vector3(2, 2, 2));
    EXPECT_FALSE(copy.Find("Turret")->IsActive());

    Gun& gun = *copy.Get<Gun>();
    SceneObject* const turret = copy.Find("Turret");
    EXPECT_EQ(gun.name, "Long");
    EXPECT_EQ(gun.hits.bits, LayerMask({"Terrain"}).bits);
    EXPECT_EQ(gun.barrel, copy.Find("Turret/Barrel"));
    ASSERT_EQ(gun.magazines.size(), 2u);
    EXPECT_EQ(gun.magazines[0].place, turret);
    EXPECT_EQ(gun.magazines[1].shells, 4);
    EXPECT_EQ(dynamic_cast<Gyro&>(*gun.stabilizer).turns, 7);
    EXPECT_EQ(dynamic_cast<Gyro&>(*gun.stabilizer).axis, turret);
    EXPECT_EQ(gun.paint->color, (Color{1, 0, 0, 1}));
    EXPECT_TRUE(gun.paint->isMixed);
    EXPECT_EQ(gun.spareWheel->radius, 2);
    EXPECT_EQ(gun.title.key, "lblGun");

    EXPECT_FALSE(turret->GetAll<Gun>()[0]->IsEnabled());
    // The first listener has no argument of its own and gets the 100, the second brings 10, so
    // Gun#2 ends at 110. The third switches off the copy itself.
    gun.onHit(100);
    EXPECT_EQ(turret->GetAll<Gun>()[1]->loaded, 110);
    EXPECT_FALSE(copy.IsActive());
    // The target "." was relinked to the copy, so the first tank stays on.
    EXPECT_TRUE(first.IsActive());
}

TEST_F(TemplateTest, ANestedTemplateIsOverridden) {
    SceneObject& copy = tank->Copy().Place();
    SceneObject *left = copy.Find("Left"), *right = copy.Find("Right");
    EXPECT_EQ(left->Get<Wheel>()->radius, 2);
    EXPECT_EQ(left->Get<Wheel>()->partner, left->Find("Hub")->Get<Wheel>());
    EXPECT_EQ(left->Find("Hub")->Get<Wheel>()->partner, left->Get<Wheel>());

    EXPECT_EQ(right->Get<Wheel>()->radius, 3);
    // This path is written in the tank's file, so "/Left" starts at the tank's root and not at the
    // wheel's.
    EXPECT_EQ(right->Get<Wheel>()->partner, left->Get<Wheel>());
    EXPECT_EQ(right->Get<Gun>()->loaded, 1);
    EXPECT_EQ(right->Get<Gun>()->paint->Name(), "blue");
    // The wheel's Hub and the added Nut; a second Hub would make three.
    EXPECT_EQ(right->ChildCount(), 2u);
    EXPECT_FALSE(right->Find("Hub")->Get<Wheel>());
}

TEST_F(TemplateTest, AnOriginalCanBeReadAndAnObjectOfASceneCopied) {
    EXPECT_EQ(tank->Get<Gun>()->loaded, 5);
    // Loading a template puts none of its components into the world.
    EXPECT_FALSE(world.Find<Gun>(true));

    SceneObject& row = tank->Copy().Place();
    // The value differs from the template's 5, which shows that the copy is made from the live
    // object.
    row.Get<Gun>()->loaded = 77;
    SceneObject& copy = CopyOf(row).Place(&row);
    EXPECT_EQ(copy.Get<Gun>()->loaded, 77);
    EXPECT_EQ(copy.Get<Gun>()->barrel, copy.Find("Turret/Barrel"));
}

TEST_F(TemplateTest, ServicesCanBeInjectedBeforeHooksRun) {
    Gun::log.clear();
    NewTree tree = tank->Copy();
    // Four Guns (Tank, two on Turret, Right) and three Wheels (Left, its Hub, Right); the Wheel of
    // Right's Hub was removed.
    ASSERT_EQ(tree.Components().size(), 7u);
    for (Component* component : tree.Components()) {
        if (Gun* gun = dynamic_cast<Gun*>(component)) gun->loaded += 1000;
    }
    // No hook has run yet, so the create hooks below see the changed values: 5 + 1000 and 1 +
    // 1000.
    EXPECT_EQ(Gun::log, "");
    tree.Place();
    EXPECT_THAT(Gun::log, testing::StartsWith("create Tank 1005;create Right 1001;"));
}
