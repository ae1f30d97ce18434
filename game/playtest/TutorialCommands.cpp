// What scripts can do and see in the tutorials.
#include "engine/interface/UIRect.h"
#include "engine/scene/World.h"
#include "game/hangar/tutorials/TutorialsController.h"
#include "game/model/IProfile.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/start/Application.h"
#include "game/tutorial/BattleTutorial.h"

using namespace engine;

namespace playtest {
namespace {

const Probe lesson("lesson", [](Client&, std::string_view) {
    return BattleTutorial::Instance ? std::string(NameOf(BattleTutorial::Instance->CurrentBattleLesson()))
                                    : "";
});

const Probe tutorialsDone("tutorials-done", [](Client& client, std::string_view) {
    return Format("{0}", client.Get<IProfile>().TutorialIndex());
});

/// Taps the control at which the hangar tutorials' arrow points.
const Command followArrow("follow-arrow", 0, [](Client& client, const Words&) {
    const auto findControl = [&]() -> const SceneObject* {
        const auto* controller = client.Game().World().Find<TutorialsController>();
        return controller ? controller->PointedControl() : nullptr;
    };
    client.Run(1);  // windows come to rest
    if (!client.RunUntil(findControl)) throw Error("no arrow is shown");
    const Vector2 center = UIRect::Of(*findControl())->ScreenRect().Center();
    client.Stroke(center, center);
});

}  // namespace
}  // namespace playtest
