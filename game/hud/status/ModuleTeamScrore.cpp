#include "game/hud/status/ModuleTeamScrore.h"

#include "engine/interface/Label.h"
#include "game/app/Events.h"
#include "game/battle/score/ScoreCounter.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/util/MiscTools.h"

ENGINE_MEMBERS(ModuleTeamScrore, InterfaceModuleBase) {
    members.Field("ourTeamScoreLabels", &ModuleTeamScrore::ourTeamScoreLabels);
    members.Field("enemyTeamScoreLabels", &ModuleTeamScrore::enemyTeamScoreLabels);
    members.Service(&ModuleTeamScrore::scoreCounter);
}

void ModuleTeamScrore::OnStart() {
    InterfaceModuleBase::OnStart();
    for (const auto* labels : {&ourTeamScoreLabels, &enemyTeamScoreLabels}) {
        for (const auto& label : *labels)
            label->GetObject().SetActive(GameData::IsTeamMode());
    }
    if (!profile->IsBattleTutorialCompleted()) return;
    subscriptions.Add(EventId::TeamScoreChanged, {this, &ModuleTeamScrore::OnTeamScoreChanged});
    ShowScore(true);
    ShowScore(false);
}

void ModuleTeamScrore::OnTeamScoreChanged(EventId, EventInfo* info) {
    ShowScore(info->As<SwitchEvent>().isOn);
}

void ModuleTeamScrore::ShowScore(bool ofOurTeam) {
    const int score = ofOurTeam ? scoreCounter->FriendTeamScore() : scoreCounter->EnemyTeamScore();
    MiscTools::SetTextToAllLabelsInCollection(ofOurTeam ? ourTeamScoreLabels : enemyTeamScoreLabels,
                                              std::to_string(score));
}
