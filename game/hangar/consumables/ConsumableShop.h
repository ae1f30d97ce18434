#pragma once

#include <functional>

#include "game/model/Price.h"
#include "game/services/analytics/AnalyticsEnums.h"

class IBankServiceCoordinator;
class IMessageBox;
class IProfile;
namespace Http {
class IManager;
}

/// The steps that the purchases of consumables and of kits have in common.
class ConsumableShop {
public:
    struct Order {
        std::string_view path, idField;  // of the request
        int id = 0;
        VQ::Price shownPrice, reportedPrice;
        AnalyticsEnums::Category category;
        AnalyticsEnums::Subject subject;
    };

    ConsumableShop(IProfile& profile, IBankServiceCoordinator& bank, Http::IManager& http,
                   IMessageBox& messageBox)
        : profile(profile), bank(bank), http(http), messageBox(messageBox) {}

    /// Says that the item is for VIP players, and opens the VIP offers if the player wants to see them.
    void OfferVip();
    /// Runs `buy` inside this call if the player has the money; otherwise offers him the bank.
    void IfAffordable(const VQ::Price& price, std::function<void()> buy);
    /// Sends the request. A success is reported to analytics, a failure told to the player.
    void Send(const Order& order, std::function<void(bool succeeded)> finished);
    void LogEvent(AnalyticsEnums::Category category, AnalyticsEnums::Subject subject, int id) const;
    /// Lets analytics attribute a later VIP purchase to this item.
    static void StartVipEventChain(int id);

private:
    IProfile& profile;
    IBankServiceCoordinator& bank;
    Http::IManager& http;
    IMessageBox& messageBox;
};
