/*
 * Looks up the link under the pointer in each late frame while the pointer is inside, and
 * recolours its characters. The old colours return when the link changes or the pointer leaves. A
 * click looks up its link anew and doesn't depend on the highlight.
 */
#include "game/ui/widgets/controls/OpenHyperlinks.h"

#include "engine/system/WebRequest.h"
#include "game/app/HelpTools.h"

ENGINE_MEMBERS(OpenHyperlinks, engine::Component) {
    members.Field("doesColorChangeOnHover", &OpenHyperlinks::doesColorChangeOnHover);
    members.Field("hoverColor", &OpenHyperlinks::hoverColor);
}

void OpenHyperlinks::OnPointerLeave(engine::PointerEvent&) {
    pointerInside = false;
    Restore();
}

void OpenHyperlinks::OnLateFrame() {
    if (!pointerInside) return;
    const engine::Devices& devices = engine::Devices::Get();
    const auto touches = devices.Touches();
    // The first touch takes precedence over the mouse.
    const int link = label->LinkAt(touches.empty() ? devices.GetMouse().position : touches.front().position);
    if (link == currentLink) return;
    // Must come before Highlight, which adds to the list of saved colours.
    Restore();
    if (link >= 0) Highlight(link);
}

void OpenHyperlinks::Highlight(int link) {
    // Noted even without a colour change, so the same link isn't handled again in the next frame.
    currentLink = link;
    if (!doesColorChangeOnHover) return;
    highlightedText = label->GetText();
    const auto [first, end] = label->LinkCharacters(link);
    for (int character = first; character < end; ++character) {
        if (!label->IsVisible(character)) continue;
        originalVertexColors.emplace_back(character, label->CharacterColors(character));
        label->SetCharacterColors(character, {hoverColor, hoverColor, hoverColor, hoverColor});
    }
}

void OpenHyperlinks::Restore() {
    // In a new text the saved indices would belong to other characters, so the colours are just
    // dropped.
    if (label->GetText() == highlightedText) {
        for (const auto& [character, colors] : originalVertexColors)
            label->SetCharacterColors(character, colors);
    }
    originalVertexColors.clear();
    currentLink = -1;
}

void OpenHyperlinks::OnPointerClick(engine::PointerEvent& event) {
    const int link = label->LinkAt(event.position);
    if (link >= 0 && engine::IsWebUrl(label->LinkUrl(link))) HelpTools::OpenURL(label->LinkUrl(link));
}
