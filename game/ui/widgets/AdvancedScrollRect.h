// UNBUILT: a placeholder that remembers the focus, but doesn't scroll to it.
#pragma once

#include "engine/interface/ScrollView.h"
#include "engine/interface/UIRect.h"

namespace VQ::UI {

class AdvancedScrollRect : public engine::ScrollView {
    ENGINE_CLASS(AdvancedScrollRect)
public:
    void FocusOn(engine::UIRect& item) { currentFocus = item; }
    engine::UIRect* CurrentFocus() const { return currentFocus.Get(); }
    void SetCurrentFocus(engine::UIRect* item) { currentFocus = item; }

private:
    engine::Handle<engine::UIRect> currentFocus;
};

}  // namespace VQ::UI
