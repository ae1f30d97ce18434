#pragma once

#include "engine/scene/Component.h"

/// The list item of an offer wall. This edition has no offer wall, so the item shows nothing and ignores clicks.
class TapjoyItem : public engine::Component {
    ENGINE_CLASS(TapjoyItem)
public:
    void Initialize() {}
    void OnClick() {}
};
