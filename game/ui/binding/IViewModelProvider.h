#pragma once

#include <string>

class ViewModelBase;

/// A component that holds a view model for the bindings on its object and below.
class IViewModelProvider {
public:
    virtual ~IViewModelProvider() = default;
    virtual ViewModelBase* GetViewModel() const = 0;
    /// The full name of its class.
    virtual std::string GetViewModelTypeName() const = 0;
};

/// One that takes its view model from others, such as a row of a list or a window for any reward.
class IBindingTemplate : public IViewModelProvider {
public:
    /// The bindings below connect to it.
    virtual void InitChildBindings(ViewModelBase& viewModel) = 0;
};
