#pragma once

#include "engine/scene/Component.h"
#include "game/economy/offers/FlashSale.h"
#include "game/ui/binding/SpriteEntity.h"
#include "game/ui/binding/ViewModelBase.h"

class IBankModel;
class IBankServiceCoordinator;
class TweenBase;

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

    FlashSaleModel* model;
    IFlashSaleController& controller;
    IBankModel& bankModel;
    IBankServiceCoordinator& coordinator;
    SpriteEntity sprite;
    std::string timer;
};

/// The sale's button in the main menu, which pulses while it is shown.
class FlashSaleButton : public engine::Component {
    ENGINE_CLASS(FlashSaleButton)
public:
    bool IsActive() const { return GetObject().IsActive(); }
    void SetActive(bool isFlashSaleStarted);

private:
    engine::Handle<TweenBase> tween;
};

/// For developers' panels.
class TestFlashSaleButton : public engine::Component {
    ENGINE_CLASS(TestFlashSaleButton)
public:
    inline static engine::Handle<TestFlashSaleButton> Instance;

    void TestFlashSale(std::string key) { controller->TestFlashSale(std::move(key)); }

protected:
    void OnCreate() override { Instance = this; }

private:
    IFlashSaleController* controller = nullptr;
};
