/*
 * Crops the picture evenly on both sides through its UV rectangle, and does so again only when the
 * size of the rectangle changes.
 */
#include "game/ui/widgets/PhotoImage.h"

#include "engine/interface/UIImage.h"
#include "engine/interface/UIRect.h"

ENGINE_MEMBERS(PhotoImage, engine::Component) {}

void PhotoImage::OnLateFrame() {
    auto* image = GetObject().Get<engine::RawImage>();
    if (!image || !image->GetTexture()) return;
    const engine::Vector2 size = image->GetRect().Size();
    if (size == shownIn || size.x <= 0 || size.y <= 0) return;
    shownIn = size;
    const engine::Vector2 whole = image->GetTexture()->Size();
    // A square texture in a 200 by 100 rectangle gives 2: the full width shows, but only the
    // middle half of the height.
    const float wider = (size.x / size.y) / (whole.x / whole.y);
    const engine::Vector2 part = {std::min(wider, 1.f), std::min(1 / wider, 1.f)};
    image->SetUvRect({(1 - part.x) / 2, (1 - part.y) / 2, part.x, part.y});
}
