/*
 * Turns the raw state of keyboard, mouse, pads and custom controllers into per-frame action
 * states. Once a frame, after input has been gathered, the bindings of the enabled maps are read
 * into one Push per action, and comparing each Push with the previous frame's state gives value,
 * held and the press and release edges. Queries between updates only look up that stored result
 * through an index cached in the ActionName. Nothing is pressed until Use has supplied settings,
 * and the single instance lives no longer than the world in which it was created.
 */
#include "engine/input/InputPlayer.h"

#include <algorithm>

#include "engine/scene/World.h"

ENGINE_MEMBERS(engine::InputManager, engine::Component) {
    members.Field("settings", &InputManager::settings);
}

namespace engine {
namespace {

std::unique_ptr<InputPlayer> instance;
// Kept outside the player so that numbers are never reused when a later world gets a new
// InputPlayer; an ActionName that outlives the old one then can't match by accident. The first
// number given out is 1, so a fresh ActionName, at 0, never matches either.
int settingsCount = 0;

float ReadMouse(const Mouse& mouse, MouseElement element) {
    switch (element) {
        case MouseElement::None:
            return 0;
        case MouseElement::X:
            return mouse.delta.x;
        case MouseElement::Y:
            return mouse.delta.y;
        case MouseElement::WheelUp:
            return mouse.wheel.y > 0 ? 1 : 0;
        case MouseElement::WheelDown:
            return mouse.wheel.y < 0 ? 1 : 0;
        default:
            // The buttons follow None in the enum, hence the minus one: Left is 1 and becomes
            // button 0.
            return mouse.IsHeld(static_cast<MouseButton>(static_cast<int>(element) - 1)) ? 1 : 0;
    }
}

// Merges all pads into one value: the one largest in size wins and keeps its sign. Axes are
// numbered from LeftX, so LeftY becomes axis 1; the elements before it are buttons and give 0 or
// 1.
float ReadPads(std::span<const GamePad> pads, PadElement element) {
    float strongest = 0;
    for (const GamePad& pad : pads) {
        float value = 0;
        if (element >= PadElement::LeftX)
            value = pad.Axis(
                static_cast<PadAxis>(static_cast<int>(element) - static_cast<int>(PadElement::LeftX)));
        else if (element != PadElement::None)
            value = pad.IsHeld(static_cast<PadButton>(static_cast<int>(element) - 1)) ? 1 : 0;
        if (std::abs(value) > std::abs(strongest)) strongest = value;
    }
    // Sticks never rest exactly in the middle.
    constexpr float kDeadZone = 0.12f;
    if (element < PadElement::LeftX) return strongest;
    // Rescales what lies beyond the dead zone, so that the value starts at 0 on its edge instead
    // of jumping to 0.12 and still reaches 1. For example, -0.56 gives -(0.56 - 0.12) / 0.88 =
    // -0.5.
    return std::abs(strongest) < kDeadZone
               ? 0
               : std::copysign((std::abs(strongest) - kDeadZone) / (1 - kDeadZone), strongest);
}

ControllerKind KindOf(InputDevice device) {
    switch (device) {
        case InputDevice::Keyboard:
            return ControllerKind::Keyboard;
        case InputDevice::Mouse:
            return ControllerKind::Mouse;
        case InputDevice::Pad:
            return ControllerKind::Joystick;
        case InputDevice::Touch:
            break;
    }
    return ControllerKind::Custom;
}

}  // namespace

// --- Action names

void ReadField(const Value& stored, ActionName& field, FieldReader& reader) {
    std::string name;
    ReadField(stored, name, reader);
    // Assigning a new ActionName also drops the cached index, which belonged to the old name.
    field = ActionName(name);
}
Value WriteField(const ActionName& field) {
    return field.Text();
}

// --- Custom controllers

int CustomController::Element(std::string_view name) const {
    const auto found = std::ranges::find(info.elements, name);
    return found == info.elements.end() ? -1 : static_cast<int>(found - info.elements.begin());
}
// The bounds check lets callers pass on the -1 that Element returns for an unknown name.
void CustomController::SetAxis(int element, float value) {
    if (element >= 0 && element < static_cast<int>(values.size()))
        values[static_cast<std::size_t>(element)] = value;
}
float CustomController::Axis(int element) const {
    return element >= 0 && element < static_cast<int>(values.size())
               ? values[static_cast<std::size_t>(element)]
               : 0;
}

// --- The player

InputPlayer& InputPlayer::Get() {
    if (!instance) instance.reset(new InputPlayer);
    return *instance;
}

// Needs a current world, since the update is hooked into its frame stages.
InputPlayer::InputPlayer() {
    World& world = World::Current();
    // The first stage after Input: by then the interface has written what its touch controls say.
    world.Add(FrameStage::Messages, {this, &InputPlayer::OnInputDone});
    world.Ended.Add(this, &InputPlayer::OnWorldEnded);
    lastActive = KindOf(Devices::Get().LastUsed());
}

void InputPlayer::OnWorldEnded() {
    // This destroys the object whose method is running, so no member may be touched after it.
    // References from Get end here; the next Get makes a new player without settings.
    instance.reset();
}

void InputPlayer::Use(std::shared_ptr<const InputSettings> newSettings) {
    settings = std::move(newSettings);
    // A new number makes every cached ActionName index stale, so each is looked up again at its
    // next query.
    settingsNumber = ++settingsCount;
    maps.clear();
    controllers.clear();
    behaviors.clear();
    ruleSets.clear();
    // Cleared before the resize below, so that no held flag passes to another action that now has
    // the same index. A key still down during the change therefore counts as a new press at the
    // next update.
    states.clear();
    if (!settings) return;
    // These are copies because the shared settings are const, while Behaviors and FindRule hand
    // out entries that callers may change.
    behaviors = settings->behaviors;
    ruleSets = settings->ruleSets;
    states.resize(settings->actions.size());
    pushes.resize(states.size());
    for (const CustomControllerInfo& info : settings->controllers)
        controllers.push_back(std::make_unique<CustomController>(info));
    for (const InputMapInfo& info : settings->maps)
        maps.push_back(std::make_unique<ControllerMap>(info));
    ApplyRules();
}

// Looks the name up once per settings version and then uses the cached index. An unknown name is
// cached too, as -1, and shares the resting state `none`.
const InputPlayer::ActionState& InputPlayer::State(const ActionName& action) const {
    static const ActionState none;
    if (!settings) return none;
    if (action.settings != settingsNumber) {
        const InputAction* known = settings->Action(action.name);
        action.index = known ? static_cast<int>(known - settings->actions.data()) : -1;
        action.settings = settingsNumber;
    }
    return action.index < 0 ? none : states[static_cast<std::size_t>(action.index)];
}

float InputPlayer::Read(const ControllerMap& map, const InputBinding& binding) const {
    const Devices& devices = Devices::Get();
    switch (map.Controller()) {
        case ControllerKind::Keyboard:
            // A key counts only if its modifiers are held as well, if it isn't claimed by a chord
            // while this binding has no modifiers, and if it isn't left over from text entry.
            return binding.key != Key::None && devices.Keys().IsHeld(binding.key) &&
                           Has(devices.Modifiers(), binding.modifiers) &&
                           (binding.modifiers != KeyModifiers::None || !IsChord(binding.key)) &&
                           std::ranges::find(textKeys, binding.key) == textKeys.end()
                       ? 1
                       : 0;
        case ControllerKind::Mouse:
            return ReadMouse(devices.GetMouse(), binding.mouse);
        case ControllerKind::Joystick:
            return ReadPads(devices.Pads(), binding.pad);
        case ControllerKind::Custom:
            break;
    }
    float value = 0;
    for (const auto& controller : controllers) {
        if (const float own = controller->Axis(binding.elementId); std::abs(own) > std::abs(value))
            value = own;
    }
    return value;
}

// While text is written or a key is captured, all held keys are collected here. Afterwards the
// list only shrinks as keys are released, so the Return that closes a text field triggers nothing
// until it is pressed again.
void InputPlayer::FollowWriting() {
    const Devices& devices = Devices::Get();
    if (devices.windowRequests.textEntry || keyCaptures > 0)
        textKeys = HeldKeys();
    else
        std::erase_if(textKeys, [&](Key key) { return !devices.Keys().IsHeld(key); });
}

// Remembers a key that went down while the modifiers of one of its bindings were held. It stays
// listed until the key itself is released: with Alt+Return bound, letting go of Alt first doesn't
// make the held Return act as a plain one. Disabled maps claim no keys.
void InputPlayer::FollowChords() {
    const Devices& devices = Devices::Get();
    std::erase_if(chordKeys, [&](Key key) { return !devices.Keys().IsHeld(key); });
    if (devices.Modifiers() == KeyModifiers::None) return;
    for (const auto& map : maps) {
        if (!map->IsEnabled()) continue;
        for (const InputBinding& binding : map->Bindings()) {
            if (binding.modifiers != KeyModifiers::None && Has(devices.Modifiers(), binding.modifiers) &&
                devices.Keys().WentDown(binding.key))
                chordKeys.push_back(binding.key);
        }
    }
}

bool InputPlayer::IsChord(Key key) const {
    return std::ranges::find(chordKeys, key) != chordKeys.end();
}

// Searches in the order of the maps and includes disabled ones, so the answer doesn't change when
// a rule switches a map off.
Key InputPlayer::KeyFor(const ActionName& action, AxisDirection direction) const {
    const InputAction* known = settings ? settings->Action(action.name) : nullptr;
    if (!known) return Key::None;
    for (const auto& map : maps) {
        for (const InputBinding& binding : map->Bindings()) {
            if (binding.actionId == known->id && binding.direction == direction && binding.key != Key::None)
                return binding.key;
        }
    }
    return Key::None;
}

void InputPlayer::OnInputDone() {
    // Both lists must be up to date before Read consults them below.
    FollowWriting();
    FollowChords();
    if (const ControllerKind now = KindOf(Devices::Get().LastUsed()); now != lastActive) {
        // Stored before the event, so that handlers already see the new kind. Action states are
        // still those of the previous frame at that point.
        lastActive = now;
        LastActiveControllerChanged(now);
    }
    if (!settings) return;
    std::ranges::fill(pushes, Push());
    for (const auto& map : maps) {
        if (!map->IsEnabled()) continue;
        for (const InputBinding& binding : map->Bindings()) {
            const InputAction* action = settings->Action(binding.actionId);
            // A map restored from text can refer to an action id that these settings don't have.
            if (!action) continue;
            const float raw = Read(*map, binding);
            // Without this, an element at rest would count as pressed for a behavior whose
            // pressPoint is 0.
            if (raw == 0) continue;
            // The action's position in the settings is also its index in pushes and states.
            Push& push = pushes[static_cast<std::size_t>(action - settings->actions.data())];
            const float value = (binding.direction == AxisDirection::Negative ? -raw : raw) * binding.scale;
            // Mouse movement adds up, and so does a perSecond stick: fully pushed with a scale of
            // 600, it gives 9.6 in a frame of 0.016 s. Other inputs keep just the strongest in
            // each direction, so two keys for the same direction give 1, not 2.
            if (binding.mouse == MouseElement::X || binding.mouse == MouseElement::Y)
                push.moved += value;
            else if (binding.perSecond)
                push.moved += value * World::Current().DeltaTime();
            else if (value > 0)
                push.up = std::max(push.up, value);
            else
                push.down = std::min(push.down, value);
            const auto behavior = std::ranges::find(behaviors, action->behavior, &InputBehavior::id);
            push.pressed |= std::abs(value) >= (behavior == behaviors.end() ? 0.5f : behavior->pressPoint);
        }
    }
    const double now = World::Current().RealTime();
    for (std::size_t i = 0; i < states.size(); ++i) {
        ActionState& state = states[i];
        const Push& push = pushes[i];
        // Opposite keys cancel out, 1 + -1 = 0, though the action still counts as held.
        state.value = push.up + push.down + push.moved;
        state.wentDown = push.pressed && !state.held;
        state.wentUp = !push.pressed && state.held;
        state.held = push.pressed;
        state.wentDownTwice = false;
        if (!state.wentDown) continue;
        const auto behavior = std::ranges::find(behaviors, settings->actions[i].behavior, &InputBehavior::id);
        // With a limit of 0.3 s, presses at 10.0 and 10.2 make a pair. The one at 10.4 is single
        // again, because the pair has reset pressedAt, and one at 10.6 would complete a second
        // pair.
        state.wentDownTwice =
            now - state.pressedAt <= (behavior == behaviors.end() ? 0.3f : behavior->doublePressTime);
        state.pressedAt = state.wentDownTwice ? -1e9 : now;  // a third press begins again
    }
}

CustomController* InputPlayer::FindController(std::string_view tag) const {
    const auto found = std::ranges::find_if(controllers, [&](const auto& one) { return one->Tag() == tag; });
    return found == controllers.end() ? nullptr : found->get();
}

ControllerMap* InputPlayer::FindMap(ControllerKind controller, int category) const {
    const auto found = std::ranges::find_if(maps, [&](const auto& map) {
        return map->Controller() == controller && map->Category() == category;
    });
    return found == maps.end() ? nullptr : found->get();
}

void InputPlayer::ClearAssignableMaps(ControllerKind controller) {
    std::erase_if(maps,
                  [&](const auto& map) { return map->Controller() == controller && map->IsAssignable(); });
}

// The text is parsed before the list is touched, so a failure leaves the maps as they were. The
// returned reference survives later additions, since the list holds pointers.
ControllerMap& InputPlayer::AddMap(std::string_view text) {
    maps.push_back(std::make_unique<ControllerMap>(ControllerMap::FromText(text)));
    ApplyRules();
    return *maps.back();
}

void InputPlayer::LoadDefaultMaps(ControllerKind controller) {
    std::erase_if(maps, [&](const auto& map) { return map->Controller() == controller; });
    if (!settings) return;
    for (const InputMapInfo& info : settings->maps) {
        if (info.controller == controller) maps.push_back(std::make_unique<ControllerMap>(info));
    }
    // The new maps are built from the settings alone and don't yet reflect rules changed since
    // then.
    ApplyRules();
}

// Points into the player's own copy of the rules, which Use replaces. A change to the rule reaches
// the maps only at the next ApplyRules.
MapRule* InputPlayer::FindRule(std::string_view setTag, std::string_view ruleTag) {
    const auto set = std::ranges::find(ruleSets, setTag, &MapRuleSet::tag);
    if (set == ruleSets.end()) return nullptr;
    const auto rule = std::ranges::find(set->rules, ruleTag, &MapRule::tag);
    return rule == set->rules.end() ? nullptr : &*rule;
}

// Rules run in order and the last one covering a map decides: if one switches the mouse maps off
// and a later one switches them on, they end up on. Maps that no rule covers keep their state.
void InputPlayer::ApplyRules() {
    for (const MapRuleSet& set : ruleSets) {
        for (const MapRule& rule : set.rules) {
            for (const auto& map : maps) {
                const bool covered =
                    map->Controller() == rule.controller &&
                    (rule.categories.empty() || std::ranges::count(rule.categories, map->Category()) > 0);
                if (covered) map->SetEnabled(rule.enabled);
            }
        }
    }
}

std::vector<Key> InputPlayer::HeldKeys() const {
    std::vector<Key> held;
    for (const EnumNames::Entry& entry : NamesOf(Key()).Entries()) {
        const auto key = static_cast<Key>(entry.value);
        if (key != Key::None && Devices::Get().Keys().IsHeld(key)) held.push_back(key);
    }
    return held;
}

// --- The component

void InputManager::OnCreate() {
    InputPlayer::Get().Use(settings);
}

}  // namespace engine
