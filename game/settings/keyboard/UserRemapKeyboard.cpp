/*
 * Keeps the rows of the keys page in step with the keyboard map. Rows are rebuilt from the map
 * when the page is enabled and after an edit, so nothing kept in a row outlasts a change. Edits
 * reach the map at once, and hasEdits records that it may differ from the stored one until a save
 * or cancel.
 */
#include "game/settings/keyboard/UserRemapKeyboard.h"

#include "game/model/IProfile.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/IMessageBox.h"

using engine::InputPlayer;

ENGINE_MEMBERS(UserRemapKeyboard, engine::Component) {
    members.Required("itemTemplate", &UserRemapKeyboard::itemTemplate);
    members.Required("container", &UserRemapKeyboard::container);
    members.Required("toggleGroup", &UserRemapKeyboard::toggleGroup);
    members.Service(&UserRemapKeyboard::profile);
    members.Service(&UserRemapKeyboard::messageBox);
    members.Operation("OnSaveClick", &UserRemapKeyboard::OnSaveClick);
    members.Operation("OnCancelClick", &UserRemapKeyboard::OnCancelClick);
    members.Operation("OnResetClick", &UserRemapKeyboard::OnResetClick);
}

void UserRemapKeyboard::LoadAllMaps() {
    if (InputPlayer::Get().IsReady() && profile->IsBattleTutorialCompleted()) KeyboardMaps::LoadAllMaps();
}

void UserRemapKeyboard::Initialize() {
    container->DestroyChildren();
    if (!InputPlayer::Get().IsReady()) return;
    for (KeyboardMaps::ActionKeys& keys : KeyboardMaps::GetAllMaps()) {
        const engine::InputAction* action = InputPlayer::Get().Settings().Action(keys.actionId);
        // A map can name an action the settings don't have; it gets no row.
        if (!action) continue;
        engine::SceneObject& row = itemTemplate.Asset()->Copy().Place(container.Get());
        row.Get<KeyRemapItem>()->Initialize({action, std::move(keys)}, *this, *toggleGroup);
    }
}

void UserRemapKeyboard::Remap(const KeyRemapItem::Data& data, KeyRemapItem::ButtonType btnType,
                              engine::Key key) {
    // The data belongs to a row that Initialize destroys, so it is read before the rebuild.
    KeyboardMaps::Remap(data.keys.actionId, data.keys.direction, static_cast<std::size_t>(btnType), key);
    hasEdits = true;
    Initialize();
}

void UserRemapKeyboard::OnSaveClick() {
    if (std::exchange(hasEdits, false)) KeyboardMaps::SaveAllMaps();
}

void UserRemapKeyboard::OnCancelClick() {
    if (!std::exchange(hasEdits, false)) return;
    // LoadAllMaps does nothing before the battle tutorial is completed, and the defaults loaded
    // here then stand.
    InputPlayer::Get().LoadDefaultMaps(engine::ControllerKind::Keyboard);
    LoadAllMaps();
    if (IsRunning()) Initialize();
}

void UserRemapKeyboard::OnResetClick() {
    messageBox->Show(IMessageBox::Type::Question, Localizer::GetText("SettingsResetConfirmation"),
                     [self = engine::Handle(this)](IMessageBox::Answer answer) {
                         if (answer != IMessageBox::Answer::Yes) return;
                         KeyboardMaps::ResetOnDefault();
                         // The page may be gone by the time the answer comes; the reset still
                         // takes effect, without rows to rebuild.
                         if (self) self->Initialize();
                     });
}
