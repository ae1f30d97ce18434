#include "game/playtest/Guest.h"

#include <csignal>
#include <filesystem>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/Random.h"
#include "game/playtest/Commands.h"

using namespace engine;

namespace playtest {
namespace {

constexpr std::size_t kMaxMessage = 16384;
constexpr int kMaxSeed = 1'000'000;  // a guest's seed follows from the host's, so that a run can be repeated

struct Message {
    std::string verb, text;  // both empty when the other side has gone
};

void Send(int socket, std::string_view verb, std::string_view text = {}) {
    const std::string packet = Format("{0} {1}", verb, text);
    send(socket, packet.data(), std::min(packet.size(), kMaxMessage), MSG_NOSIGNAL);
}

Message Receive(int socket) {
    char buffer[kMaxMessage];
    const ssize_t size = TEMP_FAILURE_RETRY(recv(socket, buffer, sizeof(buffer), 0));
    if (size <= 0) return {};
    const std::string_view packet(buffer, size);
    const std::size_t blank = packet.find(' ');
    return {std::string(packet.substr(0, blank)), std::string(packet.substr(blank + 1))};
}

}  // namespace

Guest::Guest(const std::string& profileFolder, const ClientOptions& options, std::function<void()> nextFrame)
    : nextFrame(std::move(nextFrame)) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) != 0) throw Error("can't open a socket");
    socket = ends[0];

    Words words = {std::filesystem::read_symlink("/proc/self/exe").parent_path() / "playtest",
                   "--guest=" + profileFolder, "--language=" + options.language,
                   Format("--size={0}x{1}", options.width, options.height),
                   Format("--seed={0}", Random::Shared().Int(0, kMaxSeed))};
    if (!options.screenshots.empty()) words.push_back("--screenshots=" + options.screenshots);
    if (options.touch) words.push_back("--touch");
    if (options.verbose) words.push_back("--verbose");
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, ends[1], STDIN_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files,
                                             STDERR_FILENO + 1);  // or the servers' ports would stay taken
    const int failure = posix_spawn(&process, arguments[0], &files, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    close(ends[1]);
    if (failure == 0) return;
    close(socket);
    throw Error("can't start " + words[0]);
}

Guest::~Guest() {
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
    close(socket);
}

void Guest::Execute(std::string_view line) {
    Send(socket, "run", line);
    AwaitResponse();
}

std::string Guest::Evaluate(std::string_view word) {
    Send(socket, "get", word);
    return AwaitResponse();
}

void Guest::BeginStep(double time) {
    Send(socket, "step", Format("{0:F6}", time));
}

void Guest::EndStep() {
    AwaitResponse();
}

std::string Guest::AwaitResponse() {
    while (true) {
        const Message message = Receive(socket);
        if (message.verb == "done") return message.text;
        if (message.verb != "frame") throw Error(message.verb.empty() ? "a guest has crashed" : message.text);
        nextFrame();
        Send(socket, "go");
    }
}

void ServeHost(const std::string& profileFolder, const ClientOptions& options) {
    std::optional<Client> client;
    // Until the host says "go", or has gone.
    const auto serve = [&] {
        for (Message message; !(message = Receive(STDIN_FILENO)).verb.empty();) {
            if (message.verb == "go") return true;
            try {
                if (message.verb == "step") client->Step(NumberOf(message.text));
                if (message.verb == "run") Execute(*client, message.text);
                std::fflush(stdout);
                Send(STDIN_FILENO, "done", message.verb == "get" ? Evaluate(*client, message.text) : "");
            } catch (const std::exception& error) {
                Send(STDIN_FILENO, "failed", error.what());
            }
        }
        return false;
    };
    client.emplace(profileFolder, options, [&] {
        Send(STDIN_FILENO, "frame");
        if (!serve()) throw Error("the host has gone");
    });
    serve();
}

}  // namespace playtest
