// Polymorphic stored fields.
#pragma once

#include <memory>

#include "engine/base/Members.h"

namespace engine {

/// Creates an object from {"class": ..., field: ...}; null for none. Throws when the class is unknown or does
/// not derive from `family`.
std::unique_ptr<Object> ReadInline(const Value& stored, const ClassInfo& family, FieldReader& reader);
Value WriteInline(const Object* object);
/// A new object of the same class with the same stored fields.
std::unique_ptr<Object> CopyInline(const Object* object);

/// Owns a value of T or of any class that derives from it, and copies it deeply. T derives from Object. In
/// content: {"class": "RingSlider", "radius": 3}.
template <class T>
class Inline {
public:
    Inline() = default;
    Inline(std::unique_ptr<T> value) : value(std::move(value)) {}
    Inline(const Inline& other) : value(static_cast<T*>(CopyInline(other.value.get()).release())) {}
    Inline(Inline&& other) noexcept = default;
    Inline& operator=(Inline other) noexcept {
        value = std::move(other.value);
        return *this;
    }

    T* Get() const { return value.get(); }
    T* operator->() const { return value.get(); }
    T& operator*() const { return *value; }
    explicit operator bool() const { return value != nullptr; }

private:
    std::unique_ptr<T> value;
};

template <class T>
void ReadField(const Value& stored, Inline<T>& field, FieldReader& reader) {
    field = std::unique_ptr<T>(static_cast<T*>(ReadInline(stored, T::Class(), reader).release()));
}
template <class T>
Value WriteField(const Inline<T>& field) {
    return WriteInline(field.Get());
}
template <class T>
void RelinkField(Inline<T>& field, const CopyMap& copies) {
    if (field) RelinkRecord(field.Get(), field->GetClass(), copies);
}

}  // namespace engine
