#pragma once

#include "engine/content/Template.h"
#include "game/settings/keyboard/KeyRemapItem.h"

class IMessageBox;
class IProfile;

/// The page on which the player chooses keys: a row for each action. A new key works at once; saving and cancelling
/// act on the whole map. Until the battle tutorial is done the default keys stay, since it names them.
class UserRemapKeyboard : public engine::Component {
    ENGINE_CLASS(UserRemapKeyboard)
public:
    void Remap(const KeyRemapItem::Data& data, KeyRemapItem::ButtonType btnType, engine::Key key);

    void OnSaveClick();
    /// The stored map replaces the edits.
    void OnCancelClick();
    /// Asks for confirmation.
    void OnResetClick();

protected:
    void OnCreate() override { LoadAllMaps(); }
    void OnEnable() override { Initialize(); }

private:
    void LoadAllMaps();
    /// Rebuilds the rows.
    void Initialize();

    engine::TemplateOf<KeyRemapItem> itemTemplate;
    engine::Handle<engine::SceneObject> container;    // of the rows
    engine::Handle<engine::ToggleGroup> toggleGroup;  // of all slots: one at a time listens

    IProfile* profile = nullptr;
    IMessageBox* messageBox = nullptr;
    bool hasEdits = false;
};
