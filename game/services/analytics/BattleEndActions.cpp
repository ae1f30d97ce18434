/*
 * Maps the cause of a battle's end, passed as a plain number, to an analytics action. A number
 * without a case of its own gives LeftBattleUnknownCause, so a new cause needs a case here to be
 * told apart.
 */
#include "game/services/analytics/BattleEndActions.h"

#include "game/ports/IBattleController.h"

AnalyticsEnums::Action BattleEndAction(int cause) {
    using Cause = IBattleController::EndBattleCause;
    using enum AnalyticsEnums::Action;
    switch (static_cast<Cause>(cause)) {
        case Cause::Timeouted:
            return LeftBattleTimeouted;
        case Cause::Inactivity:
            return LeftBattleInactive;
        case Cause::ApplicationPaused:
            return LeftBattlePaused;
        case Cause::AlreadyInBattle:
            return LeftBattleForSecondEnter;
        case Cause::FinishedTutorial:
            return LeftBattleCompletedTutorial;
        default:
            return LeftBattleUnknownCause;
    }
}
