// Random taps, drags, texts and keys, wherever they lead.
#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "engine/base/Random.h"

namespace playtest {

class Client;

class Monkey {
public:
    Monkey(Client& client, std::uint64_t seed);
    ~Monkey();

    /// Acts for that many seconds of game time. Raises an engine::Error when the game logs an exception, or offers no
    /// usable control for longer than any of its timeouts.
    void Play(double duration);
    /// One tap, drag, text or key, and a short pause; it fails as Play does. Launches the game again if it has quit.
    void Act();
    /// The game logs refusals and lost connections as errors, and a monkey earns many: they are only counted.
    /// Raises an engine::Error for an exception.
    void CheckLog();

    /// How often each error was logged, by its first line without digits.
    const std::map<std::string, int>& Errors() const { return errors; }
    /// How often it has found the way out of the game.
    int Quits() const { return quits; }

private:
    void SendInput();
    void OnFrame();
    template <class List>
    const auto& Any(const List& list) {
        return list[random.Int(0, static_cast<int>(std::size(list)))];
    }

    Client& client;
    engine::Random random;
    double seconds = 0, blockedSeconds = 0;
    bool isBlocked = false;
    int quits = 0;
    std::map<std::string, int> errors;
};

}  // namespace playtest
