#pragma once

#include <span>
#include <vector>

#include "engine/scene/Task.h"
#include "game/app/Dispatcher.h"

namespace engine {
class LodGroup;
class Renderer;
}  // namespace engine
class IOutlineController;
class VehicleController;

/// The renderers of a vehicle: whether they are shown, their outline, and the camouflage and decal on them.
class VehicleAppearance {
public:
    explicit VehicleAppearance(VehicleController& vehicle) : vehicle(vehicle) {}

    /// Once its player is known: collects the renderers and prepares the outline.
    void Initialize();
    /// Draws the camouflage and the decal as they load. Ends when both are on.
    engine::Task<> InitializeAppearance();

    /// With the vehicle, which is destroyed before its members are.
    void Unsubscribe() { subscriptions.Clear(); }

    bool IsVisible() const { return visible; }
    /// Whether the renderers were switched.
    bool SetIsVisible(bool shown);
    float Transparency() const { return transparency; }
    /// From 0, solid, to 1. For vehicles that hide the player's own.
    void SetTransparency(float value);
    bool IsMarked() const { return isMarked; }
    void SetIsMarked(bool marked);

    /// They are shown, hidden and outlined with the vehicle from now on.
    void AddRenderers(std::span<engine::Renderer* const> added);

private:
    void RefreshRenderers();
    /// The meshes are only drawn, so their CPU copies go once they are uploaded.
    void ReleaseMeshData() const;
    void OnBattleStickerDrawn(EventId, EventInfo*);

    VehicleController& vehicle;
    engine::Handle<engine::LodGroup> lodGroup;
    IOutlineController* outlineController = nullptr;
    std::vector<engine::Handle<engine::Renderer>> renderers;
    Dispatcher::Subscriptions subscriptions;
    float transparency = 0;
    bool visible = true, isMarked = false;
};
