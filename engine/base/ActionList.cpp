/*
 * Keeps operations on objects, set up in content, as a list that can be run, stored and copied.
 * Read resolves each target and operation by name and checks the argument, so Run can call without
 * looking at types again. FieldValue owns the memory of an argument and works on it through its
 * FieldType; in an empty one both pointers are null.
 */
#include "engine/base/ActionList.h"

#include "engine/base/Members.h"

namespace engine {

FieldValue::FieldValue(const FieldType& type) : type(&type), value(::operator new(type.size)) {
    type.construct(value);
}

// Storage is constructed before copy runs, so copy writes to a live value and not to raw memory.
// An empty source leaves this one empty.
FieldValue::FieldValue(const FieldValue& other) : type(other.type) {
    if (!type) return;
    value = ::operator new(type->size);
    type->construct(value);
    type->copy(other.value, value);
}

FieldValue::FieldValue(FieldValue&& other) noexcept
    : type(std::exchange(other.type, nullptr)), value(std::exchange(other.value, nullptr)) {}

// The parameter is already a copy or a moved value; after the swap its destructor releases the old
// value, which also makes self-assignment harmless.
FieldValue& FieldValue::operator=(FieldValue other) noexcept {
    std::swap(type, other.type);
    std::swap(value, other.value);
    return *this;
}

FieldValue::~FieldValue() {
    if (!type) return;
    type->destroy(value);
    ::operator delete(value);
}

void ConfiguredCalls::Run(std::span<const EventValue> values) const {
    const std::vector<Call> running = calls;  // a call may end the owner of this list
    std::vector<void*> passedOn;
    for (const EventValue& value : values)
        passedOn.push_back(value.value);
    for (const Call& call : running) {
        Object* const target = call.target.Get();
        if (!target) continue;
        try {
            void* const argument = call.argument.Get();
            // An operation takes an array of pointers to its arguments: here one entry for the
            // stored argument, or the event's own values in order.
            call.operation->call(target, argument ? &argument : passedOn.data());
        } catch (...) {
            LogCurrentException(call.operation->name.c_str());
        }
    }
}

void ConfiguredCalls::Read(const Value& stored, std::span<const std::type_index> values,
                           FieldReader& reader) {
    if (!stored.IsList() && !stored.IsNone()) ThrowWrongField(stored, "a list of calls");
    // The old calls are dropped first, so when a later item throws, the items read before it stay
    // in the list.
    calls.clear();
    for (const Value& item : stored.Items()) {
        for (const auto& [key, value] : item.Members()) {
            if (key != "target" && key != "call" && key != "argument")
                throw Error("a call has no \"" + key + "\", only target, call and argument");
        }
        Object* const target = reader.FindObject(item["target"], Wanted<Object>());
        if (!target) throw Error("a call needs a target");
        const std::string name(item["call"].ToText());
        const std::string place = target->GetClass().name + "." + name;
        const OperationMember* const operation = target->GetClass().Operation(name);
        if (!operation) throw Error("there is no operation " + place);

        Call call{target, operation, {}};
        const auto& parameters = operation->parameters;
        if (item.Has("argument")) {
            if (parameters.size() != 1) throw Error(place + " does not take one argument");
            call.argument = FieldValue(*parameters[0]);
            parameters[0]->read(item["argument"], call.argument.Get(), reader);
        } else if (!parameters.empty()) {
            // The event's values must match in number and exact type, since Run passes them on
            // unconverted: an event with one int fits an operation that takes an int, not one that
            // takes a float.
            bool fits = parameters.size() == values.size();
            for (std::size_t i = 0; fits && i < values.size(); ++i)
                fits = parameters[i]->type == values[i];
            if (!fits) throw Error(place + " needs an argument");
        }
        calls.push_back(std::move(call));
    }
}

Value ConfiguredCalls::Write() const {
    Value list = Value::List();
    for (const Call& call : calls) {
        Value item =
            Value::Table({{"target", WriteReference(call.target.Get())}, {"call", call.operation->name}});
        if (const FieldType* type = call.argument.Type())
            item.Set("argument", type->write(call.argument.Get()));
        list.Add(std::move(item));
    }
    return list;
}

void ConfiguredCalls::Relink(const CopyMap& copies) {
    for (Call& call : calls) {
        RelinkField(call.target, copies);
        const FieldType* const type = call.argument.Type();
        // A FieldType may have no relink function, so it is tested before the call.
        if (type && type->relink) type->relink(call.argument.Get(), copies);
    }
}

}  // namespace engine
