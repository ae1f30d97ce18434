/*
 * Shows timed effects in cells that are reused. The panel's cellsList holds all cells ever
 * created, and commonCellsDict those in use by effect type; a cell is free when it is missing from
 * the second. AddCell and RemoveCell take and release cells, while each enabled cell counts down
 * by itself on the timer tick.
 */
#include "game/hud/notices/IEPanel.h"

#include <algorithm>

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/weapons/VehicleEffect.h"

ENGINE_MEMBERS(IECell, engine::Component) {
    members.Required("imgBonus", &IECell::imgBonus);
    members.Required("imgAdditional", &IECell::imgAdditional);
    members.Required("lblText", &IECell::lblText);
}

void IECell::SetEffect(std::shared_ptr<const VehicleEffect> vehicleEffect, const Notifier::BonusData& look) {
    effect = std::move(vehicleEffect);
    imgBonus->SetSprite(look.sprite);
    // White leaves the sprite's own colours unchanged.
    imgBonus->SetColor(look.HasAdditionalColor() ? look.additionalColor : engine::Color::White());
    imgAdditional->GetObject().SetActive(look.HasAdditionalColor());
    imgAdditional->SetColor(look.additionalColor);
    // Also makes the cell active, since a cell from the pool starts out hidden.
    UpdateCell();
}

void IECell::UpdateCell() {
    // The fraction is cut off: 1.9 seconds show as 1, and 0.9 becomes 0 and hides the cell. A cell
    // without an effect counts as 0.
    const int seconds = effect ? static_cast<int>(effect->Remain()) : 0;
    lblText->SetText(std::to_string(seconds));
    // Hiding ends the tick subscription through OnDisable, so the cell does not return by itself
    // if the effect is prolonged; SetEffect or the panel's UpdateCell must be called.
    GetObject().SetActive(seconds >= 1);
}

void IECell::OnEnable() {
    subscriptions.Add(EventId::TimerTick, {this, &IECell::OnTimerTick});
}

ENGINE_MEMBERS(IEPanel, engine::Component) {
    members.Required("cellTemplate", &IEPanel::cellTemplate);
    members.Field("preloadSize", &IEPanel::preloadSize);
    members.Field("bonusesData", &IEPanel::bonusesData);
    members.Required("consumablesAtlas", &IEPanel::consumablesAtlas);
}

void IEPanel::OnCreate() {
    for (int i = 0; i < preloadSize; ++i)
        CreateCell();
    Instance = this;
}

void IEPanel::AddCell(std::shared_ptr<const VehicleEffect> effect) {
    const int type = static_cast<int>(effect->Type());
    // A type already shown keeps its cell, which then takes the new effect.
    if (!commonCellsDict.contains(type)) commonCellsDict.emplace(type, GetFreeCell());
    commonCellsDict[type]->SetEffect(effect, LookOf(effect->IconName()));
}

void IEPanel::UpdateCell(int id) {
    if (const auto cell = commonCellsDict.find(id); cell != commonCellsDict.end()) cell->second->UpdateCell();
}

void IEPanel::RemoveCell(int id) {
    // Taking the entry out of the map frees the cell; the object stays in cellsList for reuse.
    const auto cell = commonCellsDict.extract(id);
    if (cell)
        cell.mapped()->GetObject().SetActive(false);
    else
        engine::LogError("UI cell id not founds {0}", id);
}

IECell& IEPanel::CreateCell() {
    engine::SceneObject& object = cellTemplate.Asset()->Copy().Place(&GetObject());
    object.SetActive(false);
    return *cellsList.emplace_back(object.Get<IECell>());
}

// A cell that has hidden itself is not free yet: the removal of its effect would hide the next one.
IECell& IEPanel::GetFreeCell() {
    for (const auto& cell : cellsList) {
        if (std::ranges::none_of(commonCellsDict, [&](const auto& used) { return used.second == cell; }))
            return *cell;
    }
    // The pool grows when all cells are taken: with a preloadSize of 1, a second type at the same
    // time creates a second cell, which is kept.
    return CreateCell();
}

Notifier::BonusData IEPanel::LookOf(const std::string& iconName) const {
    // The first entry whose sprite bears the icon's name wins and brings its colour along. For
    // other names only the sprite is filled in, from the atlas.
    for (const Notifier::BonusData& entry : bonusesData) {
        if (entry.sprite && entry.sprite->Name() == iconName) return entry;
    }
    Notifier::BonusData look;
    look.sprite = consumablesAtlas->Find(iconName);
    return look;
}
