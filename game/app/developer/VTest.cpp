/*
 * Actions collect in a static list, which the next OnLateFrame of any instance empties before
 * running them.
 */
#include "game/app/developer/VTest.h"

ENGINE_MEMBERS(Vequor::VTest, engine::Component) {}

void Vequor::VTest::DrawGizmos(std::function<void()> action) {
    GizmosDrawer.push_back(std::move(action));
}

void Vequor::VTest::OnLateFrame() {
    for (const auto& action : std::exchange(GizmosDrawer, {}))
        action();
}
