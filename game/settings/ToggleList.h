// Toggles of one group that stand for the values of an enumeration, in their order.
#pragma once

#include <vector>

#include "engine/interface/Selectable.h"

using ToggleList = std::vector<engine::Handle<engine::Toggle>>;

/// The index of the first one that is on; 0 when none is.
inline int SelectedIndex(const ToggleList& toggles) {
    for (std::size_t i = 0; i < toggles.size(); ++i) {
        if (toggles[i]->IsOn()) return static_cast<int>(i);
    }
    return 0;
}

/// An index out of range selects the first one.
inline void SelectIndex(const ToggleList& toggles, int index) {
    if (toggles.empty()) return;
    const std::size_t selected =
        static_cast<std::size_t>(index) < toggles.size() ? static_cast<std::size_t>(index) : 0;
    toggles[selected]->SetOn(true);
    // A group only switches off the toggles that are shown.
    for (std::size_t i = 0; i < toggles.size(); ++i) {
        if (i != selected) toggles[i]->SetOn(false);
    }
}
