/*
 * Both bindings find the view model by the type that declares the bound property, attach to that
 * property and watch it, so that each announcement rebuilds what is shown. TemplateBinding keeps a
 * single instance, while CollectionBinding fills a row of them and, for an observable list, then
 * applies single changes by index. The two Release overrides differ: one destroys the instance,
 * the other puts it into its entry's pool for reuse.
 */
#include "game/ui/binding/components/TemplateBindings.h"

using engine::Error;
using engine::ListChange;

ENGINE_MEMBERS(TemplateBinding, AbstractTemplateSelector) {}

ENGINE_MEMBERS(CollectionBinding, AbstractTemplateSelector) {
    members.Field("itemsContainer", &CollectionBinding::itemsContainer);
    members.Field("templateInitialPoolCount", &CollectionBinding::templateInitialPoolCount);
}

void TemplateBinding::CheckFields() const {
    AbstractTemplateSelector::CheckFields();
    if (!viewModelPropertyName.member->type->object)
        throw Error(viewModelPropertyName.ToString() + " holds no view model");
}

void TemplateBinding::Connect() {
    engine::Object* viewModel = FindViewModel(*viewModelPropertyName.type);
    if (!viewModel) return;
    property.Attach(*viewModel, *viewModelPropertyName.member);
    // The watcher reports only later changes, so the current value needs the explicit call below.
    // For a view model that raises no notifications, that call is the only one.
    watcher.Start(*viewModel, *viewModelPropertyName.member, {this, &TemplateBinding::ShowViewModel});
    ShowViewModel();
}

void TemplateBinding::Disconnect() {
    watcher.Stop();
    DestroyAllTemplates();
}

void TemplateBinding::ShowViewModel() {
    DestroyAllTemplates();
    engine::Object* shown = property.GetObject();
    // The old instance is already gone here, so a property that turns null shows nothing and also
    // raises the error. CollectionBinding accepts null and just stays empty.
    if (!shown)
        throw Error("TemplateBinding cannot bind to null property in view: " +
                    viewModelPropertyName.ToString() + ".");
    InstantiateTemplate(shown, 0);
}

// --- Collections

void CollectionBinding::RaiseNotACollection() const {
    throw Error("Property " + viewModelPropertyName.ToString() +
                " is not a collection and cannot be used to bind collections.");
}

void CollectionBinding::CheckFields() const {
    AbstractTemplateSelector::CheckFields();
    const engine::FieldType& type = *viewModelPropertyName.member->type;
    // A ViewModelList is no object, so it is recognised by its type. Whether an object really is a
    // list shows only in its value, which BindCollection checks.
    if (!type.object && type.type != typeid(ViewModelList)) RaiseNotACollection();
}

void CollectionBinding::Connect() {
    WarmUpPool();
    engine::Object* viewModel = FindViewModel(*viewModelPropertyName.type);
    if (!viewModel) return;
    property.Attach(*viewModel, *viewModelPropertyName.member);
    watcher.Start(*viewModel, *viewModelPropertyName.member, {this, &CollectionBinding::BindCollection});
    BindCollection();
}

void CollectionBinding::Disconnect() {
    watcher.Stop();
    // Ends before the instances go, so that no later change of the list can add one to a
    // disconnected binding.
    changes.End();
    DestroyAllTemplates();
}

// Runs on connecting and on each announcement. The property may hold another list by then, so the
// subscription to the old one and its instances go first.
void CollectionBinding::BindCollection() {
    changes.End();
    DestroyAllTemplates();
    if (viewModelPropertyName.member->type->type == typeid(ViewModelList)) {
        // InstanceCount() as the index appends: with two instances shown, the next item gets index
        // 2.
        for (const auto& item : *static_cast<const ViewModelList*>(property.GetValue().data))
            InstantiateTemplate(item.get(), InstanceCount());
        return;
    }
    engine::Object* collection = property.GetObject();
    if (!collection) return;
    const auto* list = dynamic_cast<engine::AnyObservableList*>(collection);
    if (!list || !list->ItemType().object) RaiseNotACollection();
    // No loop fills in the items here, unlike for a ViewModelList: the instances come from the
    // changes that the subscription reports.
    changes = list->Subscribe([this, objectOf = list->ItemType().object](const ListChange& change) {
        switch (change.kind) {
            case ListChange::Kind::Added:
                return InstantiateTemplate(objectOf(change.item), change.index);
            case ListChange::Kind::Removed:
                return DestroyTemplate(change.index);
            case ListChange::Kind::Cleared:
                return DestroyAllTemplates();
        }
    });
}

void CollectionBinding::Release(BindingTemplate& instance, TemplateEntry& entry) {
    instance.GetObject().SetAsLastChild();  // so that sibling positions count only what is shown
    entry.pool.emplace_back(instance);
}

void CollectionBinding::WarmUpPool() {
    // Both Connect and an enclosing binding may call this, but the pool is filled only once.
    if (std::exchange(isWarm, true)) return;
    for (TemplateEntry& entry : Templates()) {
        for (int i = 0; i < templateInitialPoolCount; ++i) {
            BindingTemplate& instance = Clone(entry);
            entry.pool.emplace_back(instance);
            // With two templates and a count of 3, six idle instances are made, and the bindings
            // nested in them fill their own pools now instead of when they first connect.
            for (CollectionBinding* nested : instance.GetObject().GetAllInChildren<CollectionBinding>(true))
                nested->WarmUpPool();
        }
    }
}
