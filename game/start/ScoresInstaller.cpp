/*
 * Binds the leaderboards: the manager is created at the start, while the two menus come from
 * templates in the settings and the factories make pages and their items on request.
 */
#include "game/start/ScoresInstaller.h"

#include "game/progression/leaderboards/ScoresManager.h"
#include "game/progression/leaderboards/ScoresMenuBehaviour.h"
#include "game/progression/leaderboards/ScoresPage.h"

ENGINE_MEMBERS(ScoresInstaller, engine::Installer) {
    members.Field("playerMenu", &ScoresInstaller::playerMenu);
    members.Field("clanMenu", &ScoresInstaller::clanMenu);
}

void ScoresInstaller::InstallBindings(engine::Container& c) {
    c.Bind<ScoresManager>().AtStart();
    c.Bind<ScoresPage::Factory>();
    c.Bind<ScoresItem::Factory>();
    c.Bind<ScoresMenuBehaviourPlayer>().FromTemplate(playerMenu);
    c.Bind<ScoresMenuBehaviourClan>().FromTemplate(clanMenu);
}
