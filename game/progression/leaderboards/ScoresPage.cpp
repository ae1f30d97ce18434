/*
 * Builds and fills the pages of the leaderboards. The factory creates a page under its parent and
 * passes it the row template and the menu through Init. After that the caller adds the rows and
 * calls Reposition, which fills in missing places and finds the player's own row. The subclasses
 * turn a server entry into a player or a clan and cast the row and the menu to match.
 */
#include "game/progression/leaderboards/ScoresPage.h"

#include "engine/services/Container.h"
#include "game/model/IProfile.h"
#include "game/progression/leaderboards/ScoresController.h"
#include "game/progression/leaderboards/ScoresMenuBehaviour.h"
#include "game/util/JsonPrefs.h"

ENGINE_MEMBERS(ScoresPage, engine::Component) {
    members.Service(&ScoresPage::profile);
    members.Service(&ScoresPage::scoresItemFactory);
}

ScoresPage& ScoresPage::Factory::Create(std::string_view key, const engine::Template& scoresPageTemplate,
                                        std::shared_ptr<engine::Template> scoresItemTemplate,
                                        ScoresMenuBehaviour* scoresMenuBehaviour,
                                        engine::SceneObject& parent) const {
    ScoresPage& page = *container.Create(scoresPageTemplate, &parent).Get<ScoresPage>();
    page.GetObject().SetName(key);
    // Has to precede the first AddItem, which dereferences the row template.
    page.Init(std::move(scoresItemTemplate), scoresMenuBehaviour);
    return page;
}

void ScoresPage::Init(std::shared_ptr<engine::Template> itemTemplate, ScoresMenuBehaviour* menu) {
    scoresItemTemplate = std::move(itemTemplate);
    scoresMenuBehaviour = menu;
}

ScoresItem& ScoresPage::AddRow(const engine::Template& model) {
    return *pageItems.emplace_back(&scoresItemFactory->Create(*this, model));
}

ScoresItem* ScoresPage::Reposition() {
    int counter = 0;
    for (const auto& item : pageItems) {
        ++counter;
        // A place of 0 means that none was given. The counter also advances on rows that have one,
        // so places 0, 0, 7, 0 become 1, 2, 7, 4.
        if (item->Place() == 0) item->SetPlace(counter);
        if (item->IsHighlightedItem()) highlightedItem = item;
    }
    return HighlightedItem();
}

void ScoresPage::Clear() {
    pageItems.clear();
    highlightedItem = nullptr;
    // This also removes children that are not in pageItems, such as the row for creating a clan.
    GetObject().DestroyChildren();
}

ENGINE_MEMBERS(ScoresPagePlayers, ScoresPage) {}

void ScoresPagePlayers::AddItem(const engine::Value& data) {
    const JsonPrefs prefs(data);
    // The reference cast throws if the template makes another kind of row, while the pointer cast
    // of the menu gives null for another kind of menu. Only the world page passes a country code
    // on.
    dynamic_cast<ScoresItemPlayer&>(AddRow(*scoresItemTemplate))
        .Init(VQ::Models::Player::Create(prefs), prefs.ValueInt("place"),
              PlaceKey == "world" ? prefs.ValueString("countryCode") : "",
              dynamic_cast<ScoresMenuBehaviourPlayer*>(scoresMenuBehaviour.Get()));
}

void ScoresPagePlayers::UpdatePlayer(const VQ::Models::Player& player) {
    for (const auto& item : PageItems()) {
        // Rows of other kinds, such as headers, give null here and are passed over.
        auto* row = dynamic_cast<ScoresItemPlayer*>(item.Get());
        if (row && row->Player().Id == player.Id) row->UpdateData(player);
    }
}

ENGINE_MEMBERS(ScoresPageClans, ScoresPage) {}

void ScoresPageClans::AddItem(const engine::Value& data) {
    const auto clan = VQ::Models::Clan::Create(JsonPrefs(data));
    dynamic_cast<ScoresItemClan&>(AddRow(*scoresItemTemplate))
        .Init(clan, clan.Place, dynamic_cast<ScoresMenuBehaviourClan*>(scoresMenuBehaviour.Get()));
}

ScoresItem* ScoresPageClans::Reposition() {
    // This row bypasses AddRow, so it is not in pageItems, gets no number and cannot be taken for
    // the player's own. The check of createClanItem keeps a repeated call from adding a second
    // one.
    if (profile->CanJoinClan() && !createClanItem)
        createClanItem =
            &scoresItemFactory->Create(*this, *ScoresController::Instance->CreateClanItemTemplate());
    return ScoresPage::Reposition();
}

void ScoresPageClans::Clear() {
    ScoresPage::Clear();
    createClanItem = nullptr;
}
