/*
 * Moves typed values between properties through their getters and setters, with an optional
 * adapter in between. Checking is kept apart from copying: RequireAssignable and
 * RequireErrorProperty compare the types, while GetValue, Apply and SetValue copy without looking
 * at them again. A copy therefore relies on a pair of properties that has passed the check.
 */
#include "game/ui/binding/components/PropertyEndPoint.h"

#include "engine/base/Format.h"

using engine::Error;
using engine::FieldType;
using engine::FieldValue;
using engine::Format;

void AdapterCall::Require(const FieldType& from, const FieldType& to, std::string_view what) const {
    if (!adapter) {
        // There is no implicit conversion, so even an int needs an adapter to reach a float.
        if (from.type != to.type)
            throw Error(Format("{0} has another type than its target: it needs an adapter", what));
        return;
    }
    if (!adapter->Accepts(from))
        throw Error(Format("the adapter {0} doesn't take the type of {1}", adapter->Id(), what));
    if (adapter->OutType().type != to.type)
        throw Error(
            Format("the adapter {0} gives another type than the target of {1} has", adapter->Id(), what));
    // Options may be left out, and they aren't examined for an adapter that declares no type for
    // them.
    if (!options || !adapter->OptionsType()) return;
    if (!options->GetClass().Is(*adapter->OptionsType()))
        throw Error(Format("the adapter {0} takes {1}, not {2}", adapter->Id(), adapter->OptionsType()->name,
                           options->GetClass().name));
    options->PassViewModelDetails(from);
}

BoundValue AdapterCall::Apply(BoundValue value, FieldValue& buffer) const {
    // Here the buffer stays untouched. Otherwise the result points into it and holds until the
    // buffer is written again.
    if (!adapter) return value;
    const FieldType& type = adapter->OutType();
    // Rebuilt only when the output type changes, so repeated copies reuse the storage.
    if (buffer.Type() != &type) buffer = FieldValue(type);
    adapter->Convert(value, options, buffer.Get());
    return {type, buffer.Get()};
}

void PropertyEndPoint::Attach(engine::Object& newOwner, const engine::PropertyMember& newProperty,
                              AdapterCall newConversion) {
    owner = newOwner;
    property = &newProperty;
    conversion = newConversion;
}

BoundValue PropertyEndPoint::GetValue() {
    // Needs an earlier Attach. The buffer is replaced when the end point has moved to a property
    // of another type.
    if (read.Type() != property->type) read = FieldValue(*property->type);
    property->get(&*owner, read.Get());
    return {*property->type, read.Get()};
}

engine::Object* PropertyEndPoint::GetObject() {
    if (!owner) return nullptr;
    // A temporary, because a persistent buffer would keep a replaced view model alive.
    const FieldValue pointer(*property->type);
    property->get(owner.Get(), pointer.Get());
    // The temporary gives up its hold on return, so the object lives on only if something else,
    // such as the property, holds it.
    return property->type->object(pointer.Get());
}

void PropertyEndPoint::SetValue(BoundValue value) {
    // Without an owner the value is dropped silently and no adapter runs.
    if (owner) property->set(owner.Get(), conversion.Apply(value, converted).data);
}

void RequireAssignable(const engine::PropertyMember& from, AdapterCall conversion,
                       const engine::PropertyMember& to) {
    // SetValue calls the setter without a test, so a property registered with a getter alone has
    // to be stopped here.
    if (!to.set) throw Error(Format("the property {0} can't be written", to.name));
    conversion.Require(*from.type, *to.type, from.name);
}

void RequireErrorProperty(const engine::PropertyMember& property, AdapterCall conversion) {
    if (!property.set) throw Error(Format("the property {0} can't be written", property.name));
    conversion.Require(engine::FieldTypeOf<std::string>(), *property.type, "an error text");
}
