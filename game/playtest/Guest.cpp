/*
 * Both ends of the channel between a host and a guest process. Guest sends requests and waits for
 * the answer; ServeHost reads them in the other process and applies them to its client. A command
 * can take many frames, so while one runs the two sides swap roles: the guest asks for a frame,
 * and the host steps everybody before it answers "go".
 */
#include "game/playtest/Guest.h"

#include "engine/base/Random.h"
#include "game/playtest/Commands.h"

using namespace engine;

namespace playtest {
namespace {

constexpr int kMaxSeed = 1'000'000;  // a guest's seed follows from the host's, so that a run can be repeated

using Message = MessageChannel::Message;

Words GuestOptions(const std::string& profileFolder, const ClientOptions& options) {
    Words words = {"--guest=" + profileFolder, "--language=" + options.language,
                   Format("--size={0}x{1}", options.width, options.height),
                   Format("--seed={0}", Random::Shared().Int(0, kMaxSeed))};
    if (!options.screenshots.empty()) words.push_back("--screenshots=" + options.screenshots);
    if (options.touch) words.push_back("--touch");
    if (options.verbose) words.push_back("--verbose");
    return words;
}

}  // namespace

Guest::Guest(const std::string& profileFolder, const ClientOptions& options, std::function<void()> nextFrame)
    : nextFrame(std::move(nextFrame)), process("playtest", GuestOptions(profileFolder, options)) {}

void Guest::Execute(std::string_view line) {
    process.Send("run", line);
    AwaitResponse();
}

std::string Guest::Evaluate(std::string_view word) {
    process.Send("get", word);
    return AwaitResponse();
}

void Guest::BeginStep(double time) {
    process.Send("step", Format("{0:F6}", time));
}

// Each BeginStep needs its EndStep before another request, or the step's answer would be taken for
// that request's.
void Guest::EndStep() {
    AwaitResponse();
}

// The call nests: for a "frame", nextFrame steps this guest as well, and that step's "done" is
// read before "go" is sent. An empty verb means that the channel has ended.
std::string Guest::AwaitResponse() {
    while (true) {
        const Message message = process.Receive();
        if (message.verb == "done") return message.text;
        if (message.verb != "frame") throw Error(message.verb.empty() ? "a guest has crashed" : message.text);
        nextFrame();
        process.Send("go");
    }
}

void ServeHost(const std::string& profileFolder, const ClientOptions& options) {
    const MessageChannel host = MessageChannel::ToParent();
    std::optional<Client> client;
    // Until the host says "go", or has gone.
    const auto serve = [&] {
        // Runs again from within a command, through the client's callback below, to handle the
        // "step" for the current frame. "go" ends that inner round and lets the command continue.
        for (Message message; !(message = host.Receive()).verb.empty();) {
            if (message.verb == "go") return true;
            try {
                if (message.verb == "step") client->Step(NumberOf(message.text));
                if (message.verb == "run") Execute(*client, message.text);
                // Printed lines must be out before the host hears "done" and carries on.
                std::fflush(stdout);
                host.Send("done", message.verb == "get" ? Evaluate(*client, message.text) : "");
            } catch (const std::exception& error) {
                host.Send("failed", error.what());
            }
        }
        return false;
    };
    client.emplace(profileFolder, options, [&] {
        host.Send("frame");
        if (!serve()) throw Error("the host has gone");
    });
    serve();
}

}  // namespace playtest
