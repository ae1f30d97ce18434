#pragma once

#include "game/ui/binding/IViewModelProvider.h"
#include "game/ui/binding/components/AbstractMemberBinding.h"

/// Provides the view model that a property of another one holds to the bindings on its object and below. They
/// connect anew whenever the property is announced.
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
