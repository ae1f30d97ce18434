#pragma once

#include "game/ui/binding/ViewModelBase.h"

class IHelpCallController;
class HelpCallOptionsModel;
class IProfile;

/// Whether the player may call friends into this battle. It withdraws the call when the player leaves.
class HelpCallBattleViewModel : public ViewModelBase {
    ENGINE_CLASS(HelpCallBattleViewModel)
public:
    HelpCallBattleViewModel(HelpCallOptionsModel& options, IProfile& profile, IHelpCallController& controller)
        : helpCallOptionsModel(options), profile(profile), helpCallController(controller) {}

    bool CanHelpCallThisBattle() const { return canHelpCallThisBattle; }
    void CheckHelpEnabledInThisBattle();
    void StopHelpCall();

private:
    HelpCallOptionsModel& helpCallOptionsModel;
    IProfile& profile;
    IHelpCallController& helpCallController;
    bool canHelpCallThisBattle = false;
};
