#pragma once

#include "engine/base/ActionList.h"
#include "engine/interface/Label.h"
#include "engine/interface/Selectable.h"
#include "game/app/Dispatcher.h"
#include "game/model/Price.h"

class HangarController;
class IMessageBox;
class IProfile;
class ISocialSettings;
namespace Http {
class IManager;
}

/// The window that tells when the next unit of fuel comes, and fills the tank for gold or for inviting a friend.
class RefillGasTank : public engine::Component {
    ENGINE_CLASS(RefillGasTank)
public:
    void OnBuyFuelClick();
    void OnInviteFriendsClick();
    /// Sends the analytics event; the window closes itself.
    void OnCancelClick();

    /// "2:05", "60:00".
    static std::string GetTimeFormatedString(int time);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void UpdatePrice(EventId = EventId::Manual, EventInfo* = nullptr);
    void UpdateFuel(EventId = EventId::Manual, EventInfo* = nullptr);
    void UpdateInviteButton();
    void OnFriendInvited(EventId, EventInfo*) { onInviteSuccess(); }
    void ReportPurchase(const VQ::Price& price, int goldBefore) const;

    engine::Handle<engine::Label> lblTimer, lblInviteBonus, lblFullTankPrice;
    engine::Handle<engine::Button> btnBuy;
    engine::Handle<engine::SceneObject> btnInvite;
    engine::ActionList<> onBuySuccess, onNotEnoughGold, onInviteSuccess;

    IProfile* profile = nullptr;
    ISocialSettings* socialSettings = nullptr;
    Http::IManager* http = nullptr;
    IMessageBox* messageBox = nullptr;
    engine::Handle<HangarController> hangarController;
    Dispatcher::Subscriptions subscriptions;
};
