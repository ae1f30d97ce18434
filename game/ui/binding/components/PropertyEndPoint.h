#pragma once

#include "engine/base/ActionList.h"
#include "game/ui/binding/adapters/AdapterInfo.h"

/// An adapter with its options; by default values pass unchanged.
struct AdapterCall {
    const IAdapterInfo* adapter = nullptr;
    const AdapterOptions* options = nullptr;

    /// An Error unless it turns values of one type into the other. `what` names the source in the message.
    void Require(const engine::FieldType& from, const engine::FieldType& to, std::string_view what) const;
    /// Returns `value` itself or a value stored in `buffer`.
    BoundValue Apply(BoundValue value, engine::FieldValue& buffer) const;
};

/// One side of a binding: a property of a view model or of a widget. Its buffers are reused, so copying a value
/// allocates nothing.
class PropertyEndPoint {
public:
    /// What is written passes through the conversion first.
    void Attach(engine::Object& owner, const engine::PropertyMember& property, AdapterCall conversion = {});
    /// Whether it is attached to an owner that still exists.
    explicit operator bool() const { return bool(owner); }

    /// Valid until the next call.
    BoundValue GetValue();
    /// Of a property that points to an object; null when it points to none.
    engine::Object* GetObject();
    void SetValue(BoundValue value);

private:
    engine::Handle<engine::Object> owner;
    const engine::PropertyMember* property = nullptr;
    AdapterCall conversion;
    engine::FieldValue read, converted;
};

/// An Error unless values of `from` can be written to `to` through the conversion.
void RequireAssignable(const engine::PropertyMember& from, AdapterCall conversion,
                       const engine::PropertyMember& to);
/// An Error unless the text of a validation error can be written to the property through the conversion.
void RequireErrorProperty(const engine::PropertyMember& property, AdapterCall conversion);
