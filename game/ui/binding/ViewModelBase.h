#pragma once

#include <forward_list>
#include <optional>

#include "engine/services/Lifecycle.h"
#include "game/ui/binding/DependencyChangesUpdater.h"

/// Base of the view models. A binding rereads a property when its change is notified; setters work as in ModelBase.
/// Code that creates one without the container must call Initialize and Dispose.
class ViewModelBase : public engine::Object, public engine::Initializable, public engine::Disposable {
    ENGINE_CLASS(ViewModelBase)
public:
    /// Takes the view model and the property's name.
    engine::Event<ViewModelBase&, std::string_view> PropertyChanged;
    /// The change event of one property. Bindings listen here, so a change wakes only the affected ones.
    engine::Event<>& ChangeEventOf(const engine::PropertyMember& property);

    void Initialize() override;
    void Dispose() override;
    virtual void TriggerAllUpdateMethods();

protected:
    virtual void Initializing() {}
    virtual void Disposing() {}
    virtual void OnPropertyChanged(std::string_view name);
    template <class T>
    void Set(T& field, std::type_identity_t<T> value, std::string_view name) {
        if (field == value) return;
        field = std::move(value);
        OnPropertyChanged(name);
    }

private:
    struct WatchedProperty {
        explicit WatchedProperty(std::string_view name) : name(name) {}
        std::string_view name;
        engine::Event<> changed;
    };

    std::optional<DependencyChangesUpdater> dependencyChangesUpdater;
    std::forward_list<WatchedProperty> watched;
};

/// A collection that is only ever replaced whole; engine::ObservableList is for those that change item by item.
using ViewModelList = std::vector<std::shared_ptr<ViewModelBase>>;
