/*
 * Turns a ping into a state for the activation script on the same object, and remembers it so that
 * OnStart can apply it again.
 */
#include "game/loading/PingIndicator.h"

#include "engine/scene/SceneObject.h"
#include "game/ui/widgets/ActivationScript.h"

ENGINE_MEMBERS(Vequor::Loading::PingIndicator, engine::Component) {
    members.Field("pingGood", &Vequor::Loading::PingIndicator::pingGood);
    members.Field("pingNormal", &Vequor::Loading::PingIndicator::pingNormal);
}

namespace Vequor::Loading {

void PingIndicator::OnStart() {
    Show(state);
}
void PingIndicator::SetPing(int milliseconds) {
    // Both limits are inclusive: with 100 and 250, a ping of 100 gives 1, 101 and 250 give 2, and
    // 251 gives 3.
    Show(milliseconds <= pingGood ? 1 : milliseconds <= pingNormal ? 2 : 3);
}
void PingIndicator::Show(int next) {
    state = next;
    if (auto* helper = GetObject().Get<ActivationScriptBase>()) helper->SetState(state);
}

}  // namespace Vequor::Loading
