// The main program of all benchmarks: prints one line for each figure, beside its goal.
//
// A benchmark sets an upper limit for its time, in its own unit, and for any other counter:
//     state.counters["goal"] = 0.3;
//     state.counters["allocations"] = count;
//     state.counters["allocations goal"] = 0;
#include <benchmark/benchmark.h>
#include <cstdio>
#include <cstring>
#include <string>

namespace {

/// Why a benchmark failed; empty when it didn't. Version 1.8 of the library has renamed this.
template <class Run>
std::string ErrorOf(const Run& run) {
    if constexpr (requires { run.error_occurred; })
        return run.error_occurred ? run.error_message : "";
    else
        return run.skipped ? run.skip_message : "";
}

class Table : public benchmark::BenchmarkReporter {
public:
    bool IsAnyMissed() const { return missed; }

    bool ReportContext(const Context&) override { return true; }

    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            const std::string name = run.benchmark_name();
            if (const std::string error = ErrorOf(run); !error.empty()) {
                std::printf("%-64s failed: %s\n", name.c_str(), error.c_str());
                missed = true;
                continue;
            }
            const bool isWallTime = run.run_name.time_type == "real_time";
            const double time = isWallTime ? run.GetAdjustedRealTime() : run.GetAdjustedCPUTime();
            Print(name, time, benchmark::GetTimeUnitString(run.time_unit), Goal(run, "goal"));
            for (const auto& [figure, value] : run.counters) {
                if (figure.ends_with("goal")) continue;
                Print(name + " " + figure, value, "", Goal(run, figure + " goal"));
            }
        }
    }

private:
    static const benchmark::Counter* Goal(const Run& run, const std::string& name) {
        const auto found = run.counters.find(name);
        return found == run.counters.end() ? nullptr : &found->second;
    }

    void Print(const std::string& name, double value, const char* unit, const benchmark::Counter* goal) {
        std::printf("%-64s %12.4g %-2s", name.c_str(), value, unit);
        if (goal) {
            const bool good = value <= goal->value;
            std::printf("   at most %8.4g %-2s  %s", goal->value, unit, good ? "good" : "MISSED");
            missed |= !good;
        }
        std::printf("\n");
        std::fflush(stdout);
    }

    bool missed = false;
};

}  // namespace

int main(int argc, char** argv) {
    bool strict = false;
    int kept = 0;
    for (int i = 0; i < argc; ++i) {
        if (std::strcmp(argv[i], "--strict") == 0)
            strict = true;
        else
            argv[kept++] = argv[i];
    }
    benchmark::Initialize(&kept, argv);
    if (benchmark::ReportUnrecognizedArguments(kept, argv)) return 2;
    Table table;
    benchmark::RunSpecifiedBenchmarks(&table);
    return strict && table.IsAnyMissed() ? 1 : 0;
}
