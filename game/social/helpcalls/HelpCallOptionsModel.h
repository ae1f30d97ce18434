/*
 * Holds the shared state of help calls and announces changes by property name. The names passed to
 * Set and OnPropertyChanged must match those that HelpCallOptionsViewModel lists in OnChange, or
 * its steps miss the change.
 */
#pragma once

#include "game/social/helpcalls/IHelpCallOptionsModel.h"
#include "game/ui/binding/ModelBase.h"

class HelpCallOptionsModel : public ModelBase, public IHelpCallOptionsModel {
public:
    bool IsEnabled() const override { return isEnabled; }
    void SetIsEnabled(bool value) override { Set(isEnabled, value, "IsEnabled"); }
    bool IsAnyDeathModeHelpCall() const override { return isAnyDeathModeHelpCall; }
    void SetIsAnyDeathModeHelpCall(bool value) override {
        Set(isAnyDeathModeHelpCall, value, "IsAnyDeathModeHelpCall");
    }
    bool IsAnyTeamModeHelpCall() const override { return isAnyTeamModeHelpCall; }
    void SetIsAnyTeamModeHelpCall(bool value) override {
        Set(isAnyTeamModeHelpCall, value, "IsAnyTeamModeHelpCall");
    }
    int SelectedHelpCallMapId() const override { return selectedHelpCallMapId; }
    void SetSelectedHelpCallMapId(int value) override {
        Set(selectedHelpCallMapId, value, "SelectedHelpCallMapId");
    }
    const HelpCallPtr& ObservableHelpCall() const override { return observableHelpCall; }
    void SetObservableHelpCall(HelpCallPtr value) override {
        /* Assigned directly instead of through Set, so the same pointer is announced again after
           its call was updated in place. */
        observableHelpCall = std::move(value);
        OnPropertyChanged("ObservableHelpCall");
    }
    /* Callers change the list itself through this reference; no property of the model is announced
       for it. */
    engine::ObservableList<HelpCallPtr>& HelpCalls() override { return helpCalls; }

private:
    bool isEnabled = false, isAnyDeathModeHelpCall = false, isAnyTeamModeHelpCall = false;
    int selectedHelpCallMapId = 0;
    /* Starts as an empty call, not null, so readers must check its Player as well as the pointer. */
    HelpCallPtr observableHelpCall = std::make_shared<HelpCall>();
    engine::ObservableList<HelpCallPtr> helpCalls;
};
