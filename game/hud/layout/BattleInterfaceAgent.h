// The HUD layout that the player has arranged. It is stored in the preferences as JSON:
//
//     [{"id": "1", "PositionV2": {"x": 40, "y": 40}, "Scale": {"x": 1, "y": 1, "z": 1}}, ...]
#pragma once

#include <optional>
#include <string_view>

#include "engine/interface/Pointer.h"
#include "game/hud/Widgets.h"

/// One element of the HUD that the player can move and scale.
class BattleInterfaceAgent : public engine::Component {
    ENGINE_CLASS(BattleInterfaceAgent)
public:
    using List = std::vector<engine::Handle<BattleInterfaceAgent>>;
    /// One element of the stored layout, without the values that could not be read.
    struct Stored {
        int id = 0;
        std::optional<engine::Vector2> position;
        std::optional<engine::Vector3> scale;
    };

    static constexpr std::string_view KEY_SAVE_LOAD = "BattleInterfaceData";

    /// Stores the agents' saved values.
    static void Save(const List& agents);
    static std::vector<Stored> Load();
    static engine::Value ConvertToJSONList(const List& agents);
    static std::vector<Stored> ConvertToBattleInterfaceAgentsList(const engine::Value& list);

    int LayoutId() const { return id; }
    /// Where the player wants it. It is shown whole: on a screen of another shape it may stand elsewhere.
    virtual engine::Vector2 Position() const;
    virtual void SetPosition(engine::Vector2 value);
    virtual engine::Vector3 Scale() const;
    virtual void SetScale(engine::Vector3 value);
    /// Moves it by so many pixels, as far as it stays within its parent.
    void Move(engine::Vector2 pixels);

    /// The current values become the defaults.
    void TakeDefaultState();
    /// The current values become the saved ones.
    void OnSave();
    /// Back to the defaults.
    void OnReset();
    /// Back to the saved values.
    void OnExitDontSave();

private:
    int id = 0;
    engine::Vector2 wantedPosition, shownPosition;  // as they were set last
    engine::Vector2 PositionServer, PositionDefault;
    engine::Vector3 ScaleServer, ScaleDefault;
};

/// An element that fills a region of its parent: its position is the minimum anchor, its scale the maximum anchor.
/// With it the quick-chat commands open in the column into which the player has dragged the chat feed.
class BattleInterfaceRegionAgent : public BattleInterfaceAgent {
    ENGINE_CLASS(BattleInterfaceRegionAgent)
public:
    engine::Vector2 Position() const override;
    void SetPosition(engine::Vector2 value) override;
    engine::Vector3 Scale() const override;
    void SetScale(engine::Vector3 value) override;

    /// Snaps to the first region that contains the item's centre; without one it shrinks to nothing.
    void HandleRegion(engine::Handle<engine::UIRect> itemTransform);

private:
    std::vector<engine::Handle<engine::UIRect>> regionTransforms;
};

/// The agents of one copy of the HUD.
class BattleInterfaceTemplateHolder : public engine::Component {
    ENGINE_CLASS(BattleInterfaceTemplateHolder)
public:
    /// Without unset entries.
    const BattleInterfaceAgent::List& Agents();

    bool IsParamsModified = false;

protected:
    void OnFrame() override;

private:
    BattleInterfaceAgent::List battleInterfaceAgents;
    engine::Vector2 lastSize;  // of the screen, for which the elements were placed
};
