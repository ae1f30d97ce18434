/*
 * Carries out the lines of a script. Execute splits a line into words, looks the first one up in a
 * table of commands and calls the action found there, which drives the client. Both tables, of
 * commands and of probes, fill while static objects are constructed. Actions read values through
 * Evaluate, and "wait" and "expect" judge their conditions through WhyNot, which gives the reason
 * for a failure as text. An Error raised by an action is caught in Execute, joined with what the
 * game has logged, and raised again.
 */
#include "game/playtest/Commands.h"

#include <charconv>
#include <cstdio>

#include "engine/system/Preferences.h"
#include "game/model/IProfile.h"
#include "game/playtest/Client.h"
#include "game/playtest/Screen.h"
#include "game/start/Application.h"
#include "game/ui/localization/Localizer.h"

using namespace engine;

namespace playtest {
namespace {

// The map is a local static, so it exists as soon as the first Command is constructed, in whatever
// order the files initialize their static objects. Probes does the same.
auto& Commands() {
    static std::map<std::string, std::pair<std::size_t, Command::Action>, std::less<>> commands;
    return commands;
}
auto& Probes() {
    static std::map<std::string, Probe::Read, std::less<>> probes;
    return probes;
}

// The number must fill the whole word: "12" parses, whereas "12px", "+5", " 5" and an empty word
// give nothing.
std::optional<double> ParseNumber(std::string_view word) {
    double number = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    return error == std::errc() && end == word.data() + word.size() ? std::optional(number) : std::nullopt;
}

bool Compare(const std::string& left, std::string_view relation, const std::string& right) {
    const auto a = ParseNumber(left), b = ParseNumber(right);
    // Two numbers are equal by value, so "5" equals "5.0"; otherwise Matches decides on the texts.
    // Comparing the outcome with `relation == "="` turns it round for "!=".
    if (relation == "=" || relation == "!=")
        return (a && b ? *a == *b : Matches(left, right)) == (relation == "=");
    // An ordering that involves something other than a number is false instead of an error, so a
    // "wait" can go on until the text becomes a number.
    if (relation == "<") return a && b && *a < *b;
    if (relation == "<=") return a && b && *a <= *b;
    if (relation == ">") return a && b && *a > *b;
    if (relation == ">=") return a && b && *a >= *b;
    throw Error(Format("{0} is no comparison", relation));
}

/// "silver", or a sum like "$before - 500".
std::string EvaluateSum(Client& client, std::span<const std::string> words) {
    // A single word is returned as it is, so it may be any text; only the words of a sum have to
    // be numbers.
    if (words.size() == 1) return Evaluate(client, words[0]);
    // Values and signs alternate, so a complete sum has an odd number of words.
    if (words.size() % 2 == 0) throw Error("a value is missing");
    double sum = NumberOf(Evaluate(client, words[0]));
    // Goes from left to right in steps of a sign and its value. With "$before" at 1200, "$before -
    // 500" starts at 1200 and adds 500 * -1, which gives 700.
    for (std::size_t i = 1; i < words.size(); i += 2) {
        if (words[i] != "+" && words[i] != "-") throw Error(words[i] + " is neither + nor -");
        sum += NumberOf(Evaluate(client, words[i + 1])) * (words[i] == "+" ? 1 : -1);
    }
    return Format("{0}", sum);
}

/// Why "SELECTOR", "no SELECTOR" or "PROBE RELATION VALUE" does not hold; empty when it does.
std::string WhyNot(Client& client, std::span<const std::string> words) {
    if (words.size() == 1)
        return client.Game(), FindElements(words[0]).empty() ? "it is not on the screen" : "";
    if (words.size() == 2 && words[0] == "no")
        return client.Game(), FindElements(words[1]).empty() ? "" : "it is on the screen";
    if (words.size() == 2) throw Error("a comparison needs three words");
    // Without a colon, find gives npos and the whole word is taken as the name. The check is
    // needed because Evaluate returns an unknown word as itself: a misspelt probe would be
    // compared as plain text.
    const std::string_view probe = std::string_view(words[0]).substr(0, words[0].find(':'));
    if (!probe.starts_with('$') && !Probes().contains(probe))
        throw Error(Format("there is no value {0}", probe));
    const std::string left = Evaluate(client, words[0]), right = EvaluateSum(client, words.subspan(2));
    return Compare(left, words[1], right) ? "" : Format("it is \"{0}\", against \"{1}\"", left, right);
}

/// Keys by their names, and MouseLeft, MouseRight and MouseMiddle.
void SetButton(std::string_view name, bool isDown) {
    // Names of keys are tried first. For a mouse button the prefix is cut off, so "MouseLeft" is
    // looked up as "Left".
    Devices& devices = Devices::Get();
    if (const auto key = ParseEnum<Key>(name)) return isDown ? devices.Press(*key) : devices.Release(*key);
    const auto button = name.starts_with("Mouse") ? ParseEnum<MouseButton>(name.substr(5)) : std::nullopt;
    if (!button) throw Error(Format("there is no key {0}", name));
    isDown ? devices.Press(*button) : devices.Release(*button);
}

Vector2 VectorOf(const std::string& x, const std::string& y) {
    return {static_cast<float>(NumberOf(x)), static_cast<float>(NumberOf(y))};
}

// Constructing an element enters it in the table; nothing reads the array itself. The number is a
// minimum, so an action with optional words has to test words.size() for them.
const Command commands[] = {
    // --- The application
    {"language", 1, [](Client& client, const Words& words) { client.SetLanguage(words[0]); }},
    {"touch", 0, [](Client& client, const Words&) { client.options.touch = true; }},
    {"servers-at", 2,
     [](Client& client, const Words& words) {
         client.SetServers(words[0], static_cast<int>(NumberOf(words[1])));
     }},
    {"launch", 0, [](Client& client, const Words&) { client.Launch(); }},
    {"loaded", 0, [](Client& client, const Words&) { client.WaitUntilLoaded(); }},
    {"quit", 0, [](Client& client, const Words&) { client.Quit(); }},
    {"kill", 0, [](Client& client, const Words&) { client.Kill(); }},
    {"wait-for-disk", 0, [](Client&, const Words&) { Preferences::Current().WaitForBackgroundFlush(); }},
    {"pause", 0, [](Client& client, const Words&) { client.Game().World().Pause(true); }},
    {"resume", 0, [](Client& client, const Words&) { client.Game().World().Pause(false); }},
    {"allow", 1, [](Client& client, const Words& words) { client.AllowError(Unquote(words[0])); }},

    // --- Input
    {"tap", 1, [](Client& client, const Words& words) { client.Tap(words[0]); }},
    {"drag", 3,
     [](Client& client, const Words& words) {
         client.Drag(words[0], VectorOf(words[1], words[2]), words.size() > 3 ? NumberOf(words[3]) : 0);
     }},
    {"finger", 2,
     [](Client& client, const Words& words) {
         // The offset counts only when both coordinates are given; otherwise it is zero.
         client.Hold(static_cast<int>(NumberOf(words[0])), words[1],
                     words.size() > 3 ? VectorOf(words[2], words[3]) : Vector2());
     }},
    {"lift", 1,
     [](Client& client, const Words& words) {
         Devices& devices = Devices::Get();
         const auto finger = static_cast<std::int64_t>(NumberOf(words[0]));
         // A touch ends at a position, so the finger is lifted where it was last.
         const auto touch = std::ranges::find(devices.Touches(), finger, &Touch::id);
         if (touch == devices.Touches().end()) throw Error("that finger is not down");
         devices.TouchUp(finger, touch->position);
         client.Run(2 * Client::kFrameSeconds);
     }},
    {"type", 1, [](Client& client, const Words& words) { client.Type(Evaluate(client, words[0])); }},
    {"hold", 1, [](Client&, const Words& words) { SetButton(words[0], true); }},
    {"release", 1, [](Client&, const Words& words) { SetButton(words[0], false); }},
    {"press", 1,
     [](Client& client, const Words& words) {
         // Unlike "hold" and "release", which only change the button's state, "press" waits for
         // transitions, lets the game run while the button is down, and runs two more frames after
         // its release.
         client.WaitForTransitions();
         SetButton(words[0], true);
         client.Run(words.size() > 1 ? NumberOf(words[1]) : 2 * Client::kFrameSeconds);
         SetButton(words[0], false);
         client.Run(2 * Client::kFrameSeconds);
     }},
    {"mouse", 2,
     [](Client& client, const Words& words) {
         // The position is passed on unchanged; the script's two words are the movement.
         Devices::Get().MoveMouse(Devices::Get().GetMouse().position, VectorOf(words[0], words[1]));
         client.Run(Client::kFrameSeconds);
     }},

    // --- Looking
    {"wait", 1,
     [](Client& client, const Words& words) {
         // A lone number is a duration. Anything else is a condition to be polled.
         if (const auto seconds = ParseNumber(words[0])) return client.Run(*seconds);
         // "within" needs a condition before it, hence more than two words. In "silver > 500
         // within 10" the first three words are the condition and 10 is the limit in seconds.
         const bool hasLimit = words.size() > 2 && words[words.size() - 2] == "within";
         const auto condition = std::span(words).first(words.size() - (hasLimit ? 2 : 0));
         std::string problem;
         // Each poll overwrites `problem`, so the error gives the reason that held at the last
         // look.
         if (!client.RunUntil([&] { return (problem = WhyNot(client, condition)).empty(); },
                              hasLimit ? NumberOf(words.back()) : Client::kPatience))
             throw Error(problem);
     }},
    {"expect", 1,
     [](Client& client, const Words& words) {
         // Looks once, without letting any time pass; "wait" is the command that polls.
         if (const std::string problem = WhyNot(client, words); !problem.empty()) throw Error(problem);
     }},
    {"remember", 2,
     [](Client& client, const Words& words) {
         // Keeps the text of the value as it is now. The name is stored without the "$" that
         // Evaluate strips before its lookup.
         client.variables[words[0]] = EvaluateSum(client, std::span(words).subspan(1));
     }},
    {"print", 1,
     [](Client& client, const Words& words) {
         std::printf("%s: %s\n", words[0].c_str(), Evaluate(client, words[0]).c_str());
     }},
    {"dump", 0,
     [](Client& client, const Words&) { client.Game(), std::fputs(DescribeScreen().c_str(), stdout); }},
    {"screenshot", 1, [](Client& client, const Words& words) { client.Screenshot(words[0]); }},
    {"look", 1,
     [](Client& client, const Words& words) {
         client.Run(1);  // transitions end
         client.Screenshot(words[0]);
         // Comes after the screenshot, so that the picture has been taken by the time the check
         // can fail.
         client.CheckScreen();
     }},
};

// Wraps a getter of the profile as a probe. The profile is fetched anew at each read, so the probe
// holds no reference to one that a restart could replace.
Probe::Read FromProfile(int (IProfile::*read)() const) {
    return
        [read](Client& client, std::string_view) { return std::to_string((client.Get<IProfile>().*read)()); };
}

// Registered by construction, like the commands. A probe that takes no argument ignores whatever
// follows the colon.
const Probe probes[] = {
    {"running", [](Client& client, std::string_view) { return client.IsRunning() ? "yes" : "no"; }},
    {"scene", [](Client& client, std::string_view) { return client.SceneName(); }},
    {"window", [](Client& client, std::string_view) { return client.WindowName(); }},
    {"message", [](Client& client, std::string_view) { return client.Message(); }},
    {"count",
     [](Client& client, std::string_view selector) {
         return client.Game(), std::to_string(FindElements(selector).size());
     }},
    {"text",
     [](Client& client, std::string_view selector) {
         // The first match counts. Without a match the text is empty, which is no error, so a
         // script can wait for a text to appear.
         const auto found = (client.Game(), FindElements(selector));
         return found.empty() ? "" : TextOf(*found.front());
     }},
    {"number",
     [](Client& client, std::string_view selector) {
         // Reads the element through the "text" probe and keeps nothing but digits: "1,250"
         // becomes "1250". Signs and decimal points go as well, and a text without digits, or a
         // missing element, reads as "0".
         std::string digits = Evaluate(client, Format("text:{0}", selector));
         std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
         return digits.empty() ? "0" : digits;
     }},
    {"id", FromProfile(&IProfile::ID)},
    {"silver", FromProfile(&IProfile::Silver)},
    {"gold", FromProfile(&IProfile::Gold)},
    {"level", FromProfile(&IProfile::Level)},
    {"experience", FromProfile(&IProfile::Experience)},
    {"vehicle", FromProfile(&IProfile::InstalledVehicle)},
    {"fuel",
     [](Client& client, std::string_view) {
         // The cast drops the fraction: 7.9 reads as "7".
         return std::to_string(static_cast<int>(client.Get<IProfile>().Fuel()));
     }},
    {"name", [](Client& client, std::string_view) { return client.Get<IProfile>().PlayerName(); }},
};

}  // namespace

// Only the table entry matters afterwards; the object itself holds nothing. A name that is
// registered twice keeps the later entry.
Command::Command(std::string name, std::size_t minWords, Action action) {
    Commands()[std::move(name)] = {minWords, action};
}

Probe::Probe(std::string name, Read read) {
    Probes()[std::move(name)] = std::move(read);
}

// One pass with three states: inside a word, inside quotes, and the depth of open brackets. `tap
// [a b] # x` gives "tap" and "[a b]".
Words SplitWords(std::string_view line) {
    Words words;
    bool isInWord = false, isQuoted = false;
    int depth = 0;
    for (const char c : line) {
        // Only a "#" at the start of a word begins a comment; within a word or quotes it is an
        // ordinary character.
        if (c == '#' && !isInWord) break;
        if (c == ' ' && !isQuoted && depth == 0) {
            isInWord = false;
            continue;
        }
        if (c == '"') isQuoted = !isQuoted;
        // Brackets inside quotes are text and must not change the depth, or a quoted "]" would end
        // the word at the next blank.
        if (!isQuoted) depth += (c == '[' || c == '{') - (c == ']' || c == '}');
        // Adds a word at its first character only. An opening quote is such a character, so `""`
        // still gives a word, made of the two quotes.
        if (!std::exchange(isInWord, true)) words.emplace_back();
        words.back() += c;
    }
    return words;
}

// Takes off one character at either end if the word starts with a quote. A lone quote is too short
// for that and stays.
std::string Unquote(std::string_view word) {
    return std::string(word.size() >= 2 && word.starts_with('"') ? word.substr(1, word.size() - 2) : word);
}

double NumberOf(std::string_view word) {
    const auto number = ParseNumber(word);
    if (!number) throw Error(Format("\"{0}\" is no number", word));
    return *number;
}

std::string Evaluate(Client& client, std::string_view word) {
    if (word.starts_with('@')) return Localizer::GetText(word.substr(1));
    if (word.starts_with('$')) {
        const auto variable = client.variables.find(word.substr(1));
        if (variable == client.variables.end()) throw Error(Format("{0} was not remembered", word));
        return variable->second;
    }
    // Splits at the first colon, so the argument may contain more of them: "text:a:b" asks "text"
    // for "a:b".
    const std::size_t colon = word.find(':');
    const auto probe = Probes().find(word.substr(0, colon));
    // Whatever names no probe stands for itself. Quoting makes use of that: `"silver"` with its
    // quotes is not found in the table and yields the plain word.
    if (probe == Probes().end()) return Unquote(word);
    return probe->second(client, colon == word.npos ? "" : word.substr(colon + 1));
}

void Execute(Client& client, std::string_view line) {
    const Words words = SplitWords(line);
    if (words.empty()) return;
    const auto command = Commands().find(words[0]);
    if (command == Commands().end()) throw Error("there is no command " + words[0]);
    const auto [minWords, action] = command->second;
    // `words` still includes the command's name: a command that needs 2 words needs a size of at
    // least 3.
    if (words.size() <= minWords) throw Error(Format("{0} needs {1} more words", words[0], minWords));

    std::string problem;
    // The Error is held back so that the errors logged meanwhile can be added to it.
    try {
        action(client, Words(words.begin() + 1, words.end()));
    } catch (const Error& error) {
        problem = error.what();
    }
    constexpr std::size_t kMaxShown = 8;
    // Taken after a success too: a command that did its work still fails if the game logged an
    // error. Taking them here also keeps them out of the next line's report.
    const std::vector<std::string> errors = client.TakeErrors();
    for (const std::string& error : std::span(errors).first(std::min(errors.size(), kMaxShown)))
        problem += (problem.empty() ? "" : "\n") + ("the game has logged: " + error);
    if (!problem.empty()) throw Error(problem);
}

}  // namespace playtest
