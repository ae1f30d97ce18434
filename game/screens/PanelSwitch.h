#pragma once

#include "engine/interface/Selectable.h"
#include "engine/sound/SoundClip.h"
#include "game/ui/localization/LabelLocalizationAgent.h"
#include "game/ui/widgets/ObjectList.h"

class AudioDispatcher;

/// Steps through a row of tabs with a previous and a next button around a title, as the leaderboards do with their
/// periods and areas. Tabs can be hidden; one that is shown again comes last.
class PanelSwitch : public engine::Component {
    ENGINE_CLASS(PanelSwitch)
public:
    struct PanelOpts {
        ENGINE_RECORD(PanelOpts)
        std::string key;
        std::string plainLabel;  // a fixed title
        engine::TextKey localeLabelKey;
        std::string secondLabel;  // the title's parameter
        ObjectList hideOnOpen;
        std::vector<engine::Handle<PanelSwitch>> hideAdvancedPanelsOnOpen;
        bool isHidden = false;
    };
    /// Optional: shown in place of the title.
    struct AdvancedPanelOpts {
        ENGINE_RECORD(AdvancedPanelOpts)
        engine::Handle<engine::SceneObject> panel;
        engine::Handle<LabelLocalizationAgent> label;
    };
    struct PanelButton {
        ENGINE_RECORD(PanelButton)
        void SetEnabled(bool isEnabled);

        engine::Handle<engine::Button> button;
        engine::Handle<engine::UIImage> sprite;  // the button's own when none is set
        bool useColorsForStateControl = false;   // otherwise it is hidden at the end of the row
        engine::Color32 colorEnabled = {255, 255, 255, 255}, colorDisabled = {255, 255, 255, 50};
    };

    /// With the position among the visible tabs, and the tab's key.
    engine::Event<int, const std::string&> OnPanelChanged;

    /// Null when all tabs are hidden.
    PanelOpts* CurrentPanel();
    /// 1 for next, -1 for previous.
    void OnButtonClicked(int step);
    /// Nothing happens for a hidden or unknown tab. Without `leavesCurrent` there is no click, and what the previous
    /// tab has hidden stays hidden: for the first choice, before the window shows anything.
    void SwitchTo(std::string_view key, bool leavesCurrent = true);
    void Hide(std::string_view key);
    void Show(std::string_view key);
    void SetLabelForKey(std::string_view key, std::string label);
    void SetSecondLabelForKey(std::string_view key, std::string label);

    std::vector<PanelOpts> panels;
    AdvancedPanelOpts advancedPanel;

protected:
    void OnCreate() override { InitPanels(); }

private:
    void InitPanels();
    PanelOpts* Find(std::string_view key);
    void LeaveCurrent(bool withSound);
    void EnterCurrent();
    void ShowTitle(const PanelOpts& tab);
    void SetAdvancedPanelHidden(bool isHidden);
    void RefreshButtons();

    PanelButton buttonNext, buttonPrevious;
    engine::Handle<LabelLocalizationAgent> panelLabel;
    std::shared_ptr<engine::SoundClip> clickSound;
    int initialPanelIndex = 0;  // in `panels`
    bool isAdvancedPanelHided = false;
    AudioDispatcher* audioDispatcher = nullptr;

    std::vector<PanelOpts*> shownPanels;  // in the order in which they are stepped through
    int currentPanelIndex = 0;            // in `shownPanels`
    bool isPanelsInit = false;
};
