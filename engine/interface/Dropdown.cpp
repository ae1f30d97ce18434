/*
 * Shows the chosen option and, on a click, opens a list to choose another from. Opening lays a
 * cover over the whole canvas and makes one copy of the template row per option. A click on a row
 * closes the list and then sets the value; a click on the cover only closes it. Close undoes what
 * Open made, and it also runs before the options are replaced and when the component is disabled.
 */
#include "engine/interface/Dropdown.h"

#include <algorithm>

#include "engine/content/Template.h"
#include "engine/interface/Canvas.h"

ENGINE_MEMBERS(engine::Dropdown, engine::Selectable) {
    members.Field("options", &Dropdown::options);
    members.Field("value", &Dropdown::value);
    members.Field("caption", &Dropdown::caption);
    members.Field("list", &Dropdown::list);
    members.Field("row", &Dropdown::row);
    members.Event("onValueChanged", &Dropdown::onValueChanged);
    members.Property("Value", &Dropdown::Value, &Dropdown::SetValue);
    members.Property("Options", &Dropdown::Options, &Dropdown::SetOptions);
}

namespace engine {

/// Tells the drop-down which row was chosen.
class DropdownRow : public Component, public PointerClickHandler {
    ENGINE_CLASS(DropdownRow)
public:
    Handle<Dropdown> owner;
    int index = 0;
    void OnPointerClick(PointerEvent&) override {
        if (!owner) return;
        // The list is already closed when onValueChanged runs, so a handler sees IsOpen() as
        // false.
        owner->Close();
        owner->SetValue(index);
    }
};

/// Lies over everything else while the list is open.
class DropdownCover : public Graphic, public PointerClickHandler {
    ENGINE_CLASS(DropdownCover)
public:
    Handle<Dropdown> owner;
    void OnPointerClick(PointerEvent&) override {
        if (owner) owner->Close();
    }

protected:
    void Draw(ShapeMesh&) override {}
};

}  // namespace engine

ENGINE_MEMBERS(engine::DropdownRow, engine::Component) {}
ENGINE_MEMBERS(engine::DropdownCover, engine::Graphic) {}

namespace engine {

void Dropdown::SetParts(TextGraphic* newCaption, UIRect* newList, Toggle* newRow) {
    caption = newCaption;
    list = newList;
    row = newRow;
    ShowCaption();
}

void Dropdown::SetOptions(std::vector<std::string> texts) {
    Close();
    options = std::move(texts);
    // With 3 new options a value of 4 becomes 2. With none it becomes -1, which turns into 0 once
    // there are options again. onValueChanged is not called for either.
    value = std::min(value, int(options.size()) - 1);
    if (value < 0 && !options.empty()) value = 0;
    ShowCaption();
}

void Dropdown::Set(int index, bool notify) {
    index = options.empty() ? -1 : std::clamp(index, 0, int(options.size()) - 1);
    // Choosing the current option again ends here, so listeners hear of real changes only.
    if (index == value) return;
    value = index;
    ShowCaption();
    if (notify) onValueChanged(value);
}

void Dropdown::ShowCaption() {
    if (caption)
        caption->SetText(value >= 0 && value < int(options.size()) ? options[std::size_t(value)] : "");
}

void Dropdown::Open() {
    Canvas* canvas = Canvas::Above(GetObject());
    if (isOpen || !IsUsable() || !list || !row || !canvas) return;
    isOpen = true;
    UIRect& root = *UIRect::Of(canvas->GetObject());

    UIRect& coverRect = UIRect::Create("Cover", root);
    coverRect.Stretch();
    DropdownCover& blocker = coverRect.GetObject().Add<DropdownCover>();
    blocker.owner = this;
    cover = coverRect.GetObject();

    row->GetObject().SetActive(false);
    for (std::size_t i = 0; i < options.size(); ++i) {
        SceneObject& copy = CopyOf(row->GetObject()).Place(row->GetObject().Parent());
        copy.SetName(options[i]);
        if (TextGraphic* text = copy.GetInChildren<TextGraphic>(true)) text->SetText(options[i]);
        copy.Get<Toggle>()->SetOnSilently(int(i) == value);
        DropdownRow& choice = copy.Add<DropdownRow>();
        choice.owner = this;
        choice.index = int(i);
        // Shown only now that its label, toggle and index are set.
        copy.SetActive(true);
        rows.emplace_back(copy);
    }
    // The cover spans the canvas, so the list must lie above it for its rows to get the clicks.
    list->SetOnTop(true);
    list->GetObject().SetActive(true);
}

void Dropdown::Close() {
    // Callers need not check whether the list is open: a second call returns here.
    if (!std::exchange(isOpen, false)) return;
    if (cover) cover->Destroy();
    for (const Handle<SceneObject>& shown : rows) {
        // The handle is empty when something else has already destroyed the row.
        if (!shown) continue;
        shown->SetActive(false);
        shown->Destroy();
    }
    rows.clear();
    if (list) list->GetObject().SetActive(false);
}

void Dropdown::OnPointerClick(PointerEvent&) {
    Open();
}

void Dropdown::OnEnable() {
    Selectable::OnEnable();
    if (list && !isOpen) list->GetObject().SetActive(false);
    ShowCaption();
}

void Dropdown::OnDisable() {
    Close();
    Selectable::OnDisable();
}

}  // namespace engine
