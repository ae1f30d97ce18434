#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "game/settings/keyboard/KeyboardMaps.h"
#include "game/ui/widgets/FactoryItem.h"

class UserRemapKeyboard;

/// A row of the keys page: an action and its two slots. A slot that is switched on listens for a key; a reserved one,
/// such as Escape, cancels. The component is enabled exactly while it listens.
class KeyRemapItem : public FactoryItem {
    ENGINE_CLASS(KeyRemapItem)
public:
    static constexpr float ASSIGMENT_TIMEOUT = 5;  // seconds of real time
    enum class ButtonType { General, Alternative };

    struct Data {
        /// Of the action, or of its direction, without spaces: "FirePrimary", "MoveBackward".
        std::string Name() const;
        std::string LocKey() const { return "KeymapAction_" + Name(); }

        const engine::InputAction* action = nullptr;
        KeyboardMaps::ActionKeys keys;
    };

    void Initialize(Data rowData, UserRemapKeyboard& screen, engine::ToggleGroup& toggleGroup);

protected:
    void OnFrame() override;
    void OnDisable() override;

private:
    void OnGeneralToggled(bool isOn) { OnSlotToggled(ButtonType::General, isOn); }
    void OnAlternativeToggled(bool isOn) { OnSlotToggled(ButtonType::Alternative, isOn); }
    void OnSlotToggled(ButtonType btnType, bool isOn);
    void StopListening();
    void UpdateElements();
    void UpdateLabelKeycode(engine::TextGraphic& label, ButtonType btnType) const;

    engine::Handle<engine::TextGraphic> lblActionName, lblGeneral, lblAlternative;
    engine::Handle<engine::Toggle> toggleGeneral, toggleAlternative;

    engine::Handle<UserRemapKeyboard> userRemapKeyboard;
    Data data;
    ButtonType remapBtnType = ButtonType::General;
    double clickTime = 0;
    bool isListening = false;
};
