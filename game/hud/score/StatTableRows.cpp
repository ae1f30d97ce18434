/*
 * Creates the rows of the score table once and refills them from the statistics. The constructor
 * makes the own row and a pool per side, all inactive. FillRows() sorts the players, hides the
 * rows and has FillRowsSpecial() hand them out again, one pass per team, or a single pass in a
 * deathmatch. The result is the own rank within the listed side.
 */
#include "game/hud/score/StatTableRows.h"

#include <algorithm>

#include "engine/graphics/Sprite.h"
#include "engine/services/Container.h"
#include "game/battle/BattleController.h"
#include "game/hud/Flags.h"
#include "game/hud/score/StatTableRow.h"
#include "game/model/GameData.h"

ENGINE_MEMBERS(StatTableRows::RowTemplate) {
    members.Field("rowType", &RowTemplate::rowType);
    members.Field("template", &RowTemplate::rowTemplate);
}

StatTableRows::StatTableRows(engine::Container& instantiator, const std::vector<RowTemplate>& rowTemplates,
                             engine::SceneObject& tableBody1, engine::SceneObject& tableBody2,
                             const engine::SpriteAtlas& flagsAtlas)
    : flagsAtlas(flagsAtlas) {
    const auto createRows = [&](RowType type, int count, engine::SceneObject& body) {
        Rows rows;
        const auto entry = std::ranges::find(rowTemplates, type, &RowTemplate::rowType);
        // A type without a template gives no rows instead of an error.
        for (int i = 0; i < count && entry != rowTemplates.end(); ++i) {
            rows.push_back(instantiator.Create(entry->rowTemplate, &body));
            rows.back()->GetObject().SetActive(false);
        }
        return rows;
    };
    // Here a missing template does matter: at(0) throws on the empty list, so myRow is set in any
    // finished table.
    myRow = createRows(RowType::My, 1, tableBody1).at(0);
    if (BattleController::IsTeamMode()) {
        const int count = GameData::maxPlayers / 2 + 1;
        friendRows = createRows(RowType::Friend, count, tableBody1);
        enemyRows = createRows(RowType::Enemy, count, tableBody2);
    } else {
        enemyRows = createRows(RowType::Enemy, GameData::maxPlayers, tableBody1);
    }
}

std::optional<int> StatTableRows::FillRows(const PlayerStats& statistics) {
    Ranking ranking;
    for (const auto& [playerId, stat] : statistics)
        ranking.push_back(stat.get());
    std::ranges::sort(ranking, [](const PlayerStat* a, const PlayerStat* b) { return RanksHigher(*a, *b); });

    // Hidden first, so that players who have left don't linger, and so that activating a row runs
    // its OnEnable() again.
    myRow->GetObject().SetActive(false);
    for (const Rows* rows : {&friendRows, &enemyRows}) {
        for (const auto& row : *rows)
            row->GetObject().SetActive(false);
    }
    if (!BattleController::IsTeamMode())
        return FillRowsSpecial(ranking, enemyRows, GameData::maxPlayers, true);
    // The rank comes from the friends' pass, as the own player isn't among the enemies.
    FillRowsSpecial(ranking, enemyRows, GameData::maxPlayers / 2, false);
    return FillRowsSpecial(ranking, friendRows, GameData::maxPlayers / 2, true);
}

std::optional<int> StatTableRows::FillRowsSpecial(const Ranking& ranking, const Rows& rows, int count,
                                                  bool hasOwnStat) {
    // Without an own player there is no team to compare with: the rows stay hidden and no rank is
    // returned.
    if (BattleController::MyPlayerId() < 0) {
        engine::LogWarning(
            "FillRowsSpecial. Cant fill rows, because BattleController.MyVehicle or "
            "BattleController.MyVehicle.data may "
            "be null! Cant define team!");
        return {};
    }
    // The teams are numbered 0 and 1, so 1 - id is the other one.
    const int teamId =
        hasOwnStat ? BattleController::MyPlayerTeamId() : 1 - BattleController::MyPlayerTeamId();
    // One place is kept for myRow. With maxPlayers 10 in team mode, up to 5 enemies are listed,
    // but 4 friends besides the own player.
    const int maxOthers = std::min(count - (hasOwnStat ? 1 : 0), static_cast<int>(rows.size()));
    std::optional<int> ownRank;
    int rank = 0, others = 0, position = 0;
    for (PlayerStat* const stat : ranking) {
        if (stat->teamId != teamId) continue;
        // Counts players who get no row as well. With 4 places for others and the own player
        // seventh, the rows show ranks 1 to 4 and then 7, at position 4.
        ++rank;
        if (stat->playerId == BattleController::MyPlayerId()) {
            FillRow(*myRow, *stat, rank, position++);
            ownRank = rank;
        } else if (others < maxOthers) {
            FillRow(*rows[others++], *stat, rank, position++);
        }
    }
    return ownRank;
}

void StatTableRows::FillRow(StatTableRow& row, PlayerStat& stat, int rank, int position) {
    // Before the activation, because OnEnable() asks with ProfileId whether the friend button may
    // be shown.
    row.ProfileId = stat.profileId;
    row.IsBot = stat.isBot;
    row.GetObject().SetActive(true);
    // OnCreate() must have stored the template's background before SetupInterlacedBackgrounds()
    // below changes it.
    row.GetObject().CreateNow();
    row.SetPremium(stat.vip);
    row.SetFlag(!stat.IsHidingFlag(), FindFlag(flagsAtlas, stat.CountryCode()));
    row.SetPlayerName(stat.playerName);
    row.SetClanName(stat.clanName);
    row.SetScore(stat.score);
    row.SetKills(stat.kills);
    row.SetDeaths(stat.deaths);
    row.SetIsOffender(stat.playerId == BattleController::LastOffender());
    row.SetupInterlacedBackgrounds(position);
    row.SetRank(rank);
    // Puts myRow between the others by rank. The positions are assigned in ascending order, so a
    // later row doesn't push an earlier one from its place.
    row.GetObject().SetSiblingIndex(position);
}
