// For tests that run a server program on their own clock: the program carries out its parent's commands one at a time,
// and its log becomes part of the parent's.
#pragma once

#include <functional>
#include <optional>

#include "engine/system/ChildProcess.h"

namespace engine {

/// The parent's side. Returns the command's result; none when the child has gone.
std::optional<std::string> SendCommand(const ChildProcess& child, std::string_view verb,
                                       std::string_view text = {});

/// The child's side; `execute` returns a command's result. Returns when the parent closes the channel.
void ServeCommands(const std::function<std::string(const MessageChannel::Message&)>& execute);

}  // namespace engine
