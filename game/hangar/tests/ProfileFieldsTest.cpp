/*
 * Checks that a ProfileFieldsVisualizer writes profile values into its labels when a listed event
 * arrives. The panel is built detached, given its fields and events, and then placed in the
 * running game, where a change of the balance triggers the update.
 */
#include <gtest/gtest.h>

#include "engine/content/Template.h"
#include "engine/interface/Label.h"
#include "engine/services/Container.h"
#include "game/model/IProfile.h"
#include "game/playtest/Playtest.h"
#include "game/ui/widgets/state/FieldsVisualizer.h"
#include "game/util/tests/Prepared.h"

using namespace engine;

TEST(ProfileFieldsVisualizer, ShowsTheProfileAfterTheListedEvents) {
    playtest::Playtest test;
    test.Run("player Silver 1200\nstart");
    std::unique_ptr<SceneObject> panel = SceneObject::CreateDetached("Panel");
    const auto addLabel = [&]() -> Label& {
        SceneObject& object = SceneObject::Create("Label", panel.get());
        object.Add<UIRect>();
        return object.Add<Label>();
    };
    Label &name = addLabel(), &silver = addLabel();
    auto& visualizer = panel->Add<ProfileFieldsVisualizer>();
    SetField(visualizer, "fieldsData",
             std::vector<FieldsVisualizer::FieldData>{{.fieldName = "PlayerName", .graphic = name},
                                                      {.fieldName = "Silver", .graphic = silver}});
    // Set before the panel is placed, so the component enters the world with its configuration
    // complete.
    SetField(visualizer, "updateEvents", std::vector{EventId::ProfileMoneyChange});
    test.Host().Get<Container>().Place(NewTree(std::move(panel)));

    auto& profile = test.Host().Get<IProfile>();
    // 1200 and 34 make 1234, shown with a thousands separator.
    profile.ReplenishBalance(VQ::Price::Silver(34));
    EXPECT_EQ(silver.GetText(), "1,234");
    // The name did not change, but an event that is listed refreshes the other fields along with
    // the silver.
    EXPECT_EQ(name.GetText(), profile.PlayerName());
}
