#pragma once

#include <optional>

#include "engine/content/Template.h"
#include "game/battle/score/PlayerStat.h"

class StatTableRow;
namespace engine {
class Container;
class SpriteAtlas;
}  // namespace engine

/// The rows of the score table: it ranks the players, in one column or in one for each team.
class StatTableRows {
public:
    ENGINE_NESTED_ENUM(RowType, My = 0, Friend = 1, Enemy = 2)
    struct RowTemplate {
        ENGINE_RECORD(RowTemplate)
        RowType rowType = RowType::My;
        engine::TemplateOf<StatTableRow> rowTemplate;
    };

    /// Makes all rows, hidden. The second body is for the enemy team.
    StatTableRows(engine::Container& instantiator, const std::vector<RowTemplate>& rowTemplates,
                  engine::SceneObject& tableBody1, engine::SceneObject& tableBody2,
                  const engine::SpriteAtlas& flagsAtlas);

    /// Returns the own rank from 1, when the own player is among them.
    std::optional<int> FillRows(const PlayerStats& statistics);

private:
    using Rows = std::vector<engine::Handle<StatTableRow>>;
    using Ranking = std::vector<PlayerStat*>;

    /// Fills at most `count` rows with one team. The own row is always among them, with its true rank.
    std::optional<int> FillRowsSpecial(const Ranking& ranking, const Rows& rows, int count, bool hasOwnStat);
    void FillRow(StatTableRow& row, PlayerStat& stat, int rank, int position);

    const engine::SpriteAtlas& flagsAtlas;
    engine::Handle<StatTableRow> myRow;
    Rows enemyRows, friendRows;
};
