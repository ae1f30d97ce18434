#pragma once

#include "engine/content/Template.h"
#include "game/hud/layout/BattleInterfaceAgent.h"
#include "game/ui/windows/IMessageBox.h"

class UIFrame;

/// Applies the stored layout to a copy of the HUD whenever it becomes active, and has the buttons of the layout editor. The
/// real HUD carries one too, so that a battle shows the layout.
class BattleInterfaceHangarPage : public engine::Component {
    ENGINE_CLASS(BattleInterfaceHangarPage)
public:
    void OnSaveClick() { SilentlySave(); }
    void OnResetClick() { SilentlyReset(IMessageBox::Answer::Yes); }
    /// Asks whether to save what was changed.
    void OnBackClick();

    void UpdateAgents();
    void SilentlySave();
    void SilentlyReset(IMessageBox::Answer answer);
    void SaveChangesQuestion(IMessageBox::Answer answer);

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    engine::Handle<BattleInterfaceTemplateHolder> battleInterfaceTemplate;
    bool instantiateTemplate = true;  // edit a copy of it, not the holder itself

    UIFrame* uiFrame = nullptr;
    IProfile* profile = nullptr;
    IMessageBox* messageBox = nullptr;
    engine::Container* instantiator = nullptr;
    engine::Handle<BattleInterfaceTemplateHolder> battleInterfaceTemplateHolder;
};
