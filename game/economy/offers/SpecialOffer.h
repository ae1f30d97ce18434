#pragma once

#include "engine/interface/Label.h"
#include "game/app/Dispatcher.h"

class IBankModel;
class IProfile;

/// Counts down to the end of the special offers, and then removes its object.
class SpecialOffer : public engine::Component {
    ENGINE_CLASS(SpecialOffer)
protected:
    void OnEnable() override;
    void OnDisable() override { subscriptions.Clear(); }
    virtual void OffersEndTimeHandler();

    IBankModel* bankModel = nullptr;

private:
    void OnTimerTick(EventId = EventId::Manual, EventInfo* = nullptr);

    engine::Handle<engine::Label> lblRemains;  // optional
    Dispatcher::Subscriptions subscriptions;
};

/// Shown only while a sale is going.
class SalesButton : public SpecialOffer {
    ENGINE_CLASS(SalesButton)
protected:
    void OnCreate() override;
    void OffersEndTimeHandler() override;

private:
    void OnProfileChanged(EventId = EventId::Manual, EventInfo* = nullptr);

    engine::Handle<engine::SceneObject> blackFridayImage;
    std::vector<engine::Handle<engine::SceneObject>> hiddenOnBlackFriday;
    IProfile* profile = nullptr;
    Dispatcher::Subscriptions profileChanges;  // also while it is hidden
};
