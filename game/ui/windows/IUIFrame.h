#pragma once

/// The windows of the present scene.
class IUIFrame {
public:
    virtual ~IUIFrame() = default;
    /// Nothing happens while one window gives way to another.
    virtual void CloseCurrentWindow() = 0;
};
