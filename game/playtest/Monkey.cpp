/*
 * Plays the game at random until a given span of game time is over. Each act launches the game if
 * it has quit, sends one input chosen by chance, lets a few frames pass, and then sorts what was
 * logged: errors are counted, an exception ends the run. Time comes from the client's frame event,
 * so every frame counts, whichever call ran it.
 */
#include "game/playtest/Monkey.h"

#include "engine/interface/Pointer.h"
#include "engine/interface/Selectable.h"
#include "game/playtest/Client.h"
#include "game/playtest/Commands.h"
#include "game/playtest/Screen.h"

using namespace engine;

namespace playtest {
namespace {

constexpr double kMaxBlockedSeconds = 70;  // longer than any timeout of the game
constexpr std::size_t kMaxErrorLength = 120;
constexpr Key kKeys[] = {Key::W,      Key::W,         Key::A,      Key::S,      Key::D,      Key::Space,
                         Key::Space,  Key::LeftShift, Key::Digit1, Key::Digit2, Key::Digit3, Key::Digit4,
                         Key::Escape, Key::Return,    Key::Tab,    Key::R};
constexpr const char* kTexts[] = {"Hello", "<b>%%0{0}", "a@example.org", "\u6226\u8ECA", " "};

std::vector<Vector2> TappablePoints() {
    std::vector<Vector2> points;
    for (SceneObject* element : FindElements("*")) {
        if (element->Get<Selectable>() && WhyNotTappable(*element).empty())
            points.push_back(UIRect::Of(*element)->ScreenRect().Center());
    }
    return points;
}

const Command monkey("monkey", 1, [](Client& client, const Words& words) {
    // The temporary lives until the end of the statement, and its destructor unsubscribes it even
    // if Play raises an error.
    Monkey(client, Random::Shared().Next()).Play(NumberOf(words[0]));
});

}  // namespace

Monkey::Monkey(Client& client, std::uint64_t seed) : client(client), random(seed) {
    client.AfterFrame.Add(this, &Monkey::OnFrame);
}

Monkey::~Monkey() {
    client.AfterFrame.Remove(this, &Monkey::OnFrame);
}

void Monkey::Play(double duration) {
    // `seconds` is never reset, so the end is relative to what earlier calls have played.
    for (const double end = seconds + duration; seconds < end;)
        Act();
}

void Monkey::Act() {
    if (!client.IsRunning()) {
        ++quits;
        client.Launch();
    }
    const double begin = seconds;
    SendInput();
    client.Run(random.Float(0, 0.6f));
    CheckLog();
    // Adds the whole act, input and pause, if it began without a usable control. A single act that
    // finds one sets the sum back to zero.
    blockedSeconds = isBlocked ? blockedSeconds + seconds - begin : 0;
    if (blockedSeconds > kMaxBlockedSeconds) throw Error("the interface is blocked");
}

void Monkey::SendInput() {
    Devices& devices = Devices::Get();
    const std::vector<Vector2> controls = TappablePoints();
    const bool isAiming = devices.windowRequests.cursorLocked;
    isBlocked = !isAiming && controls.empty();

    // One draw picks both the branch and its variant. Taps are reached only from 0.2 upwards, so
    // `draw < 0.3` there makes one in eight a drag.
    const double draw = random.Fraction();
    if (client.WindowName() == "QuitWindow" && draw < 0.95) {
        client.Press(Key::Escape);  // a new start would hide what has leaked
    } else if (Pointer::Focused() && draw < 0.1) {
        client.Type(Any(kTexts));
    } else if (isAiming || controls.empty() || draw < 0.2) {
        Key key = Any(kKeys);
        // Drawn once more, not excluded: Escape is one of 16 keys, so it still comes up once in
        // 256 draws.
        if (isAiming && key == Key::Escape) key = Any(kKeys);  // or it would leave each battle within seconds
        const bool fires = isAiming && draw < 0.3;
        devices.Press(key);
        if (fires) devices.Press(MouseButton::Left);
        devices.MoveMouse(devices.GetMouse().position, random.InCircle() * 100);
        client.Run(random.Float(0.05f, isAiming ? 2 : 0.2f));
        devices.Release(key);
        if (fires) devices.Release(MouseButton::Left);
    } else {
        const Vector2 at = Any(controls);
        client.Stroke(at, draw < 0.3 ? at + random.InCircle() * 300 : at);
    }
}

void Monkey::CheckLog() {
    for (std::string& error : client.TakeErrors()) {
        // find gives npos for a single line, so the minimum only ever shortens the text.
        error.resize(std::min({error.size(), error.find('\n'), kMaxErrorLength}));
        // Without digits, "Player 12 left" and "Player 7 left" count as the same error.
        std::erase_if(error, [](char c) { return c >= '0' && c <= '9'; });
        ++errors[error];
    }
    if (const std::string exception = client.TakeException(); !exception.empty())
        throw Error("the game has logged: " + exception);
}

void Monkey::OnFrame() {
    seconds += Client::kFrameSeconds;
}

}  // namespace playtest
