// Levels of detail.
#pragma once

#include <span>
#include <vector>

#include "engine/graphics/Renderer.h"

namespace engine {

/// Level of detail: shows one of several sets of renderers, by size on the screen.
class LodGroup : public Component {
    ENGINE_CLASS(LodGroup)
public:
    struct Level {
        ENGINE_RECORD(Level)
        float screenHeight = 0;  // shown while the group covers at least this fraction of the screen height
        std::vector<Handle<Renderer>> renderers;
    };

    const std::vector<Level>& Levels() const { return levels; }
    void SetLevels(std::vector<Level> list);
    void AddRenderers(int level, std::span<Renderer* const> renderers);
    /// Forces a level; the number of levels hides all, and -1 restores automatic selection.
    void ForceLevel(int level) { forced = level; }
    void RecalculateBounds();
    const Bounds& LocalBounds() const { return bounds; }

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class SceneDrawer;
    void Choose(const Camera& camera, float bias);
    std::vector<Level> levels;
    Bounds bounds;
    int forced = -1, shown = -1;
};

}  // namespace engine
