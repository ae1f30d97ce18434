#pragma once

namespace engine {

/// Implemented by components whose stored fields depend on each other or on the other components of their object.
/// Packing runs the check once the component has its fields; references to assets are null then.
class FieldsCheck {
public:
    /// An Error fails the packing with the component's file and line.
    virtual void CheckFields() const = 0;

protected:
    ~FieldsCheck() = default;
};

}  // namespace engine
