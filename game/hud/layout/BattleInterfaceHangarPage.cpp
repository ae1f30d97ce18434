/*
 * Shows the stored HUD layout on the agents of one template holder and saves, resets or discards
 * what the player changes there. OnCreate chooses the holder and takes the defaults, and OnEnable
 * then applies the stored values and writes the result back. The holder's IsParamsModified flag
 * links the editing to OnBackClick, which asks a question only when it is set.
 */
#include "game/hud/layout/BattleInterfaceHangarPage.h"

#include <algorithm>

#include "engine/services/Container.h"
#include "game/model/IProfile.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/UIFrame.h"

ENGINE_MEMBERS(BattleInterfaceHangarPage, engine::Component) {
    using Self = BattleInterfaceHangarPage;
    members.Required("battleInterfaceTemplate", &Self::battleInterfaceTemplate);
    members.Field("instantiateTemplate", &Self::instantiateTemplate);
    members.Operation("OnSaveClick", &Self::OnSaveClick);
    members.Operation("OnResetClick", &Self::OnResetClick);
    members.Operation("OnBackClick", &Self::OnBackClick);
    members.Service(&Self::uiFrame);
    members.Service(&Self::profile);
    members.Service(&Self::messageBox);
    members.Service(&Self::instantiator);
}

void BattleInterfaceHangarPage::OnCreate() {
    // Without instantiateTemplate the holder itself is edited, otherwise a copy placed under this
    // page.
    battleInterfaceTemplateHolder = battleInterfaceTemplate;
    if (instantiateTemplate) {
        engine::SceneObject& copy =
            instantiator->Place(CopyOf(battleInterfaceTemplate->GetObject()), &GetObject());
        copy.SetActive(true);
        battleInterfaceTemplateHolder = copy.Get<BattleInterfaceTemplateHolder>();
    }
    // Must come before UpdateAgents applies the stored layout, or a reset would lead back to the
    // stored values instead of the template's own.
    for (const auto& agent : battleInterfaceTemplateHolder->Agents())
        agent->TakeDefaultState();
}

void BattleInterfaceHangarPage::OnEnable() {
    UpdateAgents();
    SilentlySave();
}

// Matches stored entries to agents by layout id. Entries whose id no agent has are skipped, and a
// value that could not be read leaves the agent's current one.
void BattleInterfaceHangarPage::UpdateAgents() {
    const BattleInterfaceAgent::List& agents = battleInterfaceTemplateHolder->Agents();
    for (const BattleInterfaceAgent::Stored& stored : BattleInterfaceAgent::Load()) {
        const auto agent =
            std::ranges::find(agents, stored.id, [](const auto& agent) { return agent->LayoutId(); });
        if (agent == agents.end()) continue;
        // The scale goes first, because the room an element needs to be shown whole depends on its
        // size.
        if (stored.scale) (*agent)->SetScale(*stored.scale);
        if (stored.position) (*agent)->SetPosition(*stored.position);
        (*agent)->OnSave();
    }
}

// OnSave must run on the agents first, since Save writes their saved values and not the current
// ones. Agents without a stored entry are written too, with the values they have now.
void BattleInterfaceHangarPage::SilentlySave() {
    for (const auto& agent : battleInterfaceTemplateHolder->Agents())
        agent->OnSave();
    profile->SetBattleInterfaceAgents(battleInterfaceTemplateHolder->Agents());
    BattleInterfaceAgent::Save(battleInterfaceTemplateHolder->Agents());
    battleInterfaceTemplateHolder->IsParamsModified = false;
}

// Changes only the current values. The stored layout stays until the next save, so the flag is set
// to make OnBackClick ask.
void BattleInterfaceHangarPage::SilentlyReset(IMessageBox::Answer answer) {
    if (answer != IMessageBox::Answer::Yes) return;
    for (const auto& agent : battleInterfaceTemplateHolder->Agents())
        agent->OnReset();
    battleInterfaceTemplateHolder->IsParamsModified = true;
}

void BattleInterfaceHangarPage::OnBackClick() {
    // Reads and clears the flag in one step, so it is already false while the question is open.
    if (!std::exchange(battleInterfaceTemplateHolder->IsParamsModified, false)) {
        uiFrame->CloseCurrentWindow();
        return;
    }
    messageBox->Show(IMessageBox::Type::Question, Localizer::GetText("lblSaveLayoutPrompt"),
                     [self = engine::Handle(this)](IMessageBox::Answer answer) {
                         // The answer arrives later, when the page may be gone; the handle is
                         // tested for that.
                         if (self) self->SaveChangesQuestion(answer);
                     });
}

void BattleInterfaceHangarPage::SaveChangesQuestion(IMessageBox::Answer answer) {
    if (answer == IMessageBox::Answer::Yes) {
        SilentlySave();
    } else {
        // Every answer but Yes puts the agents back to the values of the last OnSave.
        for (const auto& agent : battleInterfaceTemplateHolder->Agents())
            agent->OnExitDontSave();
    }
    uiFrame->CloseCurrentWindow();
}
