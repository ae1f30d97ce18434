/*
 * Measures three Dispatcher operations: sending one local event to ten listeners, and encoding and
 * decoding one network event.
 */
#include <benchmark/benchmark.h>

#include "game/app/Dispatcher.h"
#include "game/app/Events.h"

namespace {

struct Listener {
    void OnEvent(EventId, EventInfo* info) { sum += info->As<AmountEvent>().amount; }
    int sum = 0;
};

/// One event, heard by ten handlers.
void SendLocally(benchmark::State& state) {
    Listener listeners[10];
    for (Listener& listener : listeners)
        Dispatcher::Subscribe(EventId::TimerTick, {&listener, &Listener::OnEvent});
    for (auto _ : state)
        Dispatcher::Send(EventId::TimerTick, AmountEvent{1});
    // Makes the sums count as used, so that the compiler cannot drop the handlers' work.
    benchmark::DoNotOptimize(listeners);
    // The library may call this function several times; handlers left behind would point to
    // listeners that no longer exist.
    for (Listener& listener : listeners)
        Dispatcher::Unsubscribe(EventId::TimerTick, {&listener, &Listener::OnEvent});
    // Only shown beside the measured time; nothing here compares the two.
    state.counters["goal"] = 150;
}
BENCHMARK(SendLocally)->Unit(benchmark::kNanosecond);

const Dispatcher::RealtimeEventAdapter kKilled{EventId::VehicleKilled,
                                               std::make_shared<EventInfo_III>(104, 2, 1)};

void EncodeNetworkEvent(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(Dispatcher::SerializeAdapter(kKilled));
    state.counters["goal"] = 150;
}
BENCHMARK(EncodeNetworkEvent)->Unit(benchmark::kNanosecond);

void DecodeNetworkEvent(benchmark::State& state) {
    // Encoded once before the loop, so that only decoding is timed.
    const std::vector<std::byte> bytes = Dispatcher::SerializeAdapter(kKilled);
    for (auto _ : state)
        benchmark::DoNotOptimize(Dispatcher::DeserializeAdapter(bytes));
    state.counters["goal"] = 100;
}
BENCHMARK(DecodeNetworkEvent)->Unit(benchmark::kNanosecond);

}  // namespace
