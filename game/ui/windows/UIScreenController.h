// The screens of a scene: windows, of which one is current, and panels, which stand beside them. UIFrame.h shows them.
#pragma once

#include <memory>

#include "engine/scene/SceneObject.h"
#include "game/ui/windows/TransitionComponent.h"

ENGINE_ENUM(WindowPriority,
            ForceForeground,  // shown at once, over or instead of the current window
            Enqueue)          // waits while another window than the default one is current
ENGINE_ENUM(PanelPriority, None, Prioritary, Tutorial, Blocker)

/// How a window behaves. Each template has its own; a caller may show it with others.
class WindowProperties {
public:
    ENGINE_RECORD(WindowProperties)
    bool hideOnForegroundLost = true;  // when another window is shown over it
    WindowPriority windowQueuePriority = WindowPriority::ForceForeground;
    bool isPopup = false;          // stands above the others, and is never gone back to
    bool writeToHistory = true;    // it comes back when the window over it closes
    bool allowCamOrbiting = true;  // of the hangar's camera
    bool disableBackButton = false;
    bool suppressTemplateProperties =
        false;  // else the template says whether it hides, and whether it is a popup
};

class PanelProperties {
public:
    ENGINE_RECORD(PanelProperties)
    PanelPriority priority = PanelPriority::None;
};

/// Stands on the root of each screen's template, whose name is the screen's id.
class UIScreenController : public engine::Component {
    ENGINE_CLASS(UIScreenController)
public:
    using ScreenEvent = engine::Event<UIScreenController&>;

    const std::string& ScreenId() const { return screenId; }
    void SetScreenId(std::string_view id) { screenId = id; }
    /// Between the end of its way in and the end of its way out.
    bool IsVisible() const { return isVisible; }
    /// From the beginning of its way out until it is shown again.
    bool IsLeaving() const { return isLeaving; }
    void SetIsInHistory(bool value) { isInHistory = value; }

    void Hide(bool animate);

    ScreenEvent InTransitionFinished, OutTransitionFinished, CloseRequest, ScreenDestroyed;

protected:
    void Show();
    void OnCreate() override { AddListeners(); }
    void OnDestroy() override;

    virtual void AddListeners() {}
    virtual void RemoveListeners() {}
    /// Before each way in, once it has its properties.
    virtual void OnPropertiesSet() {}
    /// At the beginning of each way out.
    virtual void WhileHiding() {}
    virtual void HierarchyFixOnShow() {}

    bool IsInHistory() const { return isInHistory; }

private:
    /// Calls `end` after the animation, unless another way has begun by then.
    void Go(TransitionComponent* animation, void (UIScreenController::*end)());
    void EndIn();
    void EndOut();

    engine::Handle<TransitionComponent> animIn, animOut;  // none: at once
    bool destroy = false;                                 // when it is hidden for good
    std::string screenId;
    bool isVisible = false, isLeaving = false, isInHistory = false;
    int ways = 0;  // in and out, that have begun
};

class WindowController : public UIScreenController {
    ENGINE_CLASS(WindowController)
public:
    bool HideOnForegroundLost() const { return properties.hideOnForegroundLost; }
    bool IsPopup() const { return properties.isPopup; }
    bool WriteToHistory() const { return properties.writeToHistory; }
    ::WindowPriority WindowPriority() const { return properties.windowQueuePriority; }
    bool AllowCamOrbiting() const { return properties.allowCamOrbiting; }
    bool DisableBackButton() const { return properties.disableBackButton; }
    /// A copy to change and to show it with.
    WindowProperties GetScreenProperties() const;

    /// With its present properties when none are given.
    void Show(const WindowProperties* given = nullptr);
    /// Asks to be closed; for its buttons.
    void UI_Close() { CloseRequest(*this); }

protected:
    virtual void SetProperties(const WindowProperties& given);
    void HierarchyFixOnShow() override { GetObject().MoveToBack(); }  // which is drawn over the others

private:
    WindowProperties properties;
};

class PanelController : public UIScreenController {
    ENGINE_CLASS(PanelController)
public:
    PanelPriority Priority() const { return properties.priority; }
    void Show(const PanelProperties* given = nullptr);

protected:
    virtual void SetProperties(const PanelProperties& given) { properties = given; }

private:
    PanelProperties properties;
};
