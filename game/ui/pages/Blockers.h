// Components that close something when the player points elsewhere.
#pragma once

#include "engine/interface/Pointer.h"
#include "game/ui/widgets/ObjectList.h"

/// Covers the screen behind a tooltip or pop-up menu: a tap closes these and still reaches what lies beneath.
class UIBlocker : public engine::Component,
                  public engine::PointerDownHandler,
                  public engine::PointerUpHandler,
                  public engine::PointerClickHandler {
    ENGINE_CLASS(UIBlocker)
public:
    void HideItems();

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;
    void OnPointerClick(engine::PointerEvent& event) override;

private:
    template <class Handler>
    void PassOn(void (Handler::*kind)(engine::PointerEvent&), engine::PointerEvent& event);

    ObjectList itemsToHide;
};

/// Hides its own object when the player touches, clicks or turns the wheel outside its rectangle.
class ContextMenuBlocker : public engine::Component {
    ENGINE_CLASS(ContextMenuBlocker)
public:
    void Hide() { GetObject().SetActive(false); }
    /// Takes screen pixels.
    bool IsPointOutsideRect(engine::Vector2 point) const;

protected:
    void OnFrame() override;
};
