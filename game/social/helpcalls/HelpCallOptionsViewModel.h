/*
 * Presents the shared help call model to the map window through cached values. The getters return
 * only what the private Update steps last stored, while StopObserveHelpCall writes to the model
 * and lets its announcement bring the change back here.
 */
#pragma once

#include "game/social/helpcalls/IHelpCallOptionsModel.h"
#include "game/ui/binding/ViewModelBase.h"

/// Help calls as the map window shows them.
class HelpCallOptionsViewModel : public ViewModelBase {
    ENGINE_CLASS(HelpCallOptionsViewModel)
public:
    explicit HelpCallOptionsViewModel(IHelpCallOptionsModel& helpCallOptionsModel)
        : helpCallOptionsModel(&helpCallOptionsModel) {}

    bool IsEnabled() const { return isEnabled; }
    bool IsAnyDeathModeHelpCall() const { return isAnyDeathModeHelpCall; }
    bool IsAnyTeamModeHelpCall() const { return isAnyTeamModeHelpCall; }
    /// Both are empty without a call.
    const std::string& ObservableHelpCallExpirationTime() const { return observableHelpCallExpirationTime; }
    const std::string& ObservableHelpCallPlayerName() const { return observableHelpCallPlayerName; }

    // The null reaches observableHelpCall through the model's announcement, which then empties
    // both texts.
    void StopObserveHelpCall() { helpCallOptionsModel->SetObservableHelpCall(nullptr); }

private:
    void UpdateEnableState();
    void UpdateHelpCallAvailability();
    void UpdateObservableHelpCallPlayerName();
    void UpdateObservableHelpCallExpirationTimeString();

    bool isEnabled = false, isAnyDeathModeHelpCall = false, isAnyTeamModeHelpCall = false;
    std::string observableHelpCallExpirationTime, observableHelpCallPlayerName;
    HelpCallPtr observableHelpCall;
    // Not owned; the model must outlive this view model.
    IHelpCallOptionsModel* helpCallOptionsModel;
};
