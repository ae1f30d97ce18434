/*
 * Connects the server's data with the daily bonus models and offers the claim to the calendar. It
 * owns its subscriptions and the claim flag; the rest is held by reference and must outlive it.
 */
#pragma once

#include "game/app/Dispatcher.h"
#include "game/economy/ServerDataSubscriptions.h"
#include "game/economy/daily/DailyBonusDataParser.h"
#include "game/economy/daily/IDailyBonusCalendarController.h"

class IMessageBox;
class IProfile;
namespace Http {
class IManager;
}

/// Keeps the daily bonus's models in step with the server.
class DailyBonusCalendarController : public engine::Object,
                                     public IDailyBonusCalendarController,
                                     public engine::Disposable {
public:
    DailyBonusCalendarController(DailyBonusDataParser& parser, DailyBonusOptionsModel& optionsModel,
                                 DailyBonusProfileDataModel& profileDataModel, IServerDataSource& source,
                                 IProfile& profile, Http::IManager& http, IMessageBox& messageBox);
    void Dispose() override;

    // The callback may be empty. It runs only after an answer without errors, and not at all if
    // another claim is under way.
    void ReceiveDailyBonus(std::function<void()> successCallback) override;

private:
    void ProcessServerData(engine::Value& options);
    void ProcessProfileData(engine::Value& profileData);
    void OnHangarInit(EventId, EventInfo*);
    // Takes the balances from before the claim and reads the current ones from the profile, so it
    // belongs after the response.
    void ReportTaken(int silverBefore, int goldBefore) const;

    DailyBonusDataParser& parser;
    DailyBonusOptionsModel& optionsModel;
    DailyBonusProfileDataModel& profileDataModel;
    IProfile& profile;
    Http::IManager& http;
    IMessageBox& messageBox;
    ServerDataSubscriptions serverData;
    Dispatcher::Subscriptions subscriptions;
    bool isClaiming = false;
};
