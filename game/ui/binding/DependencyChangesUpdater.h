// Keeps an object in sync with the models it depends on. The class declares the dependencies among its members:
//
//     members.Source("model", &TutorialsViewModel::model);                       // an ITutorialsModel*
//     members.Step("UpdateCompletion", &TutorialsViewModel::UpdateCompletion)
//         .OnChange({"AllTutorialsCompleted"})                                   // of any source
//         .OnEvent({EventId::AfterHangarInit});
//
// Models report their changes at the end of the frame, in order; events run their steps immediately.
#pragma once

#include <memory>
#include <vector>

#include "engine/base/Members.h"
#include "engine/base/Observable.h"
#include "game/app/Dispatcher.h"

class DependencyChangesUpdater : public engine::Object {
public:
    /// Subscribes. The object must outlive the updater and have its sources injected already.
    explicit DependencyChangesUpdater(engine::Object& updated);
    ~DependencyChangesUpdater();

    /// Runs each model-driven step once; event-only steps are skipped.
    void TriggerAllUpdateMethods();

private:
    struct Plan;
    static const Plan& PlanOf(const engine::ClassInfo& type);
    /// Returns false when the step destroyed this updater, for example by disposing of its object.
    bool Run(const engine::StepMember& step);
    void TriggerUpdateMethods(const std::type_info& model, const std::string& property);
    void OnEventTriggered(EventId id, EventInfo* info);

    engine::Object& updated;
    const Plan& plan;
    std::vector<engine::Subscription> subscriptions;
};
