/*
 * Moves the selection by one toggle for each key press, unless a message box is shown, and stops
 * at the ends.
 */
#include <algorithm>

#include "engine/input/Devices.h"
#include "engine/interface/Selectable.h"
#include "game/ui/windows/MessageBox.h"

using namespace engine;

/// Two keys move the selection through the toggles below its object.
class ToggleKeys : public Component {
    ENGINE_CLASS(ToggleKeys)
protected:
    void OnFrame() override {
        const auto& keys = Devices::Get().Keys();
        // The difference of two bools is 1, -1, or 0 when both keys go down together.
        const int step = keys.WentDown(nextKey) - keys.WentDown(previousKey);
        if (step == 0 || MessageBox::IsShown()) return;
        const std::vector<Toggle*> toggles = GetObject().GetAllInChildren<Toggle>();
        // With none of 3 toggles on, the search gives 3, so the previous key selects the last one
        // and the next key does nothing.
        const auto next = std::ranges::find_if(toggles, &Toggle::IsOn) - toggles.begin() + step;
        if (next >= 0 && next < std::ssize(toggles) && toggles[next]->IsUsable()) toggles[next]->SetOn(true);
    }

private:
    Key previousKey = Key::Left, nextKey = Key::Right;
};

ENGINE_MEMBERS(ToggleKeys, engine::Component) {
    members.Field("previousKey", &ToggleKeys::previousKey);
    members.Field("nextKey", &ToggleKeys::nextKey);
}
