#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/Pointer.h"

/// Highlights the link under the pointer in the rich label on the same object, and opens it in the browser on a click.
/// Only http and https links open.
class OpenHyperlinks : public engine::Component,
                       public engine::PointerEnterHandler,
                       public engine::PointerLeaveHandler,
                       public engine::PointerClickHandler {
    ENGINE_CLASS(OpenHyperlinks)
public:
    void OnPointerEnter(engine::PointerEvent&) override { pointerInside = true; }
    void OnPointerLeave(engine::PointerEvent&) override;
    void OnPointerClick(engine::PointerEvent& event) override;

protected:
    void OnCreate() override { label = GetObject().Get<engine::RichLabel>(); }
    void OnLateFrame() override;

private:
    void Highlight(int link);
    void Restore();

    bool doesColorChangeOnHover = true;
    engine::Color32 hoverColor = {60, 120, 255, 255};

    engine::Handle<engine::RichLabel> label;
    bool pointerInside = false;
    int currentLink = -1;
    std::string highlightedText;  // the label's text when it was highlighted; a new text resets the colours
    std::vector<std::pair<int, std::array<engine::Color32, 4>>> originalVertexColors;  // by character
};
