#pragma once

class ViewModelBase;
namespace engine {
class ClassInfo;
class Component;
}  // namespace engine

/// A component that holds a view model for the bindings on its object and below.
class IViewModelProvider {
public:
    virtual ~IViewModelProvider() = default;
    /// Null while it has none.
    virtual ViewModelBase* GetViewModel() = 0;
    /// The class of the view models that it holds.
    virtual const engine::ClassInfo& GetViewModelType() const = 0;
};

/// Null when the component is no provider.
IViewModelProvider* AsViewModelProvider(engine::Component& component);
