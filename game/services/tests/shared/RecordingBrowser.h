#pragma once

#include <chrono>
#include <filesystem>
#include <thread>

#include "engine/system/Files.h"
#include "engine/system/tests/ScopedSetting.h"

/// Takes the browser's place for as long as it lives.
class RecordingBrowser {
public:
    RecordingBrowser() {
        engine::WriteFile(script, "#!/bin/sh\nprintf %s \"$1\" > \"$0.new\" && mv \"$0.new\" \"$0.url\"\n");
        std::filesystem::permissions(script, std::filesystem::perms::owner_all);
    }

    /// Waits for the next URL that is opened; empty after a timeout.
    std::string TakeUrl() const {
        using namespace std::chrono_literals;
        const std::string file = script + ".url";
        for (auto waited = 0ms; !engine::FileExists(file); waited += 10ms) {
            if (waited > 20s) return {};
            std::this_thread::sleep_for(10ms);
        }
        std::string url = engine::ReadFile(file);
        engine::DeleteFile(file);
        return url;
    }

private:
    engine::TemporaryFolder folder;
    std::string script = folder.Path() + "/browser";
    ScopedSetting setting{"VELLOA_BROWSER", script};
};
