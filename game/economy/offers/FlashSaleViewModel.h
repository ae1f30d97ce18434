/*
 * Declares the state behind the flash sale's window: a sprite and a timer text, kept here and
 * refreshed by two private update steps.
 */
#pragma once

#include "engine/scene/Component.h"
#include "game/economy/offers/FlashSale.h"
#include "game/ui/binding/SpriteEntity.h"
#include "game/ui/binding/ViewModelBase.h"

class IBankModel;
class IBankServiceCoordinator;

class FlashSaleViewModel : public ViewModelBase {
    ENGINE_CLASS(FlashSaleViewModel)
public:
    FlashSaleViewModel(FlashSaleModel& model, IFlashSaleController& controller, IBankModel& bankModel,
                       IBankServiceCoordinator& coordinator);

    const SpriteEntity& FlashSaleItemSprite() const { return sprite; }
    /// Empty while no sale runs.
    const std::string& FlashSaleTimer() const { return timer; }

    void GoToPromo();
    void OnOpenFlashSaleWindow() { controller.OnOpenFlashSaleWindow(); }
    void OnCloseFlashSaleWindow() { controller.OnCloseFlashSaleWindow(); }

private:
    void UpdateFlashSaleSprite();
    void UpdateFlashSaleTimer();

    // A pointer because it is registered as a source by pointer to member. Like the references
    // below, it isn't owned and must outlive this object.
    FlashSaleModel* model;
    IFlashSaleController& controller;
    IBankModel& bankModel;
    IBankServiceCoordinator& coordinator;
    SpriteEntity sprite;
    std::string timer;
};
