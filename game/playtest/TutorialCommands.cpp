// What scripts can do and see in the tutorials.
#include "engine/interface/UIRect.h"
#include "engine/scene/World.h"
#include "game/model/IProfile.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/start/Application.h"
#include "game/tutorial/BattleTutorial.h"
#include "game/tutorial/TutorialsController.h"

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

/// Taps whatever is under the tip of the hangar tutorials' arrow.
const Command followArrow("follow-arrow", 0, [](Client& client, const Words&) {
    const auto findArrow = [&]() -> const SceneObject* {
        const auto* controller = client.Game().World().Find<TutorialsController>();
        const SceneObject* arrow = controller ? controller->GetObject().FindDeep("Arrow") : nullptr;
        return arrow && arrow->IsActiveInTree() ? arrow : nullptr;
    };
    client.Run(1);  // windows come to rest
    if (!client.RunUntil(findArrow)) throw Error("no arrow is shown");
    const Vector2 tip = UIRect::Of(*findArrow()->Parent())->ScreenRect().Center();
    client.Stroke(tip, tip);
});

}  // namespace
}  // namespace playtest
