#pragma once

#include <span>

namespace engine {
class Renderer;
}

/// The outline of a vehicle that the local player aims at.
class IOutlineController {
public:
    virtual ~IOutlineController() = default;
    /// Prepares it, hidden, in the look of an ally or of an enemy.
    virtual void Init(bool isFriend) = 0;
    virtual void ShowOutline(bool show) = 0;
    /// Outlines these too: parts that were attached after Init.
    virtual void AddRenderers(std::span<engine::Renderer* const> rends) = 0;
};

namespace VQ::FX {

/// For vehicles that are never outlined.
class OutlineControllerDummy final : public IOutlineController {
public:
    void Init(bool) override {}
    void ShowOutline(bool) override {}
    void AddRenderers(std::span<engine::Renderer* const>) override {}
};

}  // namespace VQ::FX
