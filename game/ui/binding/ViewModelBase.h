#pragma once

#include <optional>

#include "engine/services/Lifecycle.h"
#include "game/ui/binding/DependencyChangesUpdater.h"

/// Base of what screens are bound to: it copies from models what they show. A screen takes a property anew when its name
/// is announced; setters work as in ModelBase. Whoever makes one without the container calls Initialize and Dispose.
class ViewModelBase : public engine::Object, public engine::Initializable, public engine::Disposable {
    ENGINE_CLASS(ViewModelBase)
public:
    /// Takes the view model and the property's name.
    engine::Event<ViewModelBase&, const std::string&> PropertyChanged;

    void Initialize() override;
    void Dispose() override;
    virtual void TriggerAllUpdateMethods();

protected:
    virtual void Initializing() {}
    virtual void Disposing() {}
    virtual void OnPropertyChanged(const std::string& name) { PropertyChanged(*this, name); }
    template <class T>
    void Set(T& field, std::type_identity_t<T> value, const char* name) {
        if (field == value) return;
        field = std::move(value);
        OnPropertyChanged(name);
    }

private:
    std::optional<DependencyChangesUpdater> dependencyChangesUpdater;
};
