/*
 * Starts a program from the folder of this one and links the two by a pair of Unix sockets, the
 * child's end being its standard input. Each message travels as one packet, a verb and a text with
 * a blank between them. Join() shuts the channel down before it waits for the exit.
 */
#include "engine/system/ChildProcess.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <filesystem>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/Format.h"
#include "engine/base/Object.h"

namespace engine {
namespace {

constexpr std::size_t kMaxMessageBytes = 16384;

// The pointers lead into the strings themselves, so `words` must outlive them unchanged.
std::vector<char*> NullTerminated(std::vector<std::string>& words) {
    std::vector<char*> pointers;
    for (std::string& word : words)
        pointers.push_back(word.data());
    pointers.push_back(nullptr);
    return pointers;
}

}  // namespace

MessageChannel MessageChannel::ToParent() {
    MessageChannel channel;
    channel.socket = STDIN_FILENO;
    return channel;
}

void MessageChannel::Send(std::string_view verb, std::string_view text) const {
    const std::string packet = Format("{0} {1}", verb, text);
    // The limit covers verb and blank too. MSG_NOSIGNAL keeps a vanished receiver from killing
    // this process with SIGPIPE.
    TEMP_FAILURE_RETRY(send(socket, packet.data(), std::min(packet.size(), kMaxMessageBytes), MSG_NOSIGNAL));
}

MessageChannel::Message MessageChannel::Receive() const {
    char buffer[kMaxMessageBytes];
    const ssize_t size = TEMP_FAILURE_RETRY(recv(socket, buffer, sizeof(buffer), 0));
    if (size <= 0) return {};
    const std::string_view packet(buffer, size);
    // Splits at the first blank only: "log a b" becomes "log" and "a b".
    const std::size_t blank = packet.find(' ');
    return {std::string(packet.substr(0, blank)), std::string(packet.substr(blank + 1))};
}

ChildProcess::ChildProcess(std::string_view program, std::vector<std::string> options,
                           std::vector<std::string> variables) {
    const std::string path = std::filesystem::read_symlink("/proc/self/exe").parent_path() / program;
    options.insert(options.begin(), path);
    for (char** inherited = environ; *inherited; ++inherited)
        variables.emplace_back(*inherited);  // getenv takes the first match

    int ends[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) != 0) throw Error("can't open a socket");
    socket = ends[0];
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, ends[1], STDIN_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);  // or it would keep our ports open
    const int failure = posix_spawn(&process, path.c_str(), &files, nullptr, NullTerminated(options).data(),
                                    NullTerminated(variables).data());
    posix_spawn_file_actions_destroy(&files);
    // If the parent kept this copy open, Receive() would not notice that the child has gone.
    close(ends[1]);
    if (failure == 0) return;
    // The destructor doesn't run after a constructor throws.
    close(socket);
    throw Error("can't start " + path);
}

ChildProcess::~ChildProcess() {
    if (process > 0) kill(process, SIGKILL);
    Join();
    close(socket);
}

int ChildProcess::Join() {
    if (process > 0) {
        shutdown(socket, SHUT_RDWR);
        TEMP_FAILURE_RETRY(waitpid(process, &exitStatus, 0));
        // Lets a later Join(), such as the destructor's, skip the wait and return the stored
        // result.
        process = 0;
    }
    return WIFSIGNALED(exitStatus) ? -WTERMSIG(exitStatus) : WEXITSTATUS(exitStatus);
}

}  // namespace engine
