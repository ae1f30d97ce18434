#pragma once

#include <memory>

#include "engine/base/Delegate.h"
#include "engine/scene/Component.h"
#include "game/util/scene/MultiTemplatePool.h"

class MapSelectorItemPool;

/// An entry of the map selection's list. Entries are pooled, and keep their matchmaker while they lie in the pool.
class MapSelectorItem : public engine::Component, public IReinitializable {
    ENGINE_CLASS(MapSelectorItem)
public:
    /// Called by the pool on each spawn.
    void Initialize(const std::shared_ptr<engine::Template>& model) override;
    /// Returns it to the pool, then raises OnDespawn.
    virtual void Despawn();
    /// The player has selected the entry.
    virtual void OnClick() {}

    engine::Event<MapSelectorItem&> OnDespawn;

private:
    std::shared_ptr<engine::Template> itemTemplate;
    MapSelectorItemPool* mapSelectorItemPool = nullptr;
};
