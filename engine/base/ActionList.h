// Events whose handlers are configured in content: "when this is clicked, close that window".
#pragma once

#include <memory>
#include <span>
#include <typeindex>
#include <vector>

#include "engine/base/Delegate.h"
#include "engine/base/Fields.h"

namespace engine {

struct OperationMember;

/// A type-erased value of any type that Fields.h supports.
class FieldValue {
public:
    FieldValue() = default;
    explicit FieldValue(const FieldType& type);  // default-constructed
    FieldValue(const FieldValue& other);
    FieldValue(FieldValue&& other) noexcept;
    FieldValue& operator=(FieldValue other) noexcept;
    ~FieldValue();

    const FieldType* Type() const { return type; }
    void* Get() const { return value; }

private:
    const FieldType* type = nullptr;
    void* value = nullptr;
};

/// Calls of operations, in their order, each on its own target and with its own argument. In content:
///     [{"target": "Shop:ShopWindow", "call": "Open", "argument": 3}, ...]
/// Without "argument" the operation takes no arguments, or those of the event.
class ConfiguredCalls {
public:
    struct EventValue {
        std::type_index type;
        void* value;
    };
    /// Skips calls whose target was destroyed. A call that throws is logged, and the others still run.
    void Run(std::span<const EventValue> values) const;
    bool IsEmpty() const { return calls.empty(); }
    void Clear() { calls.clear(); }

    /// `values` are the types of the event's arguments.
    void Read(const Value& stored, std::span<const std::type_index> values, FieldReader& reader);
    Value Write() const;
    void Relink(const CopyMap& copies);

private:
    struct Call {
        Handle<Object> target;
        const OperationMember* operation;
        FieldValue argument;  // empty when the event's arguments are forwarded
    };
    std::vector<Call> calls;
};

/// An Event that content configures: its calls run first, then the handlers that code added. Declared with
/// `members.Event("onOpen", &Window::onOpen)`, it is a stored field too.
template <class... Args>
class ActionList : public Event<Args...> {
public:
    ActionList() = default;
    /// Copies only the configured calls; handlers stay with the original.
    ActionList(const ActionList& other) : Event<Args...>(), configured(other.configured) {}
    ActionList& operator=(const ActionList& other) {
        configured = other.configured;
        return *this;
    }

    void operator()(Args... args) {
        if (!configured.IsEmpty()) {
            const std::vector<ConfiguredCalls::EventValue> values = {
                {typeid(std::decay_t<Args>), const_cast<std::decay_t<Args>*>(&args)}...};
            configured.Run(values);
        }
        Event<Args...>::operator()(args...);
    }
    bool IsEmpty() const { return configured.IsEmpty() && Event<Args...>::IsEmpty(); }
    /// Also removes the configured calls.
    void Clear() {
        configured.Clear();
        Event<Args...>::Clear();
    }

    ConfiguredCalls configured;
};

template <class... Args>
void ReadField(const Value& stored, ActionList<Args...>& field, FieldReader& reader) {
    const std::vector<std::type_index> values = {typeid(std::decay_t<Args>)...};
    field.configured.Read(stored, values, reader);
}
template <class... Args>
Value WriteField(const ActionList<Args...>& field) {
    return field.configured.Write();
}
template <class... Args>
void RelinkField(ActionList<Args...>& field, const CopyMap& copies) {
    field.configured.Relink(copies);
}

}  // namespace engine
