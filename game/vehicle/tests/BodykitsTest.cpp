// The parts of the body kits that need no running game.
#include <gtest/gtest.h>

#include "engine/graphics/Material.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/World.h"
#include "game/model/catalogue/BodykitData.h"
#include "game/model/tests/shared/ModelTest.h"
#include "game/vehicle/bodykits/BodykitInEditor.h"
#include "game/vehicle/bodykits/StickerKits.h"

using namespace engine;

namespace {

using BodykitsTest = ModelTest;

// ParseList has to look below the children too, since one of the two objects with number 12 hangs
// under the turret. The kits are 12 (left and right) and 3. Neither a name without a number nor
// one with text after its number may add a third kit.
TEST_F(BodykitsTest, StickerObjectsAreGroupedByTheNumberInTheirName) {
    SceneObject& model = SceneObject::Create("Model");
    SceneObject& left = SceneObject::Create("Stickers_12", &model);
    SceneObject& right = SceneObject::Create("Turret_stickers_12", &SceneObject::Create("Turret", &model));
    SceneObject& other = SceneObject::Create("Stickers_3", &model);
    SceneObject::Create("Stickers_Body", &model);
    SceneObject::Create("Stickers_3_old", &model);

    const std::vector<StickerKitDR> kits = StickerKitDR::ParseList(model);
    ASSERT_EQ(kits.size(), 2u);
    // Each kit gets the same id, so the kit of number 3 has to switch its object off, not merely
    // leave it alone.
    for (const StickerKitDR& kit : kits)
        kit.TryActivate(12);
    EXPECT_TRUE(left.IsActive() && right.IsActive());
    EXPECT_FALSE(other.IsActive());
}

TEST_F(BodykitsTest, AStickerGridIsCountedInRowsFromOne) {
    SceneObject& object = SceneObject::Create("Sticker");
    object.SetActive(false);
    const auto& kit = object.Add<StickerKitFN>();
    // Ids count from 1 and fill rows of four, a quarter apart. Id 6 has index 5, which is row 1,
    // column 1: x is 0.25, and y drops from 0.5 to 0.25.
    EXPECT_EQ(kit.OffsetOf(1), Vector2(0, 0.5f));
    EXPECT_EQ(kit.OffsetOf(4), Vector2(0.75f, 0.5f));
    EXPECT_EQ(kit.OffsetOf(6), Vector2(0.25f, 0.25f));
}

TEST_F(BodykitsTest, TheEditorWritesBackTheRecordThatItLoaded) {
    // The fractions have exact binary forms, so their text survives a trip through a float. The
    // six gains all differ, so two that were swapped would show.
    const Value record =
        ParseJson(R"({"id": 7, "hidden": true, "vip": true, "availabilityLevel": 3, "position": 2,
        "lifetime": 1.5, "damageGain": 0.5, "rocketDamageGain": 0.25, "armorGain": 0.125, "rofGain": 0.75,
        "ircmRofGain": 1.5, "speedGain": 2.5, "pricesToGroups": [{"currency": "Gold", "value": "5"}]})");
    auto& editor = SceneObject::Create("Editor").Add<BodykitInEditor>();
    editor.LoadFromDictionary(record);
    EXPECT_EQ(WriteJson(editor.ToDictionary()), WriteJson(record));
}

TEST(StickerKits, AListedStickerShowsAtItsOffsetAndAnotherHides) {
    // There is no fixture here, so the test makes the world for its objects itself.
    engine::World world;
    engine::SceneObject& object = engine::SceneObject::Create("Sticker");
    auto& renderer = object.Add<engine::MeshRenderer>();
    renderer.SetSharedMaterial(std::make_shared<engine::Material>());
    auto& kit = object.Add<StickerKitSK>();
    kit.offsets = {{.id = 4, .value = {0.25f, 0.5f}}};

    // The unlisted id comes first, so the listed one must also bring back an object that is
    // already hidden.
    kit.TryActivate(5);
    EXPECT_FALSE(object.IsActive());
    kit.TryActivate(4);
    EXPECT_TRUE(object.IsActive());
    EXPECT_EQ(renderer.SharedMaterial()->TextureOffset(engine::PropertyName("_MainTex")),
              (engine::Vector2{0.25f, 0.5f}));
}

}  // namespace
