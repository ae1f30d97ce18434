/*
 * Runs coroutines that await one another as one strand, which the frame loop treats as a single
 * waiter. A wait records the innermost coroutine and queues the strand; Wake() later resumes from
 * there, and Run() goes on until the chain waits again or ends. A failure reaches the calling
 * routine through Leave(), and that of the outermost one is logged. Ending a strand hands those
 * that await it to the frame loop.
 */
#include "engine/scene/Routine.h"

#include "engine/base/Log.h"
#include "engine/scene/Strand.h"

namespace engine {

void Wait::Begin(PromiseBase& waiting) const {
    Strand& strand = Strand::Suspend(waiting);
    FrameLoop& loop = FrameLoop::Current();
    if (kind == Kind::EndOfFrame)
        loop.endOfFrame.emplace_back(strand);
    else if (kind == Kind::PhysicsStep)
        loop.nextPhysicsStep.emplace_back(strand);
    else if (kind == Kind::RealTime && seconds > 0)
        loop.realTimes.Add(loop.realTime + seconds, strand);
    else
        loop.WakeAfter(seconds, strand);
}

void Until::Begin(PromiseBase& waiting) {
    Wait::Begin(waiting);
    Strand::Suspend(waiting).SetCondition(*this);
}

bool Until::IsOver() {
    try {
        return predicate();
    } catch (...) {
        // Counts as over, so that await_resume() rethrows it inside the waiting coroutine and not
        // in the frame loop.
        failure = std::current_exception();
        return true;
    }
}

void PromiseBase::CheckWorld() {
    World::Current();
}
void PromiseBase::Start() {
    Strand::StartTask(*this);
}

void PromiseBase::Return() noexcept {
    if (caller) strand->ResumeNext(*caller);
}

std::string FunctionName(std::string_view declaration) {
    // "engine::Task<int> engine::(anonymous namespace)::Load(std::string) const": the last brackets hold the
    // parameters, and the last blank outside of brackets stands before the name.
    std::size_t end = declaration.size(), start = 0;
    int depth = 0;
    for (std::size_t i = declaration.size(); i > 0 && start == 0; --i) {
        const char c = declaration[i - 1];
        if (c == ')' || c == '>') ++depth;
        // In the example, end is set at the bracket after Load. The blank in the anonymous
        // namespace is at depth 1 and passed over, so the result is engine::Load.
        if ((c == '(' || c == '<') && --depth == 0 && end == declaration.size()) end = i - 1;
        if (c == ' ' && depth == 0 && end < declaration.size()) start = i;
    }
    std::string name(declaration.substr(start, end - start));
    constexpr std::string_view kUnnamed = "(anonymous namespace)::";
    for (std::size_t at; (at = name.find(kUnnamed)) != name.npos;)
        name.erase(at, kUnnamed.size());
    return name;
}

std::string Routine::Name() const {
    return promise ? FunctionName(promise->function) : "";
}

void Routine::Enter(PromiseBase& caller, bool stepwise) {
    promise->strand = caller.strand;
    promise->caller = &caller;
    promise->stepwise = stepwise;
    caller.strand->Enter(*promise);
}

bool Routine::Leave() {
    if (!promise) return true;
    promise->caller = nullptr;
    promise->stepwise = false;
    // Cleared as it is thrown, so that a further Step() reports the end instead of throwing again.
    if (promise->failure) std::rethrow_exception(std::exchange(promise->failure, nullptr));
    return promise->self.done();
}

RoutineHandle::RoutineHandle(Strand& strand) : strand(strand) {}

void RoutineHandle::Stop() const {
    if (strand) strand->End();
}

void RoutineHandle::Await(PromiseBase& waiting) const {
    // The waiting strand is in none of the frame loop's lists until End() of the awaited one
    // copies it to ready.
    strand->AddListener(Strand::Suspend(waiting));
}

Strand::Strand(Routine whole, Component* owner) : Waiter(owner), root(std::move(whole)), next(root.promise) {
    next->strand = this;
}

Strand& Strand::Start(Routine routine, Component& owner) {
    auto& strand = *new Strand(std::move(routine), &owner);
    // The routine may already end in here. The strand's memory lasts until the end of the frame,
    // so the returned reference stays usable until then.
    strand.Run();
    return strand;
}

void Strand::StartTask(PromiseBase& task) {
    (new Strand(Routine(&task), nullptr))->Run();
}

Strand& Strand::Suspend(PromiseBase& waiting) {
    waiting.strand->waiting = &waiting;
    return *waiting.strand;
}

void Strand::Run() {
    running = true;
    // A trampoline: every coroutine returns here when it waits, calls another or ends, so the stack never
    // grows.
    while (next && !ended)
        std::exchange(next, nullptr)->self.resume();
    running = false;

    if (root.promise->failure) {
        try {
            std::rethrow_exception(root.promise->failure);
        } catch (...) {
            LogCurrentException(root.Name().c_str());
        }
    }
    if (ended)
        root = Routine();
    else if (root.promise->self.done())
        End();
}

void Strand::Wake() {
    if (condition) {
        // The predicate may stop its own routine. With running set, End() leaves the coroutines
        // alone, and Run() below destroys them without resuming any.
        running = true;
        const bool over = condition->IsOver();
        running = false;
        if (!over && !ended) {
            FrameLoop::Current().nextFrame.emplace_back(*this);
            return;
        }
        condition = nullptr;
    }
    ResumeNext(*waiting);
    Run();
}

void Strand::End() {
    if (ended) return;
    ended = true;
    auto& ready = FrameLoop::Current().ready;
    ready.insert(ready.end(), listeners.begin(), listeners.end());
    Waiter::End();
    // A coroutine can't be destroyed while it is on the stack. When it stops itself, Run() does
    // this once control is back there.
    if (!running) root = Routine();
}

}  // namespace engine
