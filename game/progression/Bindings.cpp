/*
 * Tells the container which classes provide quests, leagues and achievements, one function for
 * each group, so that the installers can bind the groups at different times. Apart from the
 * leagues and the game service, the bindings here also ask for AtStart.
 */
#include "game/progression/Bindings.h"

#include "engine/services/Container.h"
#include "game/progression/achievements/Achievements.h"
#include "game/progression/achievements/GPGSWrapper.h"
#include "game/progression/achievements/LocalGameService.h"
#include "game/progression/leaderboards/Leagues.h"
#include "game/progression/quests/QuestsController.h"
#include "game/progression/quests/QuestsOptionsModel.h"
#include "game/progression/quests/QuestsProfileDataModel.h"
#include "game/progression/quests/QuestsViewModel.h"

using engine::Container;

void BindGameServiceEvents(Container& c) {
    c.Bind<GPGSWrapper>().WithInterfaces<IGPGSWrapper>().AtStart();
}

void BindLeagues(Container& c) {
    c.Bind<Leagues>().WithInterfaces<ILeagues>();
}

void BindQuestModels(Container& c) {
    c.Bind<QuestsOptionsModel>().AtStart();
    c.Bind<QuestsProfileDataModel>().AtStart();
}

void BindQuestsController(Container& c) {
    c.Bind<IQuestsController>().To<QuestsController>().AtStart();
}

void BindAchievements(Container& c) {
    // Achievements looks the service up by this interface, and GPGSWrapper goes through
    // Achievements, so neither depends on LocalGameService.
    c.Bind<IPlatformGameService>().To<LocalGameService>().FromScene();
    c.Bind<Achievements>().AtStart();
}

void BindQuestsViewModel(Container& c) {
    c.Bind<QuestsViewModel>().AtStart();
}
