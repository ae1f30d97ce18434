// The lines of a script that one client carries out; playtests/README.md lists them. Any file of this folder adds more:
//
//     const Command honk("honk", 1, [](Client& client, const Words& words) { client.Press(...); });
//     const Probe armor("armor", [](Client& client, std::string_view) { return Format("{0}", ...); });
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace playtest {

class Client;

/// A line split at blanks. Quotes and JSON brackets keep their content together, and stay; "#" starts a comment.
using Words = std::vector<std::string>;
Words SplitWords(std::string_view line);
std::string Unquote(std::string_view word);
/// An engine::Error when it is none.
double NumberOf(std::string_view word);

struct Command {
    /// `words` are those after the command's name, at least `minWords` of them.
    using Action = void (*)(Client& client, const Words& words);
    Command(std::string name, std::size_t minWords, Action action);
};

/// A value that scripts can expect, wait for, remember and print. `argument` is what follows a colon: "text:Price".
struct Probe {
    using Read = std::function<std::string(Client& client, std::string_view argument)>;
    Probe(std::string name, Read read);
};
/// The value of a probe, a variable ("$before"), a localization key ("@lblBattle"), or the word itself.
std::string Evaluate(Client& client, std::string_view word);

/// Carries out one line. An engine::Error when it fails, or when the game has logged an error meanwhile.
void Execute(Client& client, std::string_view line);

}  // namespace playtest
