/*
 * Runs the reveal as a coroutine that activates a part, starts its counters and pauses before the
 * next one. The cover goes once no counter is running. Finish leads to the same end state without
 * the waiting.
 */
#include "game/hangar/result/ResultReveal.h"

#include <algorithm>

#include "game/ui/tweens/TweenCounter.h"

ENGINE_MEMBERS(ResultReveal, engine::Component) {
    members.Required("parts", &ResultReveal::parts);
    members.Field("secondsPerPart", &ResultReveal::secondsPerPart);
    members.Required("cover", &ResultReveal::cover);
    members.Operation("Finish", &ResultReveal::Finish);
}

engine::Routine ResultReveal::Run() {
    for (const auto& part : parts) {
        part->SetActive(true);
        for (TweenCounter* counter : part->GetAllInChildren<TweenCounter>())
            counter->Play();
        // The pause follows the last part too: four parts at 0.5 seconds keep the cover up for at
        // least 2 seconds.
        co_await engine::Seconds(secondsPerPart);
    }
    co_await engine::Until([this] { return !IsCounting(); });
    cover->SetActive(false);
}

bool ResultReveal::IsCounting() const {
    return std::ranges::any_of(GetObject().GetAllInChildren<TweenCounter>(),
                               [](const TweenCounter* counter) { return counter->IsTweenInProgress(); });
}

void ResultReveal::Finish() {
    // Comes first, or Run would go on after its pause and start the counters of later parts again.
    StopAllRoutines();
    for (const auto& part : parts)
        part->SetActive(true);
    for (TweenCounter* counter : GetObject().GetAllInChildren<TweenCounter>())
        counter->Stop();
    cover->SetActive(false);
}
