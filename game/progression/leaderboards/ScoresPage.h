// The pages of the leaderboards: one vertical list of rows each.
#pragma once

#include "game/progression/leaderboards/ScoresItem.h"

class ScoresMenuBehaviour;

class ScoresPage : public engine::Component {
    ENGINE_CLASS(ScoresPage)
public:
    using Items = std::vector<engine::Handle<ScoresItem>>;

    class Factory {
    public:
        explicit Factory(engine::Container& container) : container(container) {}
        ScoresPage& Create(std::string_view key, const engine::Template& scoresPageTemplate,
                           std::shared_ptr<engine::Template> scoresItemTemplate,
                           ScoresMenuBehaviour* scoresMenuBehaviour, engine::SceneObject& parent) const;

    private:
        engine::Container& container;
    };

    /// Says what rows are made from, and which menu they open.
    void Init(std::shared_ptr<engine::Template> itemTemplate, ScoresMenuBehaviour* menu);
    /// A row for an entry of the server's list.
    virtual void AddItem(const engine::Value& /*data*/) {}
    /// A row of any other kind, such as a league's header.
    ScoresItem& AddRow(const engine::Template& model);
    /// Numbers the rows that came without a place, and returns the player's own; null when he has none.
    virtual ScoresItem* Reposition();
    virtual void UpdatePlayer(const VQ::Models::Player& /*player*/) {}
    virtual void Clear();

    ScoresItem* HighlightedItem() const { return highlightedItem.Get(); }
    /// In display order.
    Items& PageItems() { return pageItems; }

    std::string PlaceKey;  // its area; empty for the friends

protected:
    std::shared_ptr<engine::Template> scoresItemTemplate;
    engine::Handle<ScoresMenuBehaviour> scoresMenuBehaviour;
    IProfile* profile = nullptr;
    ScoresItem::Factory* scoresItemFactory = nullptr;

private:
    Items pageItems;
    engine::Handle<ScoresItem> highlightedItem;
};

class ScoresPagePlayers : public ScoresPage {
    ENGINE_CLASS(ScoresPagePlayers)
public:
    void AddItem(const engine::Value& data) override;
    void UpdatePlayer(const VQ::Models::Player& player) override;
};

/// For a player who could found a clan, it ends with a row that leads there.
class ScoresPageClans : public ScoresPage {
    ENGINE_CLASS(ScoresPageClans)
public:
    void AddItem(const engine::Value& data) override;
    ScoresItem* Reposition() override;
    void Clear() override;

private:
    engine::Handle<ScoresItem> createClanItem;
};
