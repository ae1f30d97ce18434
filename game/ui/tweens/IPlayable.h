#pragma once

/// An animation of the element beside it, such as the shake of a field that must not be empty.
class IPlayable {
public:
    virtual ~IPlayable() = default;
    virtual void Play() = 0;
};
