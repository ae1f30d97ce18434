// Type-erased calls of reflected members, built by Members.h from member pointers.
#pragma once

#include <cstddef>
#include <cstring>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/Fields.h"
#include "engine/base/Services.h"
#include "engine/base/Value.h"

namespace engine {

/// Calls a member of an object whose class is known only at run time. std::function would do, but takes ten
/// times as long to compile, which matters with thousands of members.
template <class Signature>
class MemberCall;
template <class Result, class... Args>
class MemberCall<Result(Args...)> {
public:
    MemberCall() = default;
    /// `invoke` gets the bytes of `member`, a pointer to a member or an offset.
    template <class M>
    MemberCall(Result (*invoke)(const void* member, Args...), M member) : invoke(invoke) {
        static_assert(sizeof(M) <= sizeof(bytes) && std::is_trivially_copyable_v<M>);
        std::memcpy(bytes, &member, sizeof(M));
    }
    Result operator()(Args... args) const { return invoke(bytes, args...); }
    explicit operator bool() const { return invoke != nullptr; }

private:
    Result (*invoke)(const void*, Args...) = nullptr;
    alignas(void*) unsigned char bytes[2 * sizeof(void*)] = {};
};

// One thunk per signature, whatever the class. `Declarer` of `Derived` declares the member; both are Object, so
// that classes share the thunks, except for members of interfaces.

template <class M>
M MemberFrom(const void* bytes) {
    M member;
    std::memcpy(&member, bytes, sizeof(M));
    return member;
}

template <class Derived, class Declarer, class Pointer>
Declarer* AsDeclarer(Pointer object) {
    return static_cast<Derived*>(object);
}

template <class Derived, class Declarer, class R, class... Args>
Value CallOperation(const void* member, void* object, void* const* arguments) {
    const auto method = MemberFrom<R (Declarer::*)(Args...)>(member);
    return [&]<std::size_t... I>(std::index_sequence<I...>) -> Value {
        (void)arguments;
        if constexpr (std::is_void_v<R> || !Stored<std::decay_t<R>>) {
            (AsDeclarer<Derived, Declarer>(object)->*method)(
                *static_cast<std::decay_t<Args>*>(arguments[I])...);
            return {};
        } else {
            return WriteField((AsDeclarer<Derived, Declarer>(object)->*method)(
                *static_cast<std::decay_t<Args>*>(arguments[I])...));
        }
    }(std::index_sequence_for<Args...>());
}

/// The type that stores a property's value.
template <class R>
using PropertyValue =
    std::conditional_t<std::is_reference_v<R> && std::is_polymorphic_v<std::remove_cvref_t<R>>,
                       std::remove_reference_t<R>*, std::decay_t<R>>;

template <class Derived, class Declarer, class R>
void GetProperty(const void* member, const void* object, void* out) {
    const auto get = MemberFrom<R (Declarer::*)() const>(member);
    if constexpr (std::is_same_v<PropertyValue<R>, std::remove_reference_t<R>*>)
        *static_cast<PropertyValue<R>*>(out) = &(AsDeclarer<const Derived, const Declarer>(object)->*get)();
    else
        *static_cast<PropertyValue<R>*>(out) = (AsDeclarer<const Derived, const Declarer>(object)->*get)();
}
/// V is the property's type; the setter may take another one, such as a view of a string.
template <class Derived, class Declarer, class V, class A>
void SetProperty(const void* member, void* object, const void* value) {
    const auto set = MemberFrom<void (Declarer::*)(A)>(member);
    (AsDeclarer<Derived, Declarer>(object)->*set)(*static_cast<const V*>(value));
}
template <class Derived, class Declarer>
void RunStep(const void* member, void* object) {
    (AsDeclarer<Derived, Declarer>(object)->*MemberFrom<void (Declarer::*)()>(member))();
}

template <class F>
void TakeField(const void* offset, void* object, const std::vector<Service>* resolved) {
    *reinterpret_cast<F*>(static_cast<char*>(object) + MemberFrom<std::ptrdiff_t>(offset)) =
        ServiceForm<F>::Take(resolved[0]);
}
/// Without the reference of `const std::vector<S*>&`.
template <class A>
using TakenAs = std::conditional_t<ServiceValue<std::remove_cvref_t<A>>, std::remove_cvref_t<A>, A>;
template <class Derived, class Declarer, class... Args>
void TakeAll(const void* member, void* object, [[maybe_unused]] const std::vector<Service>* resolved) {
    const auto method = MemberFrom<void (Declarer::*)(Args...)>(member);
    [&]<std::size_t... I>(std::index_sequence<I...>) {
        (AsDeclarer<Derived, Declarer>(object)->*method)(ServiceForm<TakenAs<Args>>::Take(resolved[I])...);
    }(std::index_sequence_for<Args...>());
}

}  // namespace engine
