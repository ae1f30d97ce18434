// Reports of crashes, kept in the data folder for the next run.
#pragma once

#include <string>
#include <vector>

#include "engine/base/DateTime.h"

namespace engine {

struct CrashReport {
    DateTime time;     // in UTC
    std::string text;  // the signal and the call stack
    std::string file;

    void Delete() const;
};

/// From now on a fatal signal writes a report, and then ends the program as it would have.
void WriteReportOnCrash();
/// Oldest first.
std::vector<CrashReport> StoredCrashReports();

}  // namespace engine
