/*
 * Remembers the template from which a pooled entry was spawned, so that Despawn can hand both back
 * to the pool.
 */
#include "game/hangar/mapselection/MapSelectorItem.h"

#include "game/hangar/mapselection/MapSelectorItemPool.h"

ENGINE_MEMBERS(MapSelectorItem, engine::Component) {
    members.Operation("OnClick", &MapSelectorItem::OnClick);
    members.Service(&MapSelectorItem::mapSelectorItemPool);
}

void MapSelectorItem::Initialize(const std::shared_ptr<engine::Template>& model) {
    // Listeners from the entry's previous use mustn't hear of this one.
    OnDespawn.Clear();
    itemTemplate = model;
}

void MapSelectorItem::Despawn() {
    mapSelectorItemPool->Despawn(itemTemplate, *this);
    OnDespawn(*this);
}
