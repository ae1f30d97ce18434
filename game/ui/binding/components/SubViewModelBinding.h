#pragma once

#include "game/ui/binding/IViewModelProvider.h"
#include "game/ui/binding/components/AbstractMemberBinding.h"

/// Provides a nested view model, held by a property of another one, to the bindings in its subtree. They reconnect
/// whenever the property changes.
class SubViewModelBinding final : public AbstractMemberBinding, public IViewModelProvider {
    ENGINE_CLASS(SubViewModelBinding)
public:
    ViewModelBase* GetViewModel() override;
    const engine::ClassInfo& GetViewModelType() const override;
    void CheckFields() const override;

private:
    void Connect() override;
    void Disconnect() override;
    void OnPropertyChanged();

    PropertyReference viewModelPropertyName;
    ViewModelType viewModelTypeName;
    PropertyEndPoint property;
    PropertyWatcher watcher;
    bool isConnected = false;
};
