/*
 * Describes how the input settings are stored in content and prepares them for use. The member
 * tables tie content keys to fields; after loading, OnLoad resolves the names in each binding to
 * numeric ids and rejects content that doesn't fit together. From then on the bindings are matched
 * to actions by id, so settings have to pass through OnLoad before an InputPlayer can use their
 * maps. Behaviors can also be written to and restored from a short JSON text of their own.
 */
#include "engine/input/InputSettings.h"

#include <algorithm>
#include <set>

#include "engine/base/Format.h"
#include "engine/base/Json.h"

ENGINE_MEMBERS(engine::InputAction) {
    members.Field("id", &InputAction::id);
    members.Field("name", &InputAction::name);
    members.Field("kind", &InputAction::kind);
    members.Field("positiveName", &InputAction::positiveName);
    members.Field("negativeName", &InputAction::negativeName);
    members.Field("category", &InputAction::category);
    members.Field("behavior", &InputAction::behavior);
}
ENGINE_MEMBERS(engine::InputBehavior) {
    members.Field("id", &InputBehavior::id);
    members.Field("name", &InputBehavior::name);
    members.Field("doublePressTime", &InputBehavior::doublePressTime);
    members.Field("pressPoint", &InputBehavior::pressPoint);
}
// The fields id, actionId and elementId are left out because OnLoad computes them.
ENGINE_MEMBERS(engine::InputBinding) {
    members.Field("action", &InputBinding::action);
    members.Field("direction", &InputBinding::direction);
    members.Field("key", &InputBinding::key);
    members.Field("modifiers", &InputBinding::modifiers);
    members.Field("mouse", &InputBinding::mouse);
    members.Field("pad", &InputBinding::pad);
    members.Field("element", &InputBinding::element);
    members.Field("scale", &InputBinding::scale);
    members.Field("perSecond", &InputBinding::perSecond);
}
ENGINE_MEMBERS(engine::InputMapInfo) {
    members.Field("controller", &InputMapInfo::controller);
    members.Field("category", &InputMapInfo::category);
    members.Field("layout", &InputMapInfo::layout);
    members.Field("assignable", &InputMapInfo::assignable);
    members.Field("bindings", &InputMapInfo::bindings);
}
ENGINE_MEMBERS(engine::MapRule) {
    members.Field("tag", &MapRule::tag);
    members.Field("enabled", &MapRule::enabled);
    members.Field("controller", &MapRule::controller);
    members.Field("categories", &MapRule::categories);
}
ENGINE_MEMBERS(engine::MapRuleSet) {
    members.Field("tag", &MapRuleSet::tag);
    members.Field("rules", &MapRuleSet::rules);
}
ENGINE_MEMBERS(engine::CustomControllerInfo) {
    members.Field("tag", &CustomControllerInfo::tag);
    members.Field("elements", &CustomControllerInfo::elements);
}
ENGINE_MEMBERS(engine::InputSettings, engine::Asset) {
    members.Field("playerName", &InputSettings::playerName);
    members.Field("actions", &InputSettings::actions);
    members.Field("behaviors", &InputSettings::behaviors);
    members.Field("controllers", &InputSettings::controllers);
    members.Field("maps", &InputSettings::maps);
    members.Field("ruleSets", &InputSettings::ruleSets);
}

namespace engine {

// Holds just the two thresholds; id and name stay those of the behavior that reads the text back.
std::string InputBehavior::ToText() const {
    return WriteJson(Value::Table({{"doublePressTime", doublePressTime}, {"pressPoint", pressPoint}}));
}

void InputBehavior::FromText(std::string_view text) {
    const Value stored = ParseJson(text, "a stored input behaviour");
    // The limits keep odd stored values usable: a time of 25 becomes 10, and a press point of 0
    // becomes 0.01. A press point above 1 would be out of reach for a key, which gives 1 at the
    // default scale.
    doublePressTime = Clamp(stored["doublePressTime"].ToFloat(doublePressTime), 0, 10);
    pressPoint = Clamp(stored["pressPoint"].ToFloat(pressPoint), 0.01f, 1);
}

// Returns a pointer into `actions` itself, not to a copy: InputPlayer subtracts the start of the
// array from it to get the action's index.
const InputAction* InputSettings::Action(std::string_view name) const {
    const auto found = std::ranges::find(actions, name, &InputAction::name);
    return found == actions.end() ? nullptr : &*found;
}
const InputAction* InputSettings::Action(int id) const {
    const auto found = std::ranges::find(actions, id, &InputAction::id);
    return found == actions.end() ? nullptr : &*found;
}

// The id is the position within the first controller that lists the name: with the elements "Fire"
// and "Move Y", "Move Y" is 1. CustomController numbers its values in the same way.
int InputSettings::ElementId(std::string_view element) const {
    for (const CustomControllerInfo& controller : controllers) {
        const auto found = std::ranges::find(controller.elements, element);
        if (found != controller.elements.end()) return static_cast<int>(found - controller.elements.begin());
    }
    throw Error(Format("no controller has an element \"{0}\"", element));
}

void InputSettings::OnLoad() {
    std::set<int> ids;
    for (const InputAction& action : actions) {
        // Bindings find their action by id, so a second action with the same id could never be
        // reached.
        if (!ids.insert(action.id).second) throw Error(Format("two actions have the id {0}", action.id));
    }
    for (InputMapInfo& map : maps) {
        // Binding ids start again at 0 in each map, so they are unique only within it.
        int id = 0;
        for (InputBinding& binding : map.bindings) {
            const InputAction* action = Action(binding.action);
            if (!action) throw Error(Format("there is no action \"{0}\"", binding.action));
            binding.actionId = action->id;
            binding.id = id++;
            // Bindings of other maps need no element name, and looking one up would throw; their
            // elementId stays -1.
            if (map.controller == ControllerKind::Custom) binding.elementId = ElementId(binding.element);
        }
    }
}

}  // namespace engine
