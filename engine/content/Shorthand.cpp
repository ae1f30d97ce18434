/*
 * Rewrites the short forms of rect fields and event calls as the tables of fields that they stand
 * for. ExpandRectShorthand picks a rule by key, and ExpandCalls treats each text as a call. Both
 * build new values and leave their input alone. Malformed anchors, fills and calls throw an Error.
 */
#include "engine/content/Shorthand.h"

#include <algorithm>

#include "engine/base/Json.h"
#include "engine/base/Object.h"

namespace engine {
namespace {

struct AnchorPreset {
    std::string_view name;
    Vector2 min, max;
};
const AnchorPreset kAnchorPresets[] = {
    {"TopLeft", {0, 1}, {0, 1}},    {"Top", {0.5f, 1}, {0.5f, 1}},          {"TopRight", {1, 1}, {1, 1}},
    {"Left", {0, 0.5f}, {0, 0.5f}}, {"Center", {0.5f, 0.5f}, {0.5f, 0.5f}}, {"Right", {1, 0.5f}, {1, 0.5f}},
    {"BottomLeft", {0, 0}, {0, 0}}, {"Bottom", {0.5f, 0}, {0.5f, 0}},       {"BottomRight", {1, 0}, {1, 0}},
    {"TopEdge", {0, 1}, {1, 1}},    {"BottomEdge", {0, 0}, {1, 0}},         {"LeftEdge", {0, 0}, {0, 1}},
    {"RightEdge", {1, 0}, {1, 1}},  {"Across", {0, 0.5f}, {1, 0.5f}},       {"Down", {0.5f, 0}, {0.5f, 1}},
};

Value Pair(Vector2 value) {
    return Value::List({value.x, value.y});
}

Value Anchors(Vector2 min, Vector2 max) {
    // The pivot is the middle of the anchors: "TopEdge", from (0, 1) to (1, 1), gets (0.5, 1).
    return Value::Table(
        {{"anchorMin", Pair(min)}, {"anchorMax", Pair(max)}, {"pivot", Pair((min + max) * 0.5f)}});
}

Value ExpandAnchor(const Value& stored) {
    // A plain point sets both anchors but, unlike a preset, leaves the pivot out.
    if (stored.IsList()) return Value::Table({{"anchorMin", stored}, {"anchorMax", stored}});
    std::string names;
    for (const AnchorPreset& preset : kAnchorPresets) {
        if (preset.name == stored.ToText()) return Anchors(preset.min, preset.max);
        names.append(", ").append(preset.name);
    }
    throw Error("an anchor is one of [x, y]" + names);
}

Value ExpandFill(const Value& stored) {
    const bool isList = stored.Size() == 4 && std::ranges::count_if(stored.Items(), &Value::IsNumber) == 4;
    if (!isList && !stored.IsNumber()) throw Error("\"fill\" is one margin or [left, bottom, right, top]");
    const auto margin = [&](int side) { return (isList ? stored[side] : stored).ToFloat(); };
    const Vector2 before = {margin(0), margin(1)}, after = {margin(2), margin(3)};
    Value fields = Anchors({0, 0}, {1, 1});
    // The anchors span the whole parent, so the size is relative to it and margins make it
    // negative. [10, 20, 30, 40] gives size (-40, -60) and, since the pivot is central, position
    // (-10, -10).
    fields.Set("size", Pair(Vector2() - before - after));
    fields.Set("position", Pair((before - after) * 0.5f));
    return fields;
}

Value ParseArgument(std::string_view text) {
    // What isn't valid JSON is taken as text, so 5 becomes a number and coin a text. A text that
    // looks like JSON needs quotes to remain one.
    try {
        return ParseJson(text);
    } catch (const Error&) {
        return text;
    }
}

Value ExpandCall(std::string_view text) {
    const std::size_t bracket = text.find('(');
    const std::string_view name = text.substr(0, bracket);
    // Searched only before the bracket, so dots in the argument don't count.
    // "Door.Hinge.Turn(1.5)" has the target "Door.Hinge", the call "Turn" and the argument 1.5.
    // With nothing before the dot, the target is ".".
    const std::size_t dot = name.rfind('.');
    if (dot == name.npos || (bracket != text.npos && !text.ends_with(')')))
        throw Error("a call is \"target.Operation\" or \"target.Operation(argument)\"");
    Value call =
        Value::Table({{"target", dot == 0 ? "." : name.substr(0, dot)}, {"call", name.substr(dot + 1)}});
    if (bracket != text.npos)
        call.Set("argument", ParseArgument(text.substr(bracket + 1, text.size() - bracket - 2)));
    return call;
}

}  // namespace

std::optional<Value> ExpandRectShorthand(std::string_view key, const Value& stored) {
    if (key == "anchor") return ExpandAnchor(stored);
    if (key == "fill") return ExpandFill(stored);
    if (key == "at") return Value::Table({{"position", stored}});
    if (key == "size" || key == "pivot") return Value::Table({{std::string(key), stored}});
    return std::nullopt;
}

Value ExpandCalls(const Value& stored) {
    if (stored.IsText()) return Value::List({ExpandCall(stored.ToText())});
    // Values that are neither text nor list pass unchanged, as do list entries that aren't text.
    if (!stored.IsList()) return stored;
    Value calls = Value::List();
    for (const Value& call : stored.Items())
        calls.Add(call.IsText() ? ExpandCall(call.ToText()) : call);
    return calls;
}

}  // namespace engine
