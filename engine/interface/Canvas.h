// The root of an interface, and components that affect whole subtrees of it.
#pragma once

#include <memory>
#include <vector>

#include "engine/interface/UIRect.h"

namespace engine {

class Camera;
class CanvasDrawing;
class Graphic;

/// Draws its subtree as an overlay; its own rectangle is the screen. With a camera it draws into that
/// camera's target instead. A nested canvas only shows or hides its subtree, by its enabled flag.
class Canvas : public Component {
    ENGINE_CLASS(Canvas)
public:
    Canvas();
    ~Canvas() override;

    /// Higher ones are drawn over lower ones.
    int Order() const { return order; }
    void SetOrder(int value);
    Camera* GetCamera() const { return camera.Get(); }
    void SetCamera(Camera* value);
    /// The outermost one above the object, or on it; null when there is none.
    static Canvas* Above(const SceneObject& object);
    bool IsRoot() const;

    /// False when its camera draws into a texture: the pointer is never there.
    bool IsOnScreen() const;

    /// Sets its rectangle to the screen; the frame does it too.
    void FitScreen();
    CanvasDrawing& Drawing() { return *drawing; }

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    friend class CanvasScaler;
    int order = 0;
    Handle<Camera> camera;
    float scaleFactor = 1;
    std::unique_ptr<CanvasDrawing> drawing;
};

/// Scales the root canvas on the same object with the screen size.
class CanvasScaler : public Component {
    ENGINE_CLASS(CanvasScaler)
public:
    void SetReferenceResolution(Vector2 size);
    /// How many units of the interface are one unit of a sprite.
    float ReferencePixelsPerUnit() const { return referencePixelsPerUnit; }
    void SetReferencePixelsPerUnit(float value);
    /// 0 scales by the screen's width, 1 by its height, numbers between them by both.
    float match = 1;
    /// In interface units. On a screen that would be narrower, the scale shrinks until this width fits. 0: no limit.
    float minWidth = 0;

    float ScaleFor(Vector2 screen) const;

protected:
    void OnEnable() override;

private:
    Vector2 referenceResolution = {1280, 720};
    float referencePixelsPerUnit = 100;
};

/// Shared opacity and interactivity for its object and all descendants.
class UIGroup : public Component {
    ENGINE_CLASS(UIGroup)
public:
    float Opacity() const { return opacity; }
    void SetOpacity(float value) { opacity = Clamp01(value); }
    /// Whether buttons and the like can be used.
    bool IsInteractable() const { return interactable; }
    void SetInteractable(bool on);
    /// Whether the pointer hits anything here, instead of passing through.
    bool AcceptsPointer() const { return acceptsPointer; }
    void SetAcceptsPointer(bool on) { acceptsPointer = on; }
    /// Groups above do not count for it.
    bool ignoresParentGroups = false;

    /// Whether no group above the object, or on it, forbids its use.
    static bool Allows(const SceneObject& object);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void UpdateSelectables() const;
    float opacity = 1;
    bool interactable = true, acceptsPointer = true;
};

/// Clips its children to its rectangle, or to the image on its object.
class Mask : public Component {
    ENGINE_CLASS(Mask)
public:
    /// Uses the image's shape as a stencil mask, which costs more than a rectangle.
    bool byShape = false;
    /// Whether that image is seen itself.
    bool showsImage = true;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace engine
