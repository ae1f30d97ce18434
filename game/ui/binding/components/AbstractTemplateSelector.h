#pragma once

#include <memory>
#include <vector>

#include "engine/content/Template.h"
#include "game/ui/binding/components/AbstractMemberBinding.h"
#include "game/ui/binding/components/BindingTemplate.h"
#include "game/ui/widgets/ComparableItem.h"

namespace engine {
class Container;
}

/// Base of the bindings that show view models by copying templates. The templates are the BindingTemplates below
/// `templatesRoot`; a view model gets the one of its class, or else of its nearest base class.
class AbstractTemplateSelector : public AbstractMemberBinding, public IComparableItemsManager {
    ENGINE_CLASS(AbstractTemplateSelector)
public:
    /// The instances that show the view models, in order.
    std::size_t InstanceCount() const { return instances.size(); }

    void CheckFields() const override;

protected:
    struct TemplateEntry {
        const engine::ClassInfo* type;
        std::unique_ptr<engine::TreeCopier> copier;
        std::vector<engine::Handle<BindingTemplate>> pool;  // idle instances
    };

    void OnCreate() override { Templates(); }  // hides them before their own bindings are enabled

    std::vector<TemplateEntry>& Templates();
    /// A hidden copy at the end of the container.
    BindingTemplate& Clone(const TemplateEntry& entry);
    /// Shows the view model at that position; null leaves a gap, which keeps later positions right.
    void InstantiateTemplate(engine::Object* viewModel, std::size_t index);
    void DestroyTemplate(std::size_t index);
    void DestroyAllTemplates();

    virtual engine::SceneObject& ItemsContainer() const { return GetObject(); }
    /// Receives an instance that has been hidden and disconnected.
    virtual void Release(BindingTemplate& instance, TemplateEntry& entry) = 0;

    PropertyReference viewModelPropertyName;
    PropertyEndPoint property;
    PropertyWatcher watcher;

private:
    struct Instance {
        engine::Handle<BindingTemplate> view;
        TemplateEntry* entry = nullptr;
        engine::Handle<ComparableItem> item;
    };
    void CacheTemplatesBelow(const engine::SceneObject& parent);
    TemplateEntry& FindTemplateForType(const engine::ClassInfo& type);
    BindingTemplate& Acquire(TemplateEntry& entry);

    engine::Handle<engine::SceneObject> templatesRoot;  // defaults to its own object
    engine::Container* container = nullptr;
    std::vector<TemplateEntry> templates;
    bool isCached = false;
    std::vector<Instance> instances;
};
