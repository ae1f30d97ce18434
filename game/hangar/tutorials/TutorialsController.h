#pragma once

#include <string>
#include <vector>

#include "engine/base/ActionList.h"
#include "game/app/Dispatcher.h"
#include "game/audio/voice/VoiceEventKey.h"
#include "game/ui/windows/UIFrame.h"

class IProfile;
class ITutorialsModel;
class LabelLocalizationAgent;

/// Guides a new player through the hangar: a character explains the next step, and an arrow points at what to press.
/// It blocks nothing, so a player who can't afford a step yet fights a battle first. It stands in the hangar's frame,
/// and removes itself when no step is left.
class TutorialsController : public engine::Component {
    ENGINE_CLASS(TutorialsController)
public:
    ENGINE_NESTED_ENUM(ArrowSide, Above, Left, Right)
    /// The arrow stands on that side of a window's control, wherever the window's layout puts it.
    struct ArrowTarget {
        ENGINE_RECORD(ArrowTarget)
        UIFrame::Screen screen;
        std::string target;  // the control's name
        ArrowSide side = ArrowSide::Above;
    };

    /// A step. Its place in the list is its place among the profile's accomplished tutorials.
    struct Tutorial {
        ENGINE_RECORD(Tutorial)
        std::string name;
        engine::TextKey messageLocKey;  // empty: no character
        VoiceEventKey voiceEventKey = VoiceEventKey::None;
        EventId finishEventId = EventId::Null;
        bool delayNextTutorial = false;  // until the next visit to the hangar
        std::vector<ArrowTarget> arrowTargets;
        engine::ActionList<> handleMethod;                        // at its start
        std::vector<UIFrame::Screen> windowsForStartingTutorial;  // empty: any

        bool started = false, isCompleted = false;
    };

    // --- For a step's handleMethod: each finishes the step when its goal is already reached
    void EnterNameHandle();
    void VehicleUpgradeHandle();
    void BuyCamouflageHandle();

    /// The control that the arrow points at; null while there is no arrow.
    engine::SceneObject* PointedControl() const { return pointedControl.Get(); }

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnLateFrame() override;

private:
    void Init(EventId = {}, EventInfo* = nullptr);
    bool ClearIfUseless();
    void StartTutorial(Tutorial& step);
    void FinishCurrentTutorial(EventId = {}, EventInfo* = nullptr);
    bool PlayerHasCamouflage() const;

    bool IsCurrentWindow(const UIFrame::Screen& window) const;
    /// Null between two steps.
    const Tutorial* RunningTutorial() const;
    void UpdateCharacter();
    void UpdateArrow();
    void HideArrow();
    engine::SceneObject* FindVisibleControl(std::string_view name) const;
    void OnMenuTransitionStarted();

    UIFrame::Screen mainMenu;  // the character shows only over it
    engine::Handle<engine::SceneObject> messageWrapper, characterWrapper, arrow;
    std::vector<Tutorial> tutorials;

    int currentTutorialIndex = 0;
    bool isVoiceManagerReady = false;
    engine::Handle<LabelLocalizationAgent> messageAgent;
    engine::Handle<UIFrame> uiFrame;
    const ArrowTarget* arrowTarget = nullptr;  // for the current window
    engine::Handle<engine::SceneObject> pointedControl;
    IProfile* profile = nullptr;
    ITutorialsModel* tutorialsModel = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
