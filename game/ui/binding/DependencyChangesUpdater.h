// Keeps an object in step with the models that it depends on. Its class says how, among its members:
//
//     members.Source("model", &TutorialsViewModel::model);                       // an ITutorialsModel*
//     members.Step("UpdateCompletion", &TutorialsViewModel::UpdateCompletion)
//         .OnChange({"AllTutorialsCompleted"})                                   // of any source
//         .OnEvent({EventId::AfterHangarInit});
//
// Models tell at the end of the frame what has changed in it, in that order; events run their steps at once.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Members.h"
#include "engine/base/Observable.h"
#include "game/app/Dispatcher.h"

class DependencyChangesUpdater : public engine::Object {
public:
    /// Begins to listen. The object outlives this, and has its sources already.
    explicit DependencyChangesUpdater(engine::Object& updated);
    ~DependencyChangesUpdater();

    /// Each step that follows a model once; those of events alone are left out.
    void TriggerAllUpdateMethods();

private:
    struct Plan;
    static const Plan& PlanOf(const engine::ClassInfo& type);
    /// False when the step has ended this, as it may by disposing of its object.
    bool Run(const engine::StepMember& step);
    void TriggerUpdateMethods(const std::type_info& model, const std::string& property);
    void OnEventTriggered(EventId id, EventInfo* info);

    engine::Object& updated;
    const Plan& plan;
    std::vector<engine::Subscription> subscriptions;
};
