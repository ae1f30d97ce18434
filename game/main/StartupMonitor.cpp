/*
 * Finds the first step of the start that isn't done yet, by asking the loading state, the texts,
 * the rules and the controllers in the order in which they become ready. It also acts for the
 * player on the way: it marks the tutorial as done, accepts the licence and enters the battle. It
 * is asked frame after frame, so each action must bear repetition or be guarded by a flag.
 */
#include "game/main/StartupMonitor.h"

#include "game/battle/BattleController.h"
#include "game/hangar/HangarController.h"
#include "game/loading/DownloadNewerVersion.h"
#include "game/loading/EULAController.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ports/LoadingState.h"
#include "game/start/Application.h"
#include "game/ui/localization/Localizer.h"
#include "game/ui/windows/MessageBox.h"
#include "game/ui/windows/SplashScreen.h"

using namespace engine;

namespace {

constexpr double kTimeout = 180;  // seconds

}  // namespace

bool StartupMonitor::HasReachedGoal() {
    const std::optional<std::string> step = PendingStep();
    if (!step) return true;
    // Later reasons replace earlier ones: with a message on screen after 181 s, the error speaks
    // of the time. At the goal none of this is checked.
    std::string reason;
    if (MessageBox::IsShown()) reason = MessageBox::Instance->Text();
    if (game.World().Find<DownloadNewerVersion>()) reason = "a newer version is needed";
    if (game.World().IsQuitting()) reason = "the game quits";
    if (SecondsSinceStart() - begin > kTimeout) reason = "it takes too long";
    if (!reason.empty()) throw Error("it can't " + *step + ": " + reason);
    return false;
}

std::optional<std::string> StartupMonitor::PendingStep() {
    // Once the battle is being entered, the hangar and the steps before it no longer count.
    if (isEnteringBattle) {
        if (BattleController::PlayerInBattle()) return std::nullopt;
        return "enter a battle";
    }
    if (!game.Services().Get<LoadingState>().IsBundlesLoaded) return "read its content";
    if (!Localizer::HasTexts()) return "read the texts";
    if (!GameData::ServerDataReceived()) return "get the rules from the game server";
    game.Services().Get<IProfile>().AccomplishedTutorials().Set("battleTutorial", true);
    if (auto* licence = game.World().Find<EULAController>()) {
        // The flag lets the click happen once, though the licence window may still be found in
        // later frames.
        if (!std::exchange(hasAccepted, true)) licence->OnBtnAcceptClick();
        return "accept the licence agreement";
    }
    if (!HangarController::Instance) return "load the profile and the hangar";
    if (!HangarController::Instance->IsInitialized() || game.Services().Get<SplashScreen>().IsShown())
        return "open the hangar";
    if (goal == Goal::Hangar) return std::nullopt;
    isEnteringBattle = HangarController::Instance->SkipMapSelection();
    if (!isEnteringBattle) throw Error("only a player of level 1 enters a battle unattended");
    return "enter a battle";
}
