// Further players. The game has static state, so each runs in a process of its own, in lockstep with the host: the host
// sends "run LINE", "get WORD" and "step TIME"; the guest responds "done VALUE" or "failed REASON", and while it carries
// out a line it sends "frame" for each frame that the host is to give everybody.
#pragma once

#include <functional>
#include <string>

#include "engine/system/ChildProcess.h"
#include "game/playtest/Client.h"

namespace playtest {

/// Destroying it kills the process, as a crash would.
class Guest {
public:
    /// `nextFrame` steps the servers and all clients, this one included.
    Guest(const std::string& profileFolder, const ClientOptions& options, std::function<void()> nextFrame);

    /// See Commands.h.
    void Execute(std::string_view line);
    std::string Evaluate(std::string_view word);

    /// One frame, in two halves so that all guests work at the same time.
    void BeginStep(double time);
    void EndStep();

private:
    std::string AwaitResponse();

    std::function<void()> nextFrame;
    engine::ChildProcess process;
};

/// The guest's side, on its standard input; returns when the host has gone.
void ServeHost(const std::string& profileFolder, const ClientOptions& options);

}  // namespace playtest
