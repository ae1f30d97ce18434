#pragma once

#include <string>

#include "game/ui/binding/ViewModelBase.h"

class IProlongBattleController;
class IProlongBattleModel;

/// The offer to prolong the battle for gold, shortly before its end.
class ProlongBattleViewModel : public ViewModelBase {
    ENGINE_CLASS(ProlongBattleViewModel)
public:
    ProlongBattleViewModel(IProlongBattleModel& model, IProlongBattleController& controller)
        : prolongBattleModel(model), prolongBattleController(controller) {}

    bool IsProlongEnabled() const { return isProlongEnabled; }
    bool IsProlongShowing() const { return isProlongShowing; }
    const std::string& ProlongBattleString() const { return prolongBattleString; }
    int CurrentProlongCost() const { return currentProlongCost; }  // in gold
    /// The time of the offer has come, whether or not the player can take it.
    bool IsCriticalTime() const { return isCriticalTime; }
    bool CanProlong() const;

    void ProlongBattle();
    void ShowProlong() { SetIsProlongShowing(true); }
    void HideProlong() { SetIsProlongShowing(false); }

    void UpdateProlongState();
    void OnBattleEnd();

protected:
    void Initializing() override;

private:
    /// With this many seconds left a purchase would come too late.
    static constexpr int kLastSeconds = 4;

    void SetIsProlongShowing(bool value) { Set(isProlongShowing, value, "IsProlongShowing"); }
    void SetIsCriticalTime(bool value) { Set(isCriticalTime, value, "IsCriticalTime"); }
    void UpdateCost();

    IProlongBattleModel& prolongBattleModel;
    IProlongBattleController& prolongBattleController;
    bool isProlongEnabled = false, isProlongShowing = false, isCriticalTime = false;
    std::string prolongBattleString;
    int currentProlongCost = 0;
};
