#pragma once

/// An element that has several looks, by number: a ping sign that is good, normal or bad.
class IActivationScript {
public:
    virtual ~IActivationScript() = default;
    virtual int State() const = 0;
    /// A number without a look changes nothing.
    virtual void SetState(int state) = 0;
};
