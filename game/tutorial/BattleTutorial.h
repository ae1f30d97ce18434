// A new player's first battle, offline: a fixed sequence of lessons, each with a prompt, a voice line and a goal.
#pragma once

#include <string_view>
#include <vector>

#include "game/app/Dispatcher.h"
#include "game/audio/voice/VoiceEventKey.h"
#include "game/model/records/BattleLessons.h"
#include "game/ui/widgets/ObjectList.h"

class BotDispatcher;
class IMessageBox;
class IProfile;
class TweenBase;
namespace engine {
class Button;
class Label;
}  // namespace engine

/// Supplies the lessons for keyboard and mouse.
class BattleTutorialPCPart : public engine::Component {
    ENGINE_CLASS(BattleTutorialPCPart)
public:
    virtual std::vector<engine::Routine> GetLessonsRoutines() = 0;
};

/// Runs the lessons and holds those that every kind of vehicle needs. A subclass lists the lessons for touch screens.
class BattleTutorial : public engine::Component {
    ENGINE_CLASS(BattleTutorial)
public:
    using BattleLessons = ::BattleLessons;

    /// Null outside the tutorial battle.
    inline static engine::Handle<BattleTutorial> Instance;

    BattleLessons CurrentBattleLesson() const { return currentBattleLesson; }

    // --- Lessons
    engine::Routine GreetingsCommander();
    engine::Routine PickUpBonusLesson();
    engine::Routine KillEnemiesLesson();
    engine::Routine ShowReminder();

    // --- Building blocks of lessons. A check ends when its goal is reached, or at once without a vehicle.
    void BeginLesson(BattleLessons lesson, std::string_view promptKey, VoiceEventKey voice,
                     const std::vector<std::string>& promptParameters = {});
    engine::Routine CheckIfMoveLessonIsDone();
    /// Also unlocks the gun and shows its sight.
    engine::Routine CheckIfFireLessonIsDone();

protected:
    void OnCreate() override;
    void OnDestroy() override;
    virtual std::vector<engine::Routine> GetLessonsRoutines() = 0;

    // --- Lessons for touch screens
    engine::Routine MoveLesson();
    engine::Routine FireLesson();

    /// Shows controls of the HUD and plays their tweens.
    static void RevealControls(const ObjectList& controls);
    void AccomplishLesson();

private:
    using TargetSearch = engine::SceneObject* (*)();

    void Init(EventId = {}, EventInfo* = nullptr);
    engine::Routine Tutorial();
    void Complete(EventId = {}, EventInfo* = nullptr);
    void ShowSkipButton();
    void OnSkipClick();
    void Skip();

    void SetTutorialMessage(std::string_view key, VoiceEventKey voice,
                            const std::vector<std::string>& parameters = {});
    void ShowTutorMessage(bool show);

    /// Keeps the arrow on what the search finds until the flag is set.
    engine::Routine GuideUntil(const bool& isDone, TargetSearch search);
    void TurnArrow(const engine::SceneObject& target);

    void OnBattleLessonStarted(EventId, EventInfo* info);
    void OnBattleEnd(EventId, EventInfo*);
    void OnMainVehicleAppeared(EventId = {}, EventInfo* = nullptr);
    void OnPickUpBonus(EventId, EventInfo* info);
    void CountBotKills(EventId, EventInfo*);

    float goalDistanceMoveLesson = 0;  // metres
    int goalShoots = 0, botsCountToSpawn = 3, goalBotKills = 1;
    float delayBetweenLessons = 2, skipBtnShowDelay = 15;  // seconds
    engine::Handle<engine::Button> btnSkipLesson;
    engine::Handle<engine::SceneObject> arrow;  // its local position is its place before a level camera
    engine::Handle<TweenBase> tutorMessage;
    engine::Handle<engine::Label> lblTutorMessage;
    engine::Handle<BattleTutorialPCPart> battleTutorialPCPart;

    BattleLessons currentBattleLesson = BattleLessons::Greetings;
    bool allBotsDead = false, bonusLessonIsDone = false, isGunUnlocked = false;
    int botKills = 0;
    engine::Vector3 arrowOffset;
    engine::RoutineHandle lessons;

    IProfile* profile = nullptr;
    BotDispatcher* botDispatcher = nullptr;
    IMessageBox* messageBox = nullptr;
    engine::SceneObject* cameraTransform = nullptr;
    Dispatcher::Subscriptions subscriptions;
};
