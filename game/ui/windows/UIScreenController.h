// The screens of a scene: windows, of which one is current, and panels, which are independent of them. UIFrame shows
// them.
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
    bool isPopup = false;          // drawn above other windows, and never added to the history
    bool writeToHistory = true;    // it comes back when the window over it closes
    bool allowCamOrbiting = true;  // of the hangar's camera
    bool disableBackButton = false;
    bool suppressTemplateProperties =
        false;  // otherwise the template's hideOnForegroundLost and isPopup apply
};

class PanelProperties {
public:
    ENGINE_RECORD(PanelProperties)
    PanelPriority priority = PanelPriority::None;
};

/// The component on the root of each screen's template. The template's name is the screen's id.
class UIScreenController : public engine::Component {
    ENGINE_CLASS(UIScreenController)
public:
    using ScreenEvent = engine::Event<UIScreenController&>;

    const std::string& ScreenId() const { return screenId; }
    void SetScreenId(std::string_view id) { screenId = id; }
    /// From the end of its in transition to the end of its out transition.
    bool IsVisible() const { return isVisible; }
    /// From the start of its out transition until it is shown again.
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
    /// Called before each in transition, after the properties are set.
    virtual void OnPropertiesSet() {}
    /// Called at the start of each out transition.
    virtual void WhileHiding() {}
    virtual void HierarchyFixOnShow() {}

    bool IsInHistory() const { return isInHistory; }

private:
    /// Calls `end` after the animation, unless another transition has started by then.
    void RunTransition(TransitionComponent* animation, void (UIScreenController::*end)());
    void OnTransitionInFinished();
    void OnTransitionOutFinished();

    engine::Handle<TransitionComponent> animIn, animOut;  // null for no animation
    bool destroy = false;  // destroy it once it is hidden and not in the history
    std::string screenId;
    bool isVisible = false, isLeaving = false, isInHistory = false;
    int transitionCount = 0;  // identifies the latest transition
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
    /// A copy, to be modified and passed to Show.
    WindowProperties GetScreenProperties() const;

    /// Keeps the current properties when none are given.
    void Show(const WindowProperties* given = nullptr);
    /// Raises CloseRequest; for the window's buttons.
    void UI_Close() { CloseRequest(*this); }
    /// The window's own answer to the back key; false when it has none, and should close.
    virtual bool HandleBack() { return false; }

protected:
    virtual void SetProperties(const WindowProperties& given);
    void HierarchyFixOnShow() override { GetObject().SetAsLastChild(); }  // drawn on top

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
