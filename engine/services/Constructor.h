// Constructor injection for plain objects.
#pragma once

#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/Services.h"

namespace engine {

class Container;
struct BuildContext;

/// The object that requests a service.
struct Requester {
    std::string_view name;
    TypeKey type = {};               // while its constructor runs,
    const Object* object = nullptr;  // afterwards the object itself
};

/// Resolves a request in a scope; the Error on failure names the requester and the contract.
std::vector<Service> Resolve(Container& scope, const ServiceRequest& request, const Requester& requester);

/// A placeholder for one constructor parameter. It converts to the parameter's type by resolving that service.
class AnyServiceParameter {
public:
    AnyServiceParameter(Container& scope, const TypeKey& requester) : scope(scope), requester(requester) {}

protected:
    void* Get(const TypeKey& contract, ServiceRequest::Amount amount) const;
    std::vector<Service> Get(const ServiceRequest& request) const;

private:
    Container& scope;
    const TypeKey& requester;
};
template <class T>
class ServiceParameter : AnyServiceParameter {
public:
    explicit ServiceParameter(Container& scope) : AnyServiceParameter(scope, TypeKey::Of<T>()) {}

    template <class S>
        requires(std::is_class_v<S> && !ServiceValue<std::remove_const_t<S>> &&
                 !std::is_same_v<std::remove_const_t<S>, T>)  // that would be a copy
    operator S&() const {
        return *static_cast<S*>(Get(TypeKey::Of<std::remove_const_t<S>>(), ServiceRequest::Amount::One));
    }
    template <class S>
    operator S*() const {
        return static_cast<S*>(Get(TypeKey::Of<std::remove_const_t<S>>(), ServiceRequest::Amount::OneOrNone));
    }
    template <ServiceValue F>
        requires(!std::is_pointer_v<F>)
    operator F() const {
        return ServiceForm<F>::Take(Get(ServiceForm<F>::Request()));
    }
};

template <class T, std::size_t>
using ServiceParameterAt = ServiceParameter<T>;
template <class T, class... Args, std::size_t... I>
constexpr bool TakesServices(std::index_sequence<I...>) {
    return std::is_constructible_v<T, Args..., ServiceParameterAt<T, I>...>;
}
template <class T, class... Args, std::size_t... counts>
constexpr int CountServices(std::index_sequence<counts...>) {
    int max = -1;
    if constexpr (!std::is_abstract_v<T>)
        ((max = TakesServices<T, Args...>(std::make_index_sequence<counts>()) ? counts : max), ...);
    return max;
}
/// How many services T's constructor takes after these arguments; -1 when there is no such constructor.
template <class T, class... Args>
constexpr int kServiceCount = CountServices<T, Args...>(std::make_index_sequence<17>());

/// Marks that a constructor is running: the services it receives may not have been injected yet.
class ConstructorGuard {
public:
    explicit ConstructorGuard(Container& scope);
    ~ConstructorGuard();
    ConstructorGuard(const ConstructorGuard&) = delete;

private:
    Container& scope;
};

/// Creates a T from these arguments and the services that its constructor takes after them, without member
/// injection. The caller owns it.
template <class T, class... Args>
T* New(Container& scope, Args&&... args) {
    constexpr int services = kServiceCount<T, Args...>;
    static_assert(services >= 0, "T needs a constructor that takes these arguments, then only services");
    const ConstructorGuard run(scope);
    return [&]<std::size_t... I>(std::index_sequence<I...>) {
        // Braces guarantee that the services are resolved in parameter order.
        return new T{std::forward<Args>(args)..., ServiceParameterAt<T, I>(scope)...};
    }(std::make_index_sequence<services>());
}
template <class T, class... Args>
std::unique_ptr<T> Construct(Container& scope, Args&&... args) {
    return std::unique_ptr<T>(New<T>(scope, std::forward<Args>(args)...));
}

/// Spans everything that is created in one go. Unless it is finished, the services created meanwhile are
/// destroyed.
class BuildTransaction {
public:
    explicit BuildTransaction(Container& scope);
    ~BuildTransaction();
    BuildTransaction(const BuildTransaction&) = delete;

    /// Queues the object for member injection.
    void Add(Container& scope, Object& object);
    /// Runs the hooks of everything that was created, unless this transaction is nested in another.
    void Finish();

private:
    const std::shared_ptr<BuildContext> build;
    const std::size_t createdBefore, toInjectBefore, toPlaceBefore;
    bool finished = false;
};

/// Construct, followed by member injection.
template <class T, class... Args>
std::unique_ptr<T> Make(Container& scope, Args&&... args) {
    BuildTransaction transaction(scope);
    std::unique_ptr<T> object = Construct<T>(scope, std::forward<Args>(args)...);
    if constexpr (std::is_base_of_v<Object, T>) transaction.Add(scope, *object);
    transaction.Finish();
    return object;
}

}  // namespace engine
