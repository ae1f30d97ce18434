#pragma once

#include <optional>

#include "engine/services/Lifecycle.h"
#include "game/ui/binding/DependencyChangesUpdater.h"
#include "game/ui/binding/IModelBase.h"

/// Base of the features' models. A setter raises a notification only when the value changes:
///     void SetLevel(int value) { Set(level, value, "Level"); }
/// Models may follow other models, see DependencyChangesUpdater.h.
class ModelBase : public engine::Object,
                  public virtual IModelBase,
                  public engine::Initializable,
                  public engine::Disposable {
    ENGINE_CLASS(ModelBase)
public:
    const engine::Stream<std::string>& ModelChangesStream() const override { return modelChanges; }
    void Initialize() override { dependencyChangesUpdater.emplace(*this); }
    void Dispose() override;

protected:
    virtual void OnPropertyChanged(const std::string& name) { modelChanges.Send(name); }
    template <class T>
    void Set(T& field, std::type_identity_t<T> value, const char* name) {
        if (field == value) return;
        field = std::move(value);
        OnPropertyChanged(name);
    }

private:
    engine::Stream<std::string> modelChanges;
    std::optional<DependencyChangesUpdater> dependencyChangesUpdater;
};
