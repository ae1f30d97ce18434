/*
 * Runs an object's declared update steps when a model it depends on changes or a dispatcher event
 * arrives. The class's declarations are flattened once into a Plan that its updaters share; the
 * constructor uses it to subscribe, and the callbacks search it for matching triggers. Model
 * changes arrive as property names together with the source's declared type, events as ids.
 * Whichever way a step is reached, it goes through Run, whose false result means that the updater
 * is gone and the caller must return at once.
 */
#include "game/ui/binding/DependencyChangesUpdater.h"

#include <unordered_map>

#include "engine/base/Log.h"
#include "game/ui/binding/IModelBase.h"

using engine::ClassInfo;
using engine::StepMember;
using engine::StepTrigger;

/// The declarations of a class and its bases, computed once per class.
struct DependencyChangesUpdater::Plan {
    struct Trigger {
        const StepMember* step;
        StepTrigger when;
    };
    std::vector<const engine::FieldMember*> sources;
    std::vector<const StepMember*> followers;  // of models
    std::vector<Trigger> changes, events;
    std::vector<EventId> eventIds;
};

const DependencyChangesUpdater::Plan& DependencyChangesUpdater::PlanOf(const ClassInfo& type) {
    static std::unordered_map<const ClassInfo*, Plan> plans;
    // Map elements don't move on a rehash, so the Plan references that updaters hold stay valid
    // while other classes are added.
    const auto [found, isNew] = plans.try_emplace(&type);
    Plan& plan = found->second;
    if (!isNew) return plan;
    for (const ClassInfo* part = &type; part; part = part->base) {
        for (const engine::FieldMember& source : part->sources)
            plan.sources.push_back(&source);
        for (const StepMember& step : part->steps) {
            for (const StepTrigger& when : step.triggers) {
                (when.isEvent ? plan.events : plan.changes).push_back({&step, when});
                const auto id = static_cast<EventId>(when.event);
                if (when.isEvent &&
                    std::find(plan.eventIds.begin(), plan.eventIds.end(), id) == plan.eventIds.end())
                    plan.eventIds.push_back(id);
                // A step's triggers are visited in a row, so comparing with the last entry is
                // enough: a step with two change triggers enters changes twice but followers once.
                if (!when.isEvent && (plan.followers.empty() || plan.followers.back() != &step))
                    plan.followers.push_back(&step);
            }
        }
    }
    return plan;
}

DependencyChangesUpdater::DependencyChangesUpdater(engine::Object& updated)
    : updated(updated), plan(PlanOf(updated.GetClass())) {
    for (const EventId id : plan.eventIds)
        Dispatcher::Subscribe(id, {this, &DependencyChangesUpdater::OnEventTriggered});
    for (const engine::FieldMember* source : plan.sources) {
        engine::Object* object = source->type->object(source->In(static_cast<const void*>(&updated)));
        const auto* model = dynamic_cast<IModelBase*>(object);
        // A source that yields no model is logged and skipped; the remaining ones are still
        // subscribed.
        if (!model) {
            engine::LogError("Model To Depend On {0}.{1} is null", updated.GetClass().name, source->name);
            continue;
        }
        // The declared type is captured, not the model's runtime class, because triggers are
        // compared with the type named in the declaration.
        subscriptions.push_back(model->ModelChangesStream().SubscribeBatched(
            [this, declared = source->type->target](const std::string& property) {
                TriggerUpdateMethods(*declared, property);
            }));
    }
}

DependencyChangesUpdater::~DependencyChangesUpdater() {
    for (const EventId id : plan.eventIds)
        Dispatcher::Unsubscribe(id, {this, &DependencyChangesUpdater::OnEventTriggered});
}

bool DependencyChangesUpdater::Run(const StepMember& step) {
    // Copied first because the step may delete this updater; the check afterwards needs only the
    // local id.
    const engine::ObjectId self = Id();
    step.run(&updated);
    return Exists(self);
}

void DependencyChangesUpdater::TriggerAllUpdateMethods() {
    for (const StepMember* step : plan.followers) {
        if (!Run(*step)) return;
    }
}

void DependencyChangesUpdater::TriggerUpdateMethods(const std::type_info& model,
                                                    const std::string& property) {
    // Order: steps that name this model, then steps that follow any model; within each, the specific property before
    // the wildcard.
    for (const bool forThisModel : {true, false}) {
        for (const bool forThisProperty : {true, false}) {
            // There is one entry per trigger: a step declared for both "Level" and the wildcard
            // runs twice when Level changes, first in the specific pass.
            for (const auto& [step, when] : plan.changes) {
                const bool fits = forThisModel ? when.model && *when.model == model : !when.model;
                if (fits && (forThisProperty ? when.property && property == when.property : !when.property) &&
                    !Run(*step))
                    return;
            }
        }
    }
}

void DependencyChangesUpdater::OnEventTriggered(EventId id, EventInfo*) {
    for (const auto& [step, when] : plan.events) {
        if (static_cast<EventId>(when.event) == id && !Run(*step)) return;
    }
}
