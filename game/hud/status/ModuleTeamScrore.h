#pragma once

#include "game/hud/InterfaceModuleBase.h"

class ScoreCounter;

/// The scores of both teams; hidden in a deathmatch.
class ModuleTeamScrore : public InterfaceModuleBase {
    ENGINE_CLASS(ModuleTeamScrore)
protected:
    void OnStart() override;

private:
    void OnTeamScoreChanged(EventId, EventInfo* info);
    void ShowScore(bool ofOurTeam);

    std::vector<engine::Handle<engine::Label>> ourTeamScoreLabels, enemyTeamScoreLabels;
    ScoreCounter* scoreCounter = nullptr;
};
