// Starts another of our programs and exchanges messages with it.
#pragma once

#include <string>
#include <string_view>
#include <sys/types.h>
#include <vector>

namespace engine {

/// One end of the socket between a parent and its child. Any thread may send.
class MessageChannel {
public:
    struct Message {
        std::string verb, text;  // both empty when the other process has gone
    };

    /// The child's end, which is its standard input.
    static MessageChannel ToParent();

    /// A text longer than 16 KB is truncated.
    void Send(std::string_view verb, std::string_view text = {}) const;
    /// Blocks until a message arrives.
    Message Receive() const;

protected:
    int socket = -1;
};

class ChildProcess : public MessageChannel {
public:
    /// `program` is a name in the folder of this program. `variables` ("NAME=value") override the inherited environment.
    /// Throws an engine::Error when it can't be started.
    ChildProcess(std::string_view program, std::vector<std::string> options,
                 std::vector<std::string> variables = {});
    /// Kills it with SIGKILL, unless it has exited.
    ~ChildProcess();
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;

    /// Closes the channel and waits for the exit. Returns the exit code, or the negated number of the signal that ended it.
    int Join();

private:
    pid_t process = 0;
    int exitStatus = 0;
};

}  // namespace engine
