#pragma once

#include <vector>

#include "game/app/Dispatcher.h"
#include "game/model/catalogue/ModuleType.h"

namespace engine {
class Material;
}

/// The part of a model that stands for one kind of module.
struct SelectableModule {
    ENGINE_RECORD(SelectableModule)
    ModuleType type = ModuleType::None;
    engine::Handle<engine::SceneObject> target;
    bool includeChildren = false;
    bool hidden = false;  // it shows only while it is highlighted
};

/// Lights up the module that is selected in the module shop.
class ModuleHighlighter : public engine::Component {
    ENGINE_CLASS(ModuleHighlighter)
protected:
    void OnCreate() override;

private:
    void OnModuleSelected(EventId, EventInfo* info);
    void SetHighlight(const SelectableModule& entry, bool on) const;

    std::vector<SelectableModule> modules;
    std::shared_ptr<engine::Material> highlightMaterial;
    const SelectableModule* lastSelected = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
