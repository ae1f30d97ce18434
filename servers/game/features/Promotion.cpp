// Install offers, rewarded videos and install attribution. The server has only the client's word for an install or a
// video, so it pays just what the options or the player's "Ads" offer, and each thing once.
#include "servers/game/Requests.h"
#include "servers/game/features/Shop.h"

using engine::Value;

namespace {

constexpr std::size_t kMaxConversionBytes = 8 << 10;

// --- Install offers; the path ends in the offer's id

Value EnabledOffer(const Call& call) {
    const Value offer = call.catalogue.Rule("VequorOffer/games")[call.pathTail];
    Require(offer["enabled"].ToBool());
    return offer;
}

std::string_view OfferStatus(const Call& call) {
    return (*call.player)["VequorOffers"][call.pathTail]["status"].ToText();
}

void SetOfferStatus(Call& call, const char* status) {
    Value offers = TableOrEmpty((*call.player)["VequorOffers"]);
    offers.Set(call.pathTail, Value::Table({{"status", status}}));
    call.player->Set("VequorOffers", offers);
}

void ClickOffer(Call& call) {
    EnabledOffer(call);
    if (OfferStatus(call).empty()) SetOfferStatus(call, "Clicked");
}

void InstallOffer(Call& call) {
    const Value offer = EnabledOffer(call);
    Require(!OfferStatus(call).empty());
    if (OfferStatus(call) == "Installed") return;
    SetOfferStatus(call, "Installed");
    if (offer.Has("price")) call.player->Earn(offer["price"]);
}

// --- Rewarded videos

void RememberReward(Call& call, const BattleOutcome& battle) {
    call.player->SetState("rewardToDouble",
                          Value::Table({{"silver", battle.silver}, {"experience", battle.experience}}));
}

void DoubleBattleReward(Player& player) {
    const Value reward = player.State("rewardToDouble");
    Require(player["Ads"]["afterBattleScreen"]["show"].ToBool() && !player.IsVip() && reward.IsTable());
    player.SetState("rewardToDouble", {});
    player.Earn(Price("Silver", reward["silver"].ToLong()));
    player.EarnExperience(reward["experience"].ToLong());
}

void DeliverModule(Call& call) {
    Player& player = *call.player;
    const Value offer = player["Ads"]["deliveryScreen"];
    const std::int64_t tankId = player["CurrentTank"].ToLong();
    Require(offer["show"].ToBool() &&
            SecondsUntilDelivery(call, player.Tank(tankId)) <= offer["timeToShow"].ToDouble() + kClockDrift);
    CompleteDelivery(player, tankId);
}

/// {screen}
void FinishVideo(Call& call) {
    if (call.form["screen"] == "afterBattle") return DoubleBattleReward(*call.player);
    Require(call.form["screen"] == "delivery");
    DeliverModule(call);
}

/// The offer stays open.
void CancelVideo(Call&) {}

// --- Install attribution

/// {conversionData}: kept as it came, for those who count campaigns.
void StoreConversion(Call& call) {
    Require(call.form["conversionData"].size() <= kMaxConversionBytes);
    call.player->SetState("conversionData", call.form["conversionData"]);
}

const RegisterFeature promotion({.name = "promotion",
                                 .requests = {{"/vequor/offers/click/*", Access::Player, ClickOffer},
                                              {"/vequor/offers/install/*", Access::Player, InstallOffer},
                                              {"/ads/watching/finished", Access::Player, FinishVideo},
                                              {"/ads/watching/canceled", Access::Player, CancelVideo},
                                              {"/appsflyer/conversion", Access::Player, StoreConversion}},
                                 .onBattleEnd = RememberReward});

}  // namespace
