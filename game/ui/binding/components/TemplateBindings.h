#pragma once

#include "engine/base/Observable.h"
#include "game/ui/binding/components/AbstractTemplateSelector.h"

/// Shows the view model that a property holds, with the template of its class.
class TemplateBinding : public AbstractTemplateSelector {
    ENGINE_CLASS(TemplateBinding)
public:
    void CheckFields() const override;

private:
    void Connect() override;
    void Disconnect() override;
    void Release(BindingTemplate& instance, TemplateEntry&) override { instance.GetObject().Destroy(); }
    void ShowViewModel();
};

/// Shows one object for each view model of a collection, in its order, and reuses the objects. The property is an
/// engine::ObservableList of pointers to view models, whose changes it follows, or a ViewModelList. Announcing the
/// property rebinds the whole collection.
class CollectionBinding : public AbstractTemplateSelector {
    ENGINE_CLASS(CollectionBinding)
public:
    void CheckFields() const override;

private:
    void Connect() override;
    void Disconnect() override;
    engine::SceneObject& ItemsContainer() const override {
        return itemsContainer ? *itemsContainer : GetObject();
    }
    void Release(BindingTemplate& instance, TemplateEntry& entry) override;

    void WarmUpPool();
    void BindCollection();
    [[noreturn]] void RaiseNotACollection() const;

    engine::Handle<engine::SceneObject> itemsContainer;  // defaults to its own object
    int templateInitialPoolCount = 0;                    // idle instances to make of each template in advance
    bool isWarm = false;
    engine::Subscription changes;
};
