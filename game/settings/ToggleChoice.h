#pragma once

#include "game/settings/ToggleList.h"

/// The toggles of one group as a single value, for bindings: the index of the one that is on.
class ToggleChoice : public engine::Component {
    ENGINE_CLASS(ToggleChoice)
public:
    int Selected() const { return SelectedIndex(toggles); }
    void Select(int index) { SelectIndex(toggles, index); }

    engine::ActionList<int> onSelected;

protected:
    void OnCreate() override;

private:
    void OnToggled(bool) { onSelected(Selected()); }
    ToggleList toggles;
};
