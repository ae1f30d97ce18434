/*
 * Passes the product key from a button on a developers' panel to the flash sale controller.
 */
#pragma once

#include "engine/scene/Component.h"
#include "game/economy/offers/IFlashSaleController.h"

/// For developers' panels.
class TestFlashSaleButton : public engine::Component {
    ENGINE_CLASS(TestFlashSaleButton)
public:
    void TestFlashSale(std::string key) { controller->TestFlashSale(std::move(key)); }

private:
    IFlashSaleController* controller = nullptr;
};
