#pragma once

#include <functional>
#include <vector>

#include "engine/scene/Component.h"

namespace Vequor {

/// Runs debug drawing code once, late in the frame in which it was handed in.
class VTest : public engine::Component {
    ENGINE_CLASS(VTest)
public:
    static void DrawGizmos(std::function<void()> action);

protected:
    void OnLateFrame() override;

private:
    inline static std::vector<std::function<void()>> GizmosDrawer;
};

}  // namespace Vequor
