#pragma once

#include "engine/base/ActionList.h"
#include "engine/content/Template.h"
#include "engine/scene/Component.h"
#include "game/app/Dispatcher.h"

class IProfile;
namespace engine {
class Container;
}

/// A list that makes its own cells, again for each language. By itself it stays empty.
class BankTab : public engine::Component {
    ENGINE_CLASS(BankTab)
protected:
    void OnCreate() override;
    /// Destroys the cells.
    virtual void FillTab();
    void RefillOn(EventId id) { subscriptions.Add(id, {this, &BankTab::UpdateTab}); }

    engine::Handle<engine::SceneObject> parentContainer;
    IProfile* profile = nullptr;
    engine::Container* instantiator = nullptr;

private:
    void UpdateTab(EventId, EventInfo*) { FillTab(); }

    Dispatcher::Subscriptions subscriptions;
};

/// Shows the free vehicle beside the currency packs, until the player owns it.
class CurrencyBankTab : public BankTab {
    ENGINE_CLASS(CurrencyBankTab)
protected:
    void OnCreate() override;
    void FillTab() override;

private:
    void OnFreeVehicleClick() { onClickFreeVehicleEvents(); }

    std::shared_ptr<engine::Template> freeVehicleItem;
    engine::ActionList<> onClickFreeVehicleEvents;
};
