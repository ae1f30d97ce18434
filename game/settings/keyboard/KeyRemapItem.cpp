/*
 * Shows one action's key slots and turns a click on a slot into a new key. Switching a toggle on
 * enables the component and starts key capture, OnFrame then waits for a held key or the timeout,
 * and switching the toggle off disables the component, whose OnDisable ends the capture. The
 * chosen key goes to UserRemapKeyboard, which changes the map and builds the rows anew.
 */
#include "game/settings/keyboard/KeyRemapItem.h"

#include "engine/base/Text.h"
#include "engine/scene/World.h"
#include "game/settings/keyboard/UserRemapKeyboard.h"
#include "game/ui/input/KeyNames.h"
#include "game/ui/localization/Localizer.h"

using engine::InputPlayer;
using engine::Key;

ENGINE_MEMBERS(KeyRemapItem, FactoryItem) {
    members.Required("lblActionName", &KeyRemapItem::lblActionName);
    members.Required("lblGeneral", &KeyRemapItem::lblGeneral);
    members.Required("lblAlternative", &KeyRemapItem::lblAlternative);
    members.Required("toggleGeneral", &KeyRemapItem::toggleGeneral);
    members.Required("toggleAlternative", &KeyRemapItem::toggleAlternative);
}

std::string KeyRemapItem::Data::Name() const {
    const bool isPositive = keys.direction == engine::AxisDirection::Positive;
    const std::string& name = action->kind == engine::ActionKind::Button ? action->name
                              : isPositive                               ? action->positiveName
                                                                         : action->negativeName;
    // The result also names the row's scene object and ends its localization key, so a change here
    // breaks lookups by either.
    return engine::ReplaceAll(name, " ", "");
}

void KeyRemapItem::Initialize(Data rowData, UserRemapKeyboard& screen, engine::ToggleGroup& toggleGroup) {
    data = std::move(rowData);
    userRemapKeyboard = screen;
    GetObject().SetName(data.Name());
    toggleGeneral->SetGroup(&toggleGroup);
    toggleAlternative->SetGroup(&toggleGroup);
    toggleGeneral->onValueChanged.Add(this, &KeyRemapItem::OnGeneralToggled);
    toggleAlternative->onValueChanged.Add(this, &KeyRemapItem::OnAlternativeToggled);
    Localizer::TextsChanged.Add(this, &KeyRemapItem::UpdateElements);
    engine::Devices::Get().LayoutChanged.Add(this, &KeyRemapItem::UpdateElements);
    // Off until a slot is switched on, so OnFrame can't time out against a clickTime of 0.
    SetEnabled(false);
    UpdateElements();
}

void KeyRemapItem::OnSlotToggled(ButtonType btnType, bool isOn) {
    if (!isOn && btnType != remapBtnType) return;  // the other slot has just started listening
    remapBtnType = btnType;
    clickTime = engine::World::Current().RealTime();
    SetEnabled(isOn);
    // Moving from one slot to the other while listening must not begin a second capture, as
    // OnDisable ends just one.
    if (isOn && !std::exchange(isListening, true)) InputPlayer::Get().BeginKeyCapture();
    UpdateElements();
}

void KeyRemapItem::OnDisable() {
    if (std::exchange(isListening, false) && !engine::World::Current().IsQuitting())
        InputPlayer::Get().EndKeyCapture();
}

void KeyRemapItem::StopListening() {
    (remapBtnType == ButtonType::General ? toggleGeneral : toggleAlternative)->SetOn(false);
}

void KeyRemapItem::OnFrame() {
    if (engine::World::Current().RealTime() - clickTime >= ASSIGMENT_TIMEOUT) return StopListening();
    const std::vector<Key> held = InputPlayer::Get().HeldKeys();
    if (held.empty()) return;
    // Listening ends before Remap, which rebuilds the rows and with them this one, so nothing may
    // touch the row afterwards.
    StopListening();
    if (!KeyboardMaps::IsReserved(held.front())) userRemapKeyboard->Remap(data, remapBtnType, held.front());
}

void KeyRemapItem::UpdateElements() {
    const bool isTranslated = Localizer::HasText(data.LocKey());
    lblActionName->SetText(isTranslated ? Localizer::GetText(data.LocKey()) : data.Name());
    UpdateLabelKeycode(*lblGeneral, ButtonType::General);
    UpdateLabelKeycode(*lblAlternative, ButtonType::Alternative);
}

void KeyRemapItem::UpdateLabelKeycode(engine::TextGraphic& label, ButtonType btnType) const {
    const auto slot = static_cast<std::size_t>(btnType);
    // An action with a single binding has no index 1, so its alternative slot shows the empty
    // text.
    const Key key = slot < data.keys.bindings.size() ? data.keys.bindings[slot].key : Key::None;
    label.SetText(key == Key::None ? Localizer::GetText("lblEmpty") : KeyName(key));
    // The listening slot hides its key, so UpdateElements has to run after isListening changes.
    label.GetObject().SetActive(!isListening || btnType != remapBtnType);
}
