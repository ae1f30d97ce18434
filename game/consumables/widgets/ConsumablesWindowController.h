#pragma once

#include "game/ui/windows/GenericWindowController.h"

class ConsumablesViewModel;

/// The shop of consumables and kits. However it is closed, it saves the battle slots.
class ConsumablesWindowController : public GenericWindowController {
    ENGINE_CLASS(ConsumablesWindowController)
protected:
    void WhileHiding() override;

private:
    ConsumablesViewModel* viewModel = nullptr;
};
