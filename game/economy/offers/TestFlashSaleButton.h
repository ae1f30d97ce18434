#pragma once

#include "engine/scene/Component.h"
#include "game/economy/offers/IFlashSaleController.h"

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
