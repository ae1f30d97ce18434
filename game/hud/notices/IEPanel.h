#pragma once

#include <map>

#include "engine/content/Template.h"
#include "game/hud/notices/Notifier.h"

class VehicleEffect;

/// The icon and the remaining seconds of one timed effect.
class IECell : public engine::Component {
    ENGINE_CLASS(IECell)
public:
    /// Shows the effect with this icon and colour.
    void SetEffect(std::shared_ptr<const VehicleEffect> vehicleEffect, const Notifier::BonusData& look);
    /// In the effect's last second the cell hides itself.
    void UpdateCell();

protected:
    void OnEnable() override;
    void OnDisable() override { subscriptions.Clear(); }

private:
    void OnTimerTick(EventId, EventInfo*) { UpdateCell(); }

    engine::Handle<engine::UIImage> imgBonus, imgAdditional;
    engine::Handle<engine::Label> lblText;
    Dispatcher::Subscriptions subscriptions;
    std::shared_ptr<const VehicleEffect> effect;
};

/// The timed effects on the own vehicle, one cell per effect type.
class IEPanel : public engine::Component {
    ENGINE_CLASS(IEPanel)
public:
    inline static engine::Handle<IEPanel> Instance;

    /// It replaces an effect of the same type.
    void AddCell(std::shared_ptr<const VehicleEffect> effect);
    /// `id` is the effect's type.
    void UpdateCell(int id);
    void RemoveCell(int id);

protected:
    void OnCreate() override;

private:
    IECell& CreateCell();
    IECell& GetFreeCell();
    Notifier::BonusData LookOf(const std::string& iconName) const;

    engine::TemplateOf<IECell> cellTemplate;
    int preloadSize = 1;
    std::vector<Notifier::BonusData> bonusesData;           // found by the names of their sprites
    std::shared_ptr<engine::SpriteAtlas> consumablesAtlas;  // for all other icons

    std::vector<engine::Handle<IECell>> cellsList;
    std::map<int, engine::Handle<IECell>> commonCellsDict;  // those in use, by effect type
};
