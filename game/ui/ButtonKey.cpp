/*
 * Clicks the button on its own object when one of its keys goes down, unless text is being written
 * or something covers the button.
 */
#include "game/ui/ButtonKey.h"

#include "engine/interface/InputField.h"

using engine::Devices;
using engine::SceneObject;

ENGINE_MEMBERS(ButtonKey, engine::Component) {
    members.Field("keys", &ButtonKey::keys);
}

void ButtonKey::OnFrame() {
    // The key that ends writing is the field's too.
    const SceneObject* focused = engine::Pointer::Focused();
    const bool isWriting = focused && focused->Get<engine::InputField>();
    // The exchange stores this frame's state and yields that of the last, so the first frame after
    // writing is skipped too.
    if (std::exchange(wasWriting, isWriting) || isWriting) return;

    const auto& held = Devices::Get().Keys();
    if (std::none_of(keys.begin(), keys.end(), [&](engine::Key key) { return held.WentDown(key); })) return;
    auto* button = GetObject().Get<engine::Button>();
    const auto* rect = engine::UIRect::Of(GetObject());
    if (!button || !rect) return;
    const std::vector<SceneObject*> hits = engine::Pointer::HitsAt(rect->ScreenRect().Center());
    // The front hit at the centre must belong to this button, so a window lying over it keeps the
    // key from working.
    if (!hits.empty() && hits.front()->IsBelow(GetObject())) button->Click();
}
