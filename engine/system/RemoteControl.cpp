/*
 * Lets a parent process run commands in its child, one at a time, over a message channel.
 * SendCommand sends a command and then logs what the child forwards until "done" brings the
 * result. An empty verb means that the channel has closed, and ends the loops on both sides.
 */
#include "engine/system/RemoteControl.h"

#include "engine/base/Log.h"

namespace engine {
namespace {

// The child's other verbs are the names of log levels.
constexpr std::string_view kDone = "done", kException = "exception";

void ForwardLogLine(LogLevel level, std::string_view text) {
    MessageChannel::ToParent().Send(IsLoggingException() ? kException : NameOf(level), text);
}

}  // namespace

std::optional<std::string> SendCommand(const ChildProcess& child, std::string_view verb,
                                       std::string_view text) {
    child.Send(verb, text);
    for (MessageChannel::Message message; !(message = child.Receive()).verb.empty();) {
        if (message.verb == kDone) return message.text;
        // A verb that names no level, such as "exception", gives no value and goes to
        // LogException.
        const std::optional<LogLevel> level = ParseEnum<LogLevel>(message.verb);
        level ? Log(*level, message.text) : LogException(message.text);
    }
    return std::nullopt;
}

void ServeCommands(const std::function<std::string(const MessageChannel::Message&)>& execute) {
    const MessageChannel parent = MessageChannel::ToParent();
    SetLogToConsole(false);
    AddLogListener(&ForwardLogLine);
    for (MessageChannel::Message command; !(command = parent.Receive()).verb.empty();)
        parent.Send(kDone, execute(command));
    RemoveLogListener(&ForwardLogLine);
    SetLogToConsole(true);
}

}  // namespace engine
