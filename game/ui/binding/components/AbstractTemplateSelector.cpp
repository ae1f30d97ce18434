#include "game/ui/binding/components/AbstractTemplateSelector.h"

#include "engine/base/Format.h"
#include "engine/services/Container.h"

using engine::ClassInfo;
using engine::Error;
using engine::SceneObject;

ENGINE_MEMBERS(AbstractTemplateSelector, AbstractMemberBinding) {
    members.Field("templatesRoot", &AbstractTemplateSelector::templatesRoot);
    members.Field("viewModelPropertyName", &AbstractTemplateSelector::viewModelPropertyName);
    members.Service(&AbstractTemplateSelector::container);
}

void AbstractTemplateSelector::CheckFields() const {
    viewModelPropertyName.Require("viewModelPropertyName");
}

std::vector<AbstractTemplateSelector::TemplateEntry>& AbstractTemplateSelector::Templates() {
    if (!std::exchange(isCached, true)) CacheTemplatesBelow(templatesRoot ? *templatesRoot : GetObject());
    return templates;
}

void AbstractTemplateSelector::CacheTemplatesBelow(const SceneObject& parent) {
    for (SceneObject* child : parent.Children()) {
        BindingTemplate* found = BindingTemplate::Of(*child);
        if (!found) {
            CacheTemplatesBelow(*child);
            continue;
        }
        // Templates inside this one belong to its own lists.
        child->SetActive(false);
        found->MarkManaged();
        templates.push_back({&found->GetViewModelType(), std::make_unique<engine::TreeCopier>(*child), {}});
    }
}

AbstractTemplateSelector::TemplateEntry& AbstractTemplateSelector::FindTemplateForType(
    const ClassInfo& type) {
    for (const ClassInfo* level = &type; level; level = level->base) {
        TemplateEntry* match = nullptr;
        for (TemplateEntry& entry : Templates()) {
            if (entry.type != level) continue;
            if (match)
                throw Error(
                    engine::Format("Multiple templates were found that match type {0}. This can be caused by "
                                   "providing multiple "
                                   "templates that match types {0} inherits from the same level. Remove one "
                                   "or provide a template "
                                   "that more specifically matches the type.",
                                   type.name));
            match = &entry;
        }
        if (match) return *match;
    }
    throw Error("Could not find any template matching type " + type.name);
}

BindingTemplate& AbstractTemplateSelector::Clone(const TemplateEntry& entry) {
    // Not Container::Place: that waits while the container is placing the screen around this list.
    engine::NewTree tree = entry.copier->Copy();
    for (engine::Component* component : tree.Components())
        container->Inject(*component);
    BindingTemplate& instance = *BindingTemplate::Of(tree.Place(&ItemsContainer()));
    instance.MarkManaged();
    return instance;
}

BindingTemplate& AbstractTemplateSelector::Acquire(TemplateEntry& entry) {
    while (!entry.pool.empty()) {
        BindingTemplate* idle = entry.pool.back().Get();
        entry.pool.pop_back();
        if (idle) return *idle;
    }
    return Clone(entry);
}

void AbstractTemplateSelector::InstantiateTemplate(engine::Object* viewModel, std::size_t index) {
    // The slot comes first: when there is no template, the positions of the others still match the collection's.
    const auto slot = instances.emplace(instances.begin() + static_cast<std::ptrdiff_t>(index));
    if (!viewModel) return;
    TemplateEntry& entry = FindTemplateForType(viewModel->GetClass());
    BindingTemplate& view = Acquire(entry);
    SceneObject& object = view.GetObject();
    ComparableItem* item = object.Get<ComparableItem>();
    *slot = {view, &entry, item};

    if (item) OnItemAdded(*item);
    object.SetSiblingIndex(static_cast<int>(index));
    // Templates are only instantiated for view models.
    view.InitChildBindings(static_cast<ViewModelBase&>(*viewModel));
    object.SetActive(true);
}

void AbstractTemplateSelector::DestroyTemplate(std::size_t index) {
    const Instance instance = instances.at(index);
    instances.erase(instances.begin() + static_cast<std::ptrdiff_t>(index));
    if (instance.item) OnItemRemoved(*instance.item);
    if (!instance.view) return;
    instance.view->GetObject().SetActive(false);
    instance.view->SetBindings(nullptr);
    Release(*instance.view, *instance.entry);
}

void AbstractTemplateSelector::DestroyAllTemplates() {
    while (!instances.empty())
        DestroyTemplate(instances.size() - 1);
}
