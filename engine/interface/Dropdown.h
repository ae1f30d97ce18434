// One of several options, chosen from a list that opens.
#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"

namespace engine {

/// Its list is an inactive object until it opens. The list's row, with a Toggle and a label, is the template
/// for all options.
class Dropdown : public Selectable, public PointerClickHandler {
    ENGINE_CLASS(Dropdown)
public:
    ActionList<int> onValueChanged;

    const std::vector<std::string>& Options() const { return options; }
    void SetOptions(std::vector<std::string> texts);
    /// The index of the chosen option; -1 when there are none.
    int Value() const { return value; }
    void SetValue(int index) { Set(index, true); }
    void SetValueSilently(int index) { Set(index, false); }
    void SetParts(TextGraphic* caption, UIRect* list, Toggle* row);

    void Open();
    void Close();
    bool IsOpen() const { return isOpen; }

    void OnPointerClick(PointerEvent& event) override;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class DropdownRow;
    friend class DropdownCover;
    void Set(int index, bool notify);
    void ShowCaption();

    std::vector<std::string> options;
    int value = 0;
    Handle<TextGraphic> caption;
    Handle<UIRect> list;
    Handle<Toggle> row;

    bool isOpen = false;
    Handle<SceneObject> cover;  // takes the clicks beside the list
    std::vector<Handle<SceneObject>> rows;
};

}  // namespace engine
