/*
 * Marks the parts of a model that belong to the selected module by adding an overlay material to
 * their renderers. ModuleSelected carries a button's index, which is turned into an entry of
 * modules, and lastSelected remembers the lit entry so that the next event can undo it.
 */
#include "game/hangar/modules/ModuleHighlighter.h"

#include <algorithm>

#include "engine/graphics/Renderer.h"
#include "game/app/Events.h"
#include "game/render/outline/OverlayMaterial.h"

using engine::Renderer;

ENGINE_MEMBERS(SelectableModule) {
    members.Field("type", &SelectableModule::type);
    members.Field("target", &SelectableModule::target);
    members.Field("includeChildren", &SelectableModule::includeChildren);
    members.Field("hidden", &SelectableModule::hidden);
}
ENGINE_MEMBERS(ModuleHighlighter, engine::Component) {
    members.Field("modules", &ModuleHighlighter::modules);
    members.Required("highlightMaterial", &ModuleHighlighter::highlightMaterial);
}

void ModuleHighlighter::OnCreate() {
    for (const SelectableModule& entry : modules) {
        if (entry.hidden) entry.target->SetActive(false);
    }
    subscriptions.Add(EventId::ModuleSelected, {this, &ModuleHighlighter::OnModuleSelected});
}

void ModuleHighlighter::OnModuleSelected(EventId, EventInfo* info) {
    const int index = info->As<ItemEvent>().id;
    // Indices count from 0 and types from 1: index 2 looks for the type with value 3, and -1 for
    // value 0.
    const auto found =
        std::ranges::find(modules, static_cast<ModuleType>(index + 1), &SelectableModule::type);
    // Points into modules, so that vector must not change afterwards, or lastSelected would
    // dangle.
    const SelectableModule* selected = found == modules.end() ? nullptr : &*found;
    // An index without an entry leaves the old highlight on, except -1, which clears it.
    if (selected == lastSelected || (!selected && index != -1)) return;
    // The old entry goes first: if both shared a target, the other order could hide what was just
    // shown.
    if (lastSelected) SetHighlight(*lastSelected, false);
    if (selected) SetHighlight(*selected, true);
    lastSelected = selected;
}

void ModuleHighlighter::SetHighlight(const SelectableModule& entry, bool on) const {
    const auto change = on ? OverlayMaterial::Add : OverlayMaterial::Remove;
    for (Renderer* renderer : entry.includeChildren ? entry.target->GetAllInChildren<Renderer>(true)
                                                    : entry.target->GetAll<Renderer>())
        change(*renderer, highlightMaterial);
    if (entry.hidden) entry.target->SetActive(on);
}
