#include "game/ui/ButtonKey.h"

#include "engine/interface/InputField.h"

using engine::Devices;
using engine::SceneObject;

ENGINE_MEMBERS(ButtonKey, engine::Component) {
    members.Field("keys", &ButtonKey::keys);
}

void ButtonKey::OnFrame() {
    const auto& held = Devices::Get().Keys();
    if (std::none_of(keys.begin(), keys.end(), [&](engine::Key key) { return held.WentDown(key); })) return;
    auto* button = GetObject().Get<engine::Button>();
    const auto* rect = engine::UIRect::Of(GetObject());
    if (!button || !rect) return;
    const SceneObject* writing = engine::Pointer::Focused();
    if (writing && writing->Get<engine::InputField>()) return;
    const std::vector<SceneObject*> hits = engine::Pointer::HitsAt(rect->ScreenRect().Center());
    if (!hits.empty() && hits.front()->IsBelow(GetObject())) button->Click();
}
