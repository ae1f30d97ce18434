// The command "monkey": random taps, drags, texts and keys, wherever they lead.
#include <cstdio>

#include "engine/base/Random.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/Selectable.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/playtest/Screen.h"

using namespace engine;

namespace playtest {
namespace {

constexpr double kMaxBlockedSeconds = 70;  // longer than any time-out of the game
constexpr Key kKeys[] = {Key::W,      Key::W,         Key::A,      Key::S,      Key::D,      Key::Space,
                         Key::Space,  Key::LeftShift, Key::Digit1, Key::Digit2, Key::Digit3, Key::Digit4,
                         Key::Escape, Key::Return,    Key::Tab,    Key::R};
constexpr const char* kTexts[] = {"Hello", "<b>%%0{0}", "a@example.org", "\u6226\u8ECA", " "};

class Monkey {
public:
    Monkey(Client& client, std::uint64_t seed) : client(client), random(seed) {
        client.AfterFrame.Add(this, &Monkey::OnFrame);
    }
    ~Monkey() { client.AfterFrame.Remove(this, &Monkey::OnFrame); }

    void Play(double duration) {
        while (seconds < duration) {
            if (!client.IsRunning()) client.Launch();  // it has found the way out
            Act();
            client.Run(random.Float(0, 0.6f));
            CheckLog();
            if (seconds - lastUsable > kMaxBlockedSeconds) throw Error("the interface is blocked");
        }
    }

private:
    template <class List>
    const auto& Any(const List& list) {
        return list[random.Int(0, static_cast<int>(std::size(list)))];
    }

    void Act() {
        std::vector<Vector2> controls;
        for (SceneObject* element : FindElements("*")) {
            if (element->Get<Selectable>() && WhyNotTappable(*element).empty())
                controls.push_back(UIRect::Of(*element)->ScreenRect().Center());
        }
        const bool isAiming = Devices::Get().windowRequests.cursorLocked;
        if (isAiming || !controls.empty()) lastUsable = seconds;

        const double draw = random.Fraction();
        if (Pointer::Focused() && draw < 0.1) {
            client.Type(Any(kTexts));
        } else if (isAiming || controls.empty() || draw < 0.2) {
            const Key key = Any(kKeys);
            Devices::Get().Press(key);
            Devices::Get().MoveMouse(Devices::Get().GetMouse().position, random.InCircle() * 100);
            client.Run(random.Float(0.05f, isAiming ? 2 : 0.2f));
            Devices::Get().Release(key);
        } else {
            const Vector2 at = Any(controls);
            client.Stroke(at, draw < 0.3 ? at + random.InCircle() * 300 : at);
        }
    }

    /// The game logs refusals and lost connections as errors, and a monkey earns many. Exceptions are faults.
    void CheckLog() {
        for (const std::string& error : client.TakeErrors()) {
            if (Matches(error, "* failed: *") || Matches(error, "*exception*"))
                throw Error("the game has logged: " + error);
        }
    }

    void OnFrame() { seconds += Client::kFrameSeconds; }

    Client& client;
    Random random;
    double seconds = 0, lastUsable = 0;
};

const Command monkey("monkey", 1, [](Client& client, const Words& words) {
    Monkey(client, Random::Shared().Next()).Play(NumberOf(words[0]));
});

}  // namespace
}  // namespace playtest
