/*
 * Keeps the place and size of elements of the battle interface and stores them as JSON in the
 * device's preferences. OnSave copies the present state into PositionServer and ScaleServer, and
 * Save writes those, so OnSave has to come first; OnExitDontSave returns to them and OnReset to
 * the defaults. Load only returns records and moves nothing. The region agent uses the same pair
 * of values for its anchors, and the template holder fits its agents in again when its size
 * changes.
 */
#include "game/hud/layout/BattleInterfaceAgent.h"

#include <cmath>

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/interface/UIRect.h"
#include "engine/system/Preferences.h"

using engine::LogError;
using engine::UIRect;
using engine::Value;
using engine::Vector2;
using engine::Vector3;

ENGINE_MEMBERS(BattleInterfaceAgent, engine::Component) {
    members.Field("id", &BattleInterfaceAgent::id);
}

namespace {

bool HasNumbers(const Value& table, std::initializer_list<const char*> keys) {
    return std::ranges::all_of(
        keys, [&](const char* key) { return table[key].IsNumber() && std::isfinite(table[key].ToFloat()); });
}

std::optional<std::int64_t> ReadId(const Value& id) {
    return id.IsNumber() ? id.ToLong() : engine::ParseInteger(id.ToText());
}

}  // namespace

void BattleInterfaceAgent::Save(const List& agents) {
    engine::Preferences::OfDevice().SetText(KEY_SAVE_LOAD, engine::WriteJson(ConvertToJSONList(agents)));
    engine::Preferences::OfDevice().TryFlush();
}

std::vector<BattleInterfaceAgent::Stored> BattleInterfaceAgent::Load() {
    try {
        // A device without a stored layout gives an empty list, not an error.
        const std::string json = engine::Preferences::OfDevice().GetText(KEY_SAVE_LOAD, "[]");
        return ConvertToBattleInterfaceAgentsList(engine::ParseJson(json));
    } catch (const engine::Error& error) {
        LogError("Error while parsing BattleInterFaceAgents data => {0}", error.what());
        return {};
    }
}

Value BattleInterfaceAgent::ConvertToJSONList(const List& agents) {
    Value list = Value::List();
    for (const auto& agent : agents) {
        const Vector2 position = agent->PositionServer;
        const Vector3 scale = agent->ScaleServer;
        list.Add(Value::Table({{"id", std::to_string(agent->id)},
                               {"PositionV2", Value::Table({{"x", position.x}, {"y", position.y}})},
                               {"Scale", Value::Table({{"x", scale.x}, {"y", scale.y}, {"z", scale.z}})}}));
    }
    return list;
}

std::vector<BattleInterfaceAgent::Stored> BattleInterfaceAgent::ConvertToBattleInterfaceAgentsList(
    const Value& list) {
    std::vector<Stored> elements;
    for (const Value& item : list.Items()) {
        // An element without an id is left out; one with a broken position or scale stays with
        // that value empty, so the other still counts.
        const auto id = ReadId(item["id"]);
        if (!id) {
            LogError("Error while parsing BattleInterFaceAgents data => an element has no id");
            continue;
        }
        Stored& element = elements.emplace_back();
        element.id = static_cast<int>(*id);
        const Value &position = item["PositionV2"], &scale = item["Scale"];
        if (HasNumbers(position, {"x", "y"}))
            element.position = {position["x"].ToFloat(), position["y"].ToFloat()};
        // A scale of zero or less would collapse or mirror the element. Only x and y are tested
        // for it, as region agents have 0 for z.
        if (HasNumbers(scale, {"x", "y", "z"}) && scale["x"].ToFloat() > 0 && scale["y"].ToFloat() > 0)
            element.scale = {scale["x"].ToFloat(), scale["y"].ToFloat(), scale["z"].ToFloat()};
        if (!element.position || !element.scale)
            LogError("Error while parsing BattleInterFaceAgents data in this id:{0}", element.id);
    }
    return elements;
}

// SetPosition may have pushed the element back inside its parent. While it still stands there,
// this returns the wish: asked for 900 and held at 700 it gives 900, but dragged on to 650 it
// gives 650.
Vector2 BattleInterfaceAgent::Position() const {
    const Vector2 position = UIRect::Of(*this).AnchoredPosition();
    return position == shownPosition ? wantedPosition : position;  // else it was dragged
}

void BattleInterfaceAgent::SetPosition(Vector2 value) {
    UIRect& rect = UIRect::Of(*this);
    rect.SetAnchoredPosition(value);
    // A move by nothing still pulls the element inside its parent, so the shown position is read
    // after it.
    Move({});
    wantedPosition = value;
    shownPosition = rect.AnchoredPosition();
}

void BattleInterfaceAgent::Move(Vector2 pixels) {
    const UIRect& rect = UIRect::Of(*this);
    const engine::Rect own = rect.ScreenRect(), bounds = rect.Parent()->ScreenRect();
    // An element from 100 to 200 in a parent from 0 to 1000 may move by -100 to 800. If it is
    // larger than the parent, min exceeds max, which std::clamp doesn't allow; here max wins and
    // the upper edges meet.
    const Vector2 min = bounds.Min() - own.Min(), max = bounds.Max() - own.Max();
    GetObject().SetPosition(GetObject().Position() + Vector3{std::min(std::max(pixels.x, min.x), max.x),
                                                             std::min(std::max(pixels.y, min.y), max.y), 0});
}

Vector3 BattleInterfaceAgent::Scale() const {
    return GetObject().LocalScale();
}

void BattleInterfaceAgent::SetScale(Vector3 value) {
    GetObject().SetLocalScale(value);
}

void BattleInterfaceAgent::TakeDefaultState() {
    // Has to run before a stored layout is applied, or OnReset would lead back to that.
    PositionDefault = Position();
    ScaleDefault = Scale();
}

void BattleInterfaceAgent::OnSave() {
    PositionServer = Position();
    ScaleServer = Scale();
}

void BattleInterfaceAgent::OnReset() {
    // Scale first, since SetPosition keeps the element inside its parent by its present size.
    SetScale(ScaleDefault);
    SetPosition(PositionDefault);
}

void BattleInterfaceAgent::OnExitDontSave() {
    SetScale(ScaleServer);
    SetPosition(PositionServer);
}

ENGINE_MEMBERS(BattleInterfaceRegionAgent, BattleInterfaceAgent) {
    members.Field("regionTransforms", &BattleInterfaceRegionAgent::regionTransforms);
    members.Operation("HandleRegion", &BattleInterfaceRegionAgent::HandleRegion);
}

// The lower anchor goes by the name of position and the upper by that of scale; together they span
// the region.
Vector2 BattleInterfaceRegionAgent::Position() const {
    return UIRect::Of(*this).AnchorMin();
}

void BattleInterfaceRegionAgent::SetPosition(Vector2 value) {
    UIRect::Of(*this).SetAnchorMin(value);
}

Vector3 BattleInterfaceRegionAgent::Scale() const {
    const Vector2 max = UIRect::Of(*this).AnchorMax();
    return {max.x, max.y, 0};
}

void BattleInterfaceRegionAgent::SetScale(Vector3 value) {
    UIRect::Of(*this).SetAnchorMax({value.x, value.y});
}

void BattleInterfaceRegionAgent::HandleRegion(engine::Handle<UIRect> itemTransform) {
    const Vector2 point = itemTransform->ScreenRect().Center();
    for (const auto& region : regionTransforms) {
        // Where regions overlap, the first in the list wins. An item outside them all sets both
        // anchors to zero.
        if (!region->ScreenRect().Contains(point)) continue;
        UIRect::Of(*this).SetAnchors(region->AnchorMin(), region->AnchorMax());
        return;
    }
    UIRect::Of(*this).SetAnchors({}, {});
}

ENGINE_MEMBERS(BattleInterfaceTemplateHolder, engine::Component) {
    members.Field("battleInterfaceAgents", &BattleInterfaceTemplateHolder::battleInterfaceAgents);
}

const BattleInterfaceAgent::List& BattleInterfaceTemplateHolder::Agents() {
    std::erase(battleInterfaceAgents, nullptr);
    return battleInterfaceAgents;
}

// A phone is unfolded or turned, a window resized.
void BattleInterfaceTemplateHolder::OnFrame() {
    const Vector2 size = UIRect::Of(*this).Size();
    if (size == lastSize) return;
    lastSize = size;
    // Position gives the wished place, so an element held back in a small window returns there
    // when the window grows.
    for (const auto& agent : Agents())
        agent->SetPosition(agent->Position());
}
