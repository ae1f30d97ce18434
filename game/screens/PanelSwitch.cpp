/*
 * Switches between tabs with next and previous buttons or by key. `panels` holds all tabs, while
 * `shownPanels` points to those not hidden, and `currentPanelIndex` counts within the latter. A
 * change leaves the current tab, which brings back the objects it had hidden, moves the index, and
 * enters the new tab, which hides its own objects and updates title and buttons. The list of shown
 * tabs is built on first use, so the methods that need it go through InitPanels first. Switches
 * can also hide each other's advanced panels.
 */
#include "game/screens/PanelSwitch.h"

#include <algorithm>

#include "game/audio/AudioDispatcher.h"
#include "game/util/MiscTools.h"

ENGINE_MEMBERS(PanelSwitch::PanelOpts) {
    members.Field("key", &PanelOpts::key);
    members.Field("plainLabel", &PanelOpts::plainLabel);
    members.Field("localeLabelKey", &PanelOpts::localeLabelKey);
    members.Field("secondLabel", &PanelOpts::secondLabel);
    members.Field("hideOnOpen", &PanelOpts::hideOnOpen);
    members.Field("hideAdvancedPanelsOnOpen", &PanelOpts::hideAdvancedPanelsOnOpen);
    members.Field("isHidden", &PanelOpts::isHidden);
}

ENGINE_MEMBERS(PanelSwitch::AdvancedPanelOpts) {
    members.Field("panel", &AdvancedPanelOpts::panel);
    members.Field("label", &AdvancedPanelOpts::label);
}

ENGINE_MEMBERS(PanelSwitch::PanelButton) {
    members.Field("button", &PanelButton::button);
    members.Field("sprite", &PanelButton::sprite);
    members.Field("useColorsForStateControl", &PanelButton::useColorsForStateControl);
    members.Field("colorEnabled", &PanelButton::colorEnabled);
    members.Field("colorDisabled", &PanelButton::colorDisabled);
}

ENGINE_MEMBERS(PanelSwitch, engine::Component) {
    members.Field("buttonNext", &PanelSwitch::buttonNext);
    members.Field("buttonPrevious", &PanelSwitch::buttonPrevious);
    members.Required("panelLabel", &PanelSwitch::panelLabel);
    members.Field("clickSound", &PanelSwitch::clickSound);
    members.Field("initialPanelIndex", &PanelSwitch::initialPanelIndex);
    members.Field("panels", &PanelSwitch::panels);
    members.Field("advancedPanel", &PanelSwitch::advancedPanel);
    members.Field("isAdvancedPanelHided", &PanelSwitch::isAdvancedPanelHided);
    members.OptionalService(&PanelSwitch::audioDispatcher);
    members.Operation("OnButtonClicked", &PanelSwitch::OnButtonClicked);
}

void PanelSwitch::PanelButton::SetEnabled(bool isEnabled) {
    if (!button) return;
    // With colour control the button stays visible and shows its state by colour; otherwise a
    // disabled button disappears.
    button->GetObject().SetActive(isEnabled || useColorsForStateControl);
    if (!sprite) sprite = button->GetObject().Get<engine::UIImage>();
    if (useColorsForStateControl && sprite)
        sprite->SetColor(ToColor(isEnabled ? colorEnabled : colorDisabled));
}

void PanelSwitch::InitPanels() {
    if (std::exchange(isPanelsInit, true)) return;
    for (PanelOpts& tab : panels) {
        if (tab.isHidden) continue;
        // The initial index counts hidden tabs too, so it is translated: with the first of three
        // tabs hidden, an initial index of 2 becomes position 1.
        if (&tab - panels.data() == initialPanelIndex)
            currentPanelIndex = static_cast<int>(shownPanels.size());
        // These pointers lead into `panels`, which must not be resized from here on.
        shownPanels.push_back(&tab);
    }
}

PanelSwitch::PanelOpts* PanelSwitch::CurrentPanel() {
    InitPanels();
    return shownPanels.empty() ? nullptr : shownPanels[static_cast<std::size_t>(currentPanelIndex)];
}

PanelSwitch::PanelOpts* PanelSwitch::Find(std::string_view key) {
    InitPanels();
    // Searches hidden tabs as well, since Show and the label setters need them; SwitchTo looks
    // among the shown ones.
    const auto found = std::ranges::find(panels, key, &PanelOpts::key);
    return found == panels.end() ? nullptr : &*found;
}

void PanelSwitch::OnButtonClicked(int step) {
    if (!CurrentPanel()) return;
    LeaveCurrent(true);
    // At either end the index stays put: at 2 of three tabs, a step of 1 gives 2 again. The tab is
    // then left and entered anew, with the sound and the notification.
    currentPanelIndex = std::clamp(currentPanelIndex + step, 0, static_cast<int>(shownPanels.size()) - 1);
    EnterCurrent();
}

void PanelSwitch::SwitchTo(std::string_view key, bool leavesCurrent) {
    InitPanels();
    const auto found = std::ranges::find(shownPanels, key, &PanelOpts::key);
    if (found == shownPanels.end()) return;
    if (leavesCurrent) LeaveCurrent(true);
    currentPanelIndex = static_cast<int>(found - shownPanels.begin());
    EnterCurrent();
}

void PanelSwitch::Hide(std::string_view key) {
    PanelOpts* tab = Find(key);
    if (!tab || tab->isHidden) return;
    // Set after Find has built the list. A list built later would lack this tab, and there would
    // be nothing to erase below.
    tab->isHidden = true;
    const bool wasCurrent = tab == CurrentPanel();
    // Has to come before the erasure, while the current index still leads to this tab.
    if (wasCurrent) LeaveCurrent(false);
    const auto position = std::ranges::find(shownPanels, tab);
    if (position - shownPanels.begin() < currentPanelIndex)
        --currentPanelIndex;  // the current tab stays current
    shownPanels.erase(position);
    // When the last of three tabs is current and gets hidden, index 2 becomes 1 and its neighbour
    // takes over. With no tabs left it becomes 0, not -1.
    currentPanelIndex = std::max(0, std::min(currentPanelIndex, static_cast<int>(shownPanels.size()) - 1));
    wasCurrent&& CurrentPanel() ? EnterCurrent() : RefreshButtons();
}

void PanelSwitch::Show(std::string_view key) {
    PanelOpts* tab = Find(key);
    if (!tab || !tab->isHidden) return;
    tab->isHidden = false;
    // The tab goes to the end of the row, not back to its former place.
    shownPanels.push_back(tab);
    shownPanels.size() == 1 ? EnterCurrent() : RefreshButtons();
}

void PanelSwitch::SetLabelForKey(std::string_view key, std::string label) {
    PanelOpts* tab = Find(key);
    if (!tab) return;
    // Kept for a tab that isn't current too, as its title is set when it is entered.
    tab->plainLabel = label;
    if (tab != CurrentPanel()) return;
    panelLabel->SetText(label);
    if (advancedPanel.label) advancedPanel.label->SetParameter(std::move(label));
}

void PanelSwitch::SetSecondLabelForKey(std::string_view key, std::string label) {
    PanelOpts* tab = Find(key);
    if (!tab) return;
    tab->secondLabel = label;
    if (tab != CurrentPanel()) return;
    panelLabel->SetParameter(label);
    if (advancedPanel.label) advancedPanel.label->SetParameter(std::move(label));
}

void PanelSwitch::LeaveCurrent(bool withSound) {
    // Callers make sure that there is a current tab.
    const PanelOpts& tab = *CurrentPanel();
    for (const auto& object : tab.hideOnOpen) {
        // The switch's own advanced panel stays hidden while another switch demands it.
        if (object && !(isAdvancedPanelHided && object == advancedPanel.panel)) object->SetActive(true);
    }
    for (const auto& other : tab.hideAdvancedPanelsOnOpen)
        other->SetAdvancedPanelHidden(false);
    if (withSound && clickSound && audioDispatcher) audioDispatcher->PlayClip(clickSound);
}

void PanelSwitch::EnterCurrent() {
    const PanelOpts& tab = *CurrentPanel();
    // A label that already shows this tab's key is left as it is; a tab without a key goes through
    // ShowTitle each time.
    if (tab.localeLabelKey.key.empty() || panelLabel->Key() != tab.localeLabelKey.key) ShowTitle(tab);
    MiscTools::SetObjectsActivity(tab.hideOnOpen, false);
    for (const auto& other : tab.hideAdvancedPanelsOnOpen)
        other->SetAdvancedPanelHidden(true);
    RefreshButtons();
    // Title and advanced panel take turns. This has to follow the hiding above, which may have
    // switched that panel off.
    panelLabel->GetObject().SetActive(!advancedPanel.panel || !advancedPanel.panel->IsActive());
    OnPanelChanged(currentPanelIndex, tab.key);
}

void PanelSwitch::ShowTitle(const PanelOpts& tab) {
    const bool hasKey = !tab.localeLabelKey.key.empty();
    for (const auto& label : {panelLabel, advancedPanel.label}) {
        if (!label || !hasKey) continue;
        label->SetKey(tab.localeLabelKey.key);
        if (!tab.secondLabel.empty()) label->SetParameter(tab.secondLabel);
    }
    // Set after the key, so a plain label replaces the translated title unless there is a second
    // label.
    if (tab.secondLabel.empty() && !tab.plainLabel.empty()) panelLabel->SetText(tab.plainLabel);
}

void PanelSwitch::SetAdvancedPanelHidden(bool isHidden) {
    // Recorded even if nothing is switched now, because LeaveCurrent consults it later.
    isAdvancedPanelHided = isHidden;
    const PanelOpts* tab = CurrentPanel();
    const bool isHiddenByTab = tab && std::ranges::count(tab->hideOnOpen, advancedPanel.panel) > 0;
    // Another switch's release doesn't reveal the panel while the current tab hides it itself.
    if (!advancedPanel.panel || (!isHidden && isHiddenByTab)) return;
    advancedPanel.panel->SetActive(!isHidden);
    panelLabel->GetObject().SetActive(isHidden);
}

void PanelSwitch::RefreshButtons() {
    // With one tab or none, both buttons are disabled.
    buttonNext.SetEnabled(currentPanelIndex + 1 < static_cast<int>(shownPanels.size()));
    buttonPrevious.SetEnabled(currentPanelIndex > 0);
}
