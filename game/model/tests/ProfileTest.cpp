/*
 * Checks the player's profile against stored JSON, partial changes, the clock and a fake server.
 * Most tests load the shared catalogue and profile first, then register for events, act, and
 * compare the values and the event texts. Listening starts after the setup, so the events of the
 * setup don't get into the lists, and Heard hands over what has come since it was last asked.
 * Saves wait as requests until the test answers them, which lets a test change the profile while
 * one is under way.
 */
#include "engine/base/MergePatch.h"
#include "engine/system/Preferences.h"
#include "game/model/profile/UserVehicle.h"
#include "game/model/records/ConsumableProfileData.h"
#include "game/model/records/KitAwardData.h"
#include "game/model/tests/shared/ModelTest.h"

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;
using VQ::Price;
using VQ::Profile;

class ProfileTest : public ModelTest {
protected:
    // Applies only the fields that the text names, on top of what the profile already holds. It
    // carries no revision, so it goes past the check for overtaken answers that Update makes.
    void Change(const char* json) { profile->ApplyProfileChanges(ParseJson(json)); }
};

TEST_F(ProfileTest, LevelsFollowTheirCurve) {
    // From level 2 on the numbers fit 500 * 2^(level / 2) - 500 without the fraction: level 6
    // gives 500 * 8 - 500 = 3500, level 3 gives 914.2 and so 914. At level 45 the power no longer
    // fits an int, and the result stays at 2147483647 - 500 = 2147483147.
    const std::pair<int, int> begins[] = {{1, 0},       {2, 500},         {3, 914},         {6, 3500},
                                          {20, 511500}, {44, 2097151500}, {45, 2147483147}, {51, 2147483147}};
    for (const auto& [level, experience] : begins)
        EXPECT_EQ(Profile::ExperienceForLevel(level), experience) << level;
    // Level 3 begins at 914.2, so 914 is still level 2 and 915 is the first whole number of level
    // 3. The largest int stays at level 44, because the uncut start of level 45 lies above it.
    // Negative experience counts as level 1.
    const std::pair<int, int> levels[] = {{-600, 1}, {0, 1},   {499, 1},        {500, 2},
                                          {914, 2},  {915, 3}, {2147483647, 44}};
    for (const auto& [experience, level] : levels) {
        Change(Format("{{\"Experience\": {0}}}", experience).c_str());
        EXPECT_EQ(profile->Level(), level) << experience;
    }
    // This needs the last pair of the loop, which has left the profile at the largest int. The
    // start of the next level is the cut number, here below the experience that the player has.
    EXPECT_EQ(profile->NextExperience(), 2147483147);
}

TEST_F(ProfileTest, MoneyIsCheckedBeforeItIsSpent) {
    LoadAll();
    Listen({EventId::ProfileMoneyChange});
    EXPECT_TRUE(Price::Gold(50).PlayerHasThisMoney(*profile));
    // A refused payment takes nothing and raises no event: the list below begins with the payment
    // of 50, the whole gold of the stored profile.
    EXPECT_FALSE(profile->WriteoffBalance(Price::Gold(51)));
    EXPECT_TRUE(profile->WriteoffBalance(Price::Gold(50)));
    // 700 + 2147483647 would overflow an int, so the balance stops at the largest one.
    EXPECT_TRUE(profile->ReplenishBalance(Price::Silver(2147483647)));
    EXPECT_THAT(Heard(), ElementsAre("ProfileMoneyChange 0 700", "ProfileMoneyChange 0 2147483647"));
    // Even a price of 0 can't be paid in a currency that the profile doesn't know.
    EXPECT_FALSE(profile->CanBuy(Price(0, static_cast<VQ::PriceCurrency>(7))));

    // The stored profile has the battle tutorial done. Without it the balance takes no money in,
    // and no event is raised.
    profile->AccomplishedTutorials().Clear();
    EXPECT_FALSE(profile->ReplenishBalance(Price::Gold(1))) << "not before the first battle";
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(ProfileTest, PricesGrowWithTheGroupOfTheLevel) {
    LoadAll();
    EXPECT_EQ(profile->FullFuelPrice(), Price::Gold(3));
    // The stored 500 experience falls into the first group of kOptions, which ends at 913 and has
    // the multiplier 1. 5000 is past it and takes the multiplier 2, so the price goes from 3 to 6.
    Change(R"({"Experience": 5000})");
    EXPECT_EQ(profile->FullFuelPrice(), Price::Gold(6)) << "the last group, also when none fits";
    // Without groups the multiplier falls back to 1, both at once and after the experience has
    // changed again.
    GameData::priceMultipliers.clear();
    EXPECT_EQ(profile->CurrentPriceMultiplier(), 1);
    Change(R"({"Experience": 50000})");
    EXPECT_EQ(profile->CurrentPriceMultiplier(), 1);
}

TEST_F(ProfileTest, FuelIsClampedToCapacity) {
    profile->SetMaxFuel(10);
    profile->SetFuel(10.7);
    EXPECT_EQ(profile->Fuel(), 10);
    // Listening begins only here, so the two setters above leave nothing in the list.
    Listen({EventId::FuelUpdated, EventId::MaxFuelUpdated});
    profile->SetFuel(9.99);
    // The event carries whole units: 9.99 and 9.2 both show as 9, so the second call raises none.
    profile->SetFuel(9.2);
    EXPECT_EQ(profile->FuelString(), "9/10");
    // The setter keeps the capacity between 1 and 20, so 25 becomes 20 and 0 becomes 1. The fuel
    // of 9.2 is cut to the new capacity of 1, but the list below has no FuelUpdated for that.
    profile->SetMaxFuel(25);
    profile->SetMaxFuel(0);
    EXPECT_EQ(profile->Fuel(), 1);
    // A value from the server isn't cut to the capacity: 7.5 stays although the capacity is 1 at
    // this moment.
    Change(R"({"Fuel": 7.5})");
    EXPECT_EQ(profile->Fuel(), 7.5) << "the server's word counts";
    EXPECT_THAT(Heard(),
                ElementsAre("FuelUpdated 9", "MaxFuelUpdated 20", "MaxFuelUpdated 1", "FuelUpdated 7"));
    // Comparisons with NaN are false, so the check below fails if NaN gets into the fuel.
    profile->SetFuel(std::numeric_limits<double>::quiet_NaN());
    EXPECT_GE(profile->Fuel(), 0);
    // Capacities from the server aren't limited to 1..20 as those of the setter are. With -3 the
    // fuel stops at 0 instead of going below it, and with the largest int 1e300 has to be cut
    // before it is turned into whole units.
    const std::pair<int, const char*> odd[] = {{-3, "0/-3"}, {2147483647, "2147483647/2147483647"}};
    for (const auto& [capacity, text] : odd) {
        Change(Format("{{\"MaxFuel\": {0}}}", capacity).c_str());
        profile->SetFuel(1e300);
        EXPECT_EQ(profile->FuelString(), text);
    }
}

TEST_F(ProfileTest, VipEndsByTheServersClock) {
    // StartClock returns the time less this constant, while VipExpiration counts in Unix seconds,
    // so the constant is added back.
    const double now = StartClock() + GameData::TIME_BUGFIX_1970_SECONDS;
    LoadAll();
    EXPECT_FALSE(profile->IsPlayerVIP());
    Listen({EventId::VipStatusUpdated, EventId::MaxFuelUpdated});
    const auto until = [&](double end) {
        return Format("{{\"VipExpiration\": {0}}}", static_cast<int>(end));
    };
    Change(until(now + 5).c_str());
    // A later end only prolongs the status. The list below has one pair of events for the two
    // changes, and the capacity grows once, from 10 to 12.
    Change(until(now + 6).c_str());
    EXPECT_TRUE(profile->IsPlayerVIP());
    EXPECT_THAT(Heard(), ElementsAre("VipStatusUpdated", "MaxFuelUpdated 12"));

    // A profile that comes after its end makes nobody a VIP again.
    Pass(10);
    Value again = ParseJson(kProfile);
    // The temporary Value refers to the same table as the one in the tree, so the write lands in
    // the profile that is loaded next. The end was 5 seconds after the start and 10 have passed.
    Value(again["data"]).Set("VipExpiration", static_cast<int>(now + 5));
    ASSERT_TRUE(profile->LoadProfile(again));
    EXPECT_FALSE(profile->IsPlayerVIP());
    EXPECT_THAT(Heard(), ElementsAre("VipStatusUpdated", "MaxFuelUpdated 10"));
}

TEST_F(ProfileTest, LoadsAllValidFieldsOfAStoredProfile) {
    // The bank has to know its products before the profile is loaded, because the stored kits are
    // matched with them. Of \"vip\" and \"old\" only the first is kept, as the size of 1 below
    // shows.
    BankData bank;
    bank.productCatalog.Set("vip", std::make_shared<VequorProduct>(VequorProduct{"vip", true}));
    bank.productCatalog.Set("old", std::make_shared<VequorProduct>(VequorProduct{"old", false}));
    neighbours.bank.InitializeParameters(bank);
    Listen({EventId::ProfileMoneyChange, EventId::ProfileInfoLoadedFromServer, EventId::ClanChanged});
    LoadAll();
    EXPECT_THAT(Heard(),
                ElementsAre("ClanChanged", "ProfileMoneyChange 50 700", "ProfileInfoLoadedFromServer"));
    EXPECT_EQ(profile->ID(), 77);
    // Spaces in names become no-break spaces, here and in the names of vehicles.
    EXPECT_EQ(profile->PlayerName(), "Red\u00A0Fox");
    EXPECT_EQ(profile->LastProfileSaveTimestamp(), 1234);
    EXPECT_EQ(profile->AvatarOption(), AvatarOption::ShowNothing) << "saved by name";
    EXPECT_EQ(profile->ControlOption(), ControlOption::Gyroscope) << "saved by number";
    EXPECT_EQ(profile->League(), League::Silver);
    EXPECT_TRUE(GameData::IsTeamMode());
    EXPECT_EQ(neighbours.language, LocalizationLanguage::German);
    // Counted from 0, this is the place of \"shop\", the first tutorial that isn't done. The later
    // \"bank\" is done and doesn't move it.
    EXPECT_EQ(profile->TutorialIndex(), 2);
    EXPECT_EQ(profile->BankKits().At(BankKits::Type::Newbie).Size(), 1u);
    // The second entry of the stored list is the number 3, which is no award and is skipped.
    EXPECT_EQ(profile->KitsAwards().size(), 1u);
    EXPECT_TRUE(profile->HaveConsumable(1));
    // Number 3 is in the inventory, but with a count of 0, so the player doesn't have it. Number 2
    // has no count and isn't taken in at all.
    EXPECT_FALSE(profile->HaveConsumable(2) || profile->HaveConsumable(3));
    EXPECT_EQ(profile->ConsumableInventory().Size(), 2u) << "the one without a count is left out";
    // An empty stored list becomes one slot without a weapon, written as -1.
    EXPECT_THAT(profile->SuperWeaponsInventoryPanelItems(), ElementsAre(-1));
    // The stored list also has \"Joined\" with a capital letter, which adds no second entry.
    EXPECT_THAT(profile->SocialActivity(), ElementsAre(SocialAction::joined));
    EXPECT_EQ(profile->VequorOffers().At("x"), VequorOffersStates::Installed);
    EXPECT_EQ(profile->Clan()->Name, "Foxes");
    EXPECT_EQ(profile->InstalledVehicleName(), "Small\u00A0One");
    EXPECT_TRUE(profile->InstalledVehicleUpgrades()->ownedDecals.IsEmpty()) << "its time was over";
}

TEST_F(ProfileTest, ProfileWithoutMandatoryFieldsIsRejected) {
    // The options come first, as in LoadAll, so that a refusal below is due to the missing field
    // and not to an empty catalogue.
    ASSERT_TRUE(LoadOptions());
    for (const char* key : {"Gold", "Silver", "NickName", "Experience", "Fuel", "MaxFuel", "LastVisit",
                            "CurrentTank", "Tanks"}) {
        SCOPED_TRACE(key);
        // An empty Value makes With remove the field. The text is parsed anew in each round
        // because With changes the tree it gets, and otherwise the removed fields would add up.
        EXPECT_FALSE(profile->LoadProfile(With(ParseJson(kProfile), std::string("data/") + key, {})));
        EXPECT_TRUE(WasLogged(Format("Can't read {0} value", key)));
    }
    for (const char* key : {"playerId", "timestamp", "data"})
        EXPECT_FALSE(profile->LoadProfile(With(ParseJson(kProfile), key, {}))) << key;
    EXPECT_FALSE(profile->LoadProfile(Value("text")));
    // A list of vehicles in which no entry can be read is refused like a missing one.
    EXPECT_FALSE(profile->LoadProfile(With(ParseJson(kProfile), "data/Tanks", ParseJson(R"({"x": 3})"))));
}

TEST_F(ProfileTest, OneVehicleGrantsExtraFuelCapacity) {
    LoadAll();
    EXPECT_EQ(profile->MaxFuel(), 10);
    // Vehicle 6 is the one that brings the capacity from 10 to 12. The empty table and the number
    // are skipped without spoiling the other entries, which leaves two vehicles.
    Change(R"({"Tanks": {"1": {"tankId": 1}, "6": {"tankId": 6}, "x": {}, "7": 3}})");
    EXPECT_EQ(profile->MaxFuel(), 12);
    EXPECT_EQ(profile->VehicleUpgrades().Size(), 2u);
    // A list with vehicles replaces the old one as a whole, so vehicle 6 is gone, and its extra
    // capacity with it.
    Change(R"({"Tanks": {"1": {"tankId": 1}}})");
    EXPECT_EQ(profile->MaxFuel(), 10);
    Change(R"({"Tanks": [], "DoubleExpTanks": {}})");
    EXPECT_EQ(profile->VehicleUpgrades().Size(), 1u) << "an answer without vehicles takes none away";
    EXPECT_TRUE(profile->CurrentVehicleHasDoubleExp());
}

TEST_F(ProfileTest, ExpiredCamouflageLosesItsBonus) {
    // The end of a camouflage is on the scale that StartClock returns, so nothing is added here,
    // unlike for the VIP status.
    const double now = StartClock();
    LoadAll();
    Value vehicles = ParseJson(kProfile)["data"]["Tanks"];
    vehicles = With(vehicles, "1/ownedCamouflages",
                    Value::List({Value::Table({{"id", 5}, {"deathTime", now + 5}})}));
    profile->ApplyProfileChanges(Value::Table({{"Tanks", vehicles}}));
    // Base 100, 25 for armor level 2 and 10 for the camouflage, a tenth of the base, make 135.
    // Without the camouflage 125 are left.
    EXPECT_EQ(profile->InstalledUserVehicle()->Armor(), 135);
    Pass(6);
    // The profile is asked directly to drop what has ended, after 6 seconds for a camouflage that
    // had 5.
    profile->RemoveExpiredBodykits();
    EXPECT_EQ(profile->InstalledUserVehicle()->Armor(), 125);
}

TEST_F(ProfileTest, OnlyChangesRaiseEvents) {
    LoadAll();
    Listen({EventId::ProfileMoneyChange, EventId::ProfileInfoLoadedFromServer});
    // The days are stored without an event, and the text in place of a number raises none either.
    Change(R"({"DaysInARow": 4, "GoldKitAwardVal": "x"})");
    EXPECT_THAT(Heard(), IsEmpty());
    EXPECT_EQ(profile->DaysInARow(), 4);
    EXPECT_TRUE(profile->KitsDict().IsNone());
    // This field does raise events. The money event comes along although the balance is the same
    // as before.
    Change(R"({"UnreadMessages": 3})");
    EXPECT_THAT(Heard(), ElementsAre("ProfileMoneyChange 50 700", "ProfileInfoLoadedFromServer"));
}

TEST_F(ProfileTest, AnotherHangarIsLoadedWhenThePlayerBecomesVip) {
    LoadAll();
    hangar.isOpen = true;
    Listen({EventId::ProfileInfoLoadedFromServer});
    Change(R"({"Gold": 1, "LastVisit": 3})");  // the tests' scene is no hangar
    EXPECT_EQ(neighbours.returns, 1);
    EXPECT_THAT(Heard(), IsEmpty());
    // The hangar gets the seconds since the last visit, which the change has set to 3. The
    // tolerance of 1 allows for time that passes between the change and this line.
    EXPECT_NEAR(hangar.refuelled, GameData::CurrentTimeStamp() - 3, 1);
}

TEST_F(ProfileTest, SavesDuringASaveAreCoalesced) {
    StartClock();
    LoadAll();
    std::vector<std::string> finished;
    const auto save = [&](const char* name) {
        profile->SaveToServer([&finished, name](Http::IResponse*, bool success) {
            finished.push_back(std::string(name) + (success ? " saved" : " failed"));
        });
    };
    save("first");
    // A copy of the pointer, because Answer takes the request off the list and the test still
    // needs its timestamp.
    const auto first = server.requests.front();
    // The request names the save it builds on: 1234 is the timestamp of the stored profile. The
    // next request names the timestamp of this one, so the saves form a chain.
    EXPECT_EQ(first->url, "/player/save");
    EXPECT_EQ((*first)["lastTimestamp"], "1234");
    save("second");
    save("third");
    // Who asks again when his save is done gets a save, not the old result.
    profile->SaveToServer([&](Http::IResponse*, bool) { save("later"); });
    ASSERT_EQ(server.requests.size(), 1u);

    // Changed after the second and third save were asked for and before their request exists. It
    // is found in that request, so the data is collected when a request is sent.
    profile->Settings().invert = true;
    server.Answer();
    EXPECT_THAT(finished, ElementsAre("first saved"));
    ASSERT_EQ(server.requests.size(), 1u);
    EXPECT_EQ((*server.requests[0])["lastTimestamp"], (*first)["timestamp"]);
    EXPECT_EQ(ParseJson((*server.requests[0])["data"])["Invert"], Value(true));
    // One request has stood for three callers. All of them are told of the failure, but it is
    // reported once, and the save that the last caller asks for in his callback becomes a request
    // of its own.
    server.Answer("{}", false);
    EXPECT_THAT(finished, ElementsAre("first saved", "second failed", "third failed"));
    EXPECT_THAT(server.reports, ElementsAre("savingFailed"));
    ASSERT_EQ(server.requests.size(), 1u);
    server.Answer();
    EXPECT_EQ(finished.back(), "later saved");
}

TEST_F(ProfileTest, SaveAndLoadRoundTrip) {
    LoadAll();
    profile->Settings().controlOption = ControlOption::Gyroscope;
    profile->Settings().avatarOption = AvatarOption::ShowOnlyFlags;
    profile->SetInitialAcceleration({0.1f, 0, -1});
    neighbours.overall.Set("BattlesCount", 4);
    profile->SaveToServer();
    const Value saved = ParseJson((*server.requests[0])["data"]);
    // The number of fields is fixed here, so a field that is added to the save or dropped from it
    // has to be counted in this line too.
    EXPECT_EQ(saved.Size(), 29u);
    // The statistics travel as a text inside the JSON, not as a nested table.
    EXPECT_EQ(saved["OverallBattleStatisticsJson"], Value(R"({"BattlesCount":4})"));

    Value answer = ParseJson(kProfile);
    for (const auto& [key, value] : saved.Members())
        Value(answer["data"]).Set(key, value);
    // These differ from what was sent, so the checks below hold only if the answer is really read
    // back.
    profile->Settings().controlOption = ControlOption::Joystick;
    profile->Settings().avatarOption = AvatarOption::ShowNothing;
    profile->SetInitialAcceleration({});
    server.Answer(WriteJson(Value::Table({{"profile", answer}})));
    EXPECT_EQ(profile->ControlOption(), ControlOption::Gyroscope);
    EXPECT_EQ(profile->AvatarOption(), AvatarOption::ShowOnlyFlags);
    EXPECT_EQ(profile->InitialAcceleration(), Vector3(0.1f, 0, -1));
    EXPECT_EQ(profile->TutorialIndex(), 2);
    // The stored profile has a space after the colon and the saved text has none, so this is the
    // saved one.
    EXPECT_EQ(neighbours.statistics, R"({"BattlesCount":4})");
}

TEST_F(ProfileTest, ChangesOnTwoDevicesAreMerged) {
    int revision = 0;
    // Each call counts the revision up, so that an answer isn't taken for an overtaken one. The
    // changes are merged into the stored profile: nested tables are joined, and null removes a
    // field.
    const auto profileWith = [&](const char* changes) {
        const Value changed =
            ApplyMergePatch(ParseJson(kProfile), Value::Table({{"data", ParseJson(changes)}}));
        return WriteJson(Value::Table({{"revision", ++revision}, {"profile", changed}}));
    };
    const auto save = [&] { return ParseJson((*server.requests.at(0))["data"]); };
    ASSERT_TRUE(LoadOptions());
    profile->Update(ParseJson(profileWith(R"({"Achievements": {"old": true}})")));
    EXPECT_TRUE(server.requests.empty());

    // One change of each sort: a plain value, an added entry, a removed entry, and a count that is
    // kept outside the profile.
    profile->Settings().invert = false;
    profile->AccomplishedTutorials().Set("shop", true);
    profile->SavedAchievements().Remove("old");
    neighbours.overall.Set("BattlesCount", 5);
    profile->SaveToServer();
    // The server has refused it, and so again the next one.
    const char* const others[] = {
        R"({"VoiceDisabled": true, "Achievements": {"old": true}, "CompletedTutorials": {"more": true}})",
        R"({"VoiceDisabled": false, "Achievements": {"old": true, "new": true}, "CompletedTutorials": {"more": true}})"};
    for (const char* other : others) {
        // An answer that brings a profile with other contents leads to a new request, which holds
        // the player's changes on top of that profile.
        server.Answer(profileWith(other));
        ASSERT_EQ(server.requests.size(), 1u);
        // What the player changed wins, what he left alone follows the server, and tables are
        // joined entry by entry: \"shop\" comes from here and \"more\" from the other device.
        EXPECT_EQ(save()["Invert"], Value(false));
        EXPECT_EQ(save()["VoiceDisabled"], ParseJson(other)["VoiceDisabled"]);
        EXPECT_EQ(WriteJson(save()["CompletedTutorials"]),
                  R"({"battle":true,"name":true,"shop":true,"bank":true,"more":true})");
        EXPECT_EQ(neighbours.statistics, R"({"BattlesCount":5})") << "he has fought since";
    }
    // \"old\" stays removed although the server sent it twice, and \"new\", which this device has
    // never seen, is kept.
    EXPECT_EQ(WriteJson(save()["Achievements"]), R"({"new":true})");
    server.Answer();
    EXPECT_TRUE(server.requests.empty());

    // Saved changes are not his latest word.
    profile->Update(ParseJson(
        profileWith(R"({"Invert": true, "OverallBattleStatisticsJson": "{\"BattlesCount\": 6}"})")));
    EXPECT_TRUE(profile->IsInvert());
    EXPECT_EQ(neighbours.statistics, R"({"BattlesCount": 6})");
    neighbours.overall.Set("BattlesCount", 6);

    // An award that he sees on this device doesn't bring back the later ones that he has seen on the other.
    profile->SetWeeklyAwardsSeen(3);
    profile->Update(ParseJson(profileWith(R"({"WeeklyAwardsSeen": 5})")));
    EXPECT_EQ(profile->WeeklyAwardsSeen(), 5);
}

TEST_F(ProfileTest, NothingOfAPlayerReachesTheNextOne) {
    const auto profileOf = [](int id, const char* changes) {
        const Value changed = ApplyMergePatch(ParseJson(kProfile),
                                              Value::Table({{"playerId", id}, {"data", ParseJson(changes)}}));
        // The id serves as the revision too, so the profile of player 78 is newer than that of 77.
        return Value::Table({{"revision", id}, {"profile", changed}});
    };
    ASSERT_TRUE(LoadOptions());
    // The lists of platoons and notifications aren't in kProfile, so the next player's profile
    // doesn't mention them. They still have to be empty afterwards.
    ASSERT_TRUE(profile->Update(profileOf(77, R"({"Platoons": [{"id": 1}], "Notifications": [{"id": 1}]})")));
    ASSERT_TRUE(profile->Clan());
    profile->Settings().invert = false;
    profile->AccomplishedTutorials().Set("shop", true);

    // What can't be read is no change of the player, whatever the order of what follows.
    EXPECT_FALSE(profile->Update(profileOf(78, R"({"Gold": "none"})")));
    EXPECT_EQ(profile->ID(), 77);
    // Revision 78 is accepted although an unreadable profile with the same number came just
    // before. The null entries take \"shop\" and \"bank\" out, so two tutorials are left. A third
    // would be the one that player 77 has done.
    ASSERT_TRUE(
        profile->Update(profileOf(78, R"({"Invert": true, "CompletedTutorials": {"shop": null, "bank": null},
                                                  "ClanInfo": null, "SocialActivity": null})")));
    EXPECT_TRUE(profile->IsInvert());
    EXPECT_EQ(profile->AccomplishedTutorials().Size(), 2u);
    EXPECT_FALSE(profile->Clan());
    EXPECT_THAT(profile->SocialActivity(), IsEmpty());
    EXPECT_THAT(profile->MyPlatoonsObjectList(), IsEmpty());
    EXPECT_THAT(profile->NotificationsList(), IsEmpty());
    // The unsaved changes of player 77 are dropped with him and not sent in the name of 78.
    EXPECT_TRUE(server.requests.empty()) << "there is nothing to save";
    EXPECT_EQ(neighbours.restarts, 1);
}

TEST_F(ProfileTest, AReturnedProfileThatCantBeReadFailsTheSave) {
    LoadAll();
    bool isSaved = true;
    profile->SaveToServer([&](Http::IResponse*, bool success) { isSaved = success; });
    // The transport succeeds, but Update can't read this profile, so Answer calls the failure
    // callback.
    server.Answer(R"({"profile": {"data": {}}})");
    EXPECT_FALSE(isSaved);
    profile->SaveToServer();
    EXPECT_EQ(server.requests.size(), 1u) << "the next one is not held up";
}

TEST_F(ProfileTest, AResponseThatWasOvertakenUndoesNothing) {
    LoadAll();
    EXPECT_EQ(neighbours.restarts, 0);
    const Value login =
        Value::Table({{"revision", 9}, {"profile", With(ParseJson(kProfile), "playerId", 78)}});
    EXPECT_TRUE(profile->Update(login));
    // Revision 8 is behind 9. Update still returns true, since an overtaken answer is no error,
    // but the gold stays at 50.
    EXPECT_TRUE(profile->Update(ParseJson(R"({"revision": 8, "profileChanges": {"Gold": 3}})")));
    EXPECT_EQ(profile->ID(), 78);
    EXPECT_EQ(neighbours.restarts, 1) << "the hangar shows the other player's friends and chat";
    EXPECT_EQ(profile->Gold(), 50);
    // Revisions may leave gaps: 11 follows 9 and is applied.
    EXPECT_TRUE(profile->Update(ParseJson(R"({"revision": 11, "profileChanges": {"Gold": 7}})")));
    EXPECT_EQ(profile->Gold(), 7);
    EXPECT_EQ(profile->Revision(), 11);
}

TEST_F(ProfileTest, SavesOnceAfterSeveralLostResponses) {
    LoadAll();
    profile->SaveSoon();
    Pass(11);
    EXPECT_EQ(server.requests.size(), 0u) << "it has come from no server yet";
    profile->Update(ParseJson(R"({"revision": 1})"));
    // Two calls lead to one request, and it holds the change made after them, because the data is
    // collected only when the time is up.
    profile->SaveSoon();
    profile->SaveSoon();
    profile->Settings().invert = true;
    Pass(11);
    ASSERT_EQ(server.requests.size(), 1u);
    EXPECT_TRUE(ParseJson((*server.requests[0])["data"])["Invert"].ToBool());
}

TEST_F(ProfileTest, ANewPlayerStartsWithTheDefaults) {
    Preferences::Current().SetText("GUID_Europe", "device 9");
    profile->SetIsPlayerVIP(true);
    // The task is kept in a variable so that it can be asked whether it is done. Loading goes on
    // only while Pass steps the world.
    const Task<> loaded = profile->Load();
    Pass(0.5);
    ASSERT_TRUE(loaded.IsDone());
    EXPECT_EQ(profile->AppGuid(), "device 9");
    EXPECT_EQ(profile->Silver(), 5000);
    EXPECT_EQ(profile->MaxFuel(), 10);
    // The status set before the load is reset like the other fields.
    EXPECT_FALSE(profile->IsPlayerVIP());
    EXPECT_TRUE(profile->IsBattleTutorial() && profile->CurrentVehicleHasDoubleExp());
    EXPECT_EQ(profile->RouletteParams().At("attempts"), 0);
}

TEST_F(ProfileTest, DiscountsIgnoreOwnedItems) {
    LoadAll();
    EXPECT_FALSE(profile->IsSaleGoing());
    // Changes the entry of the catalogue itself, so the discounts of the steps below add up. The
    // end lies far in the future, so none runs out during the test.
    const auto reduce = [](EntityData& item, int percent) {
        DiscountInfo discount;
        discount.endTime = 1e12;
        discount.val = percent;
        item.SetDiscount(discount);
    };
    // Vehicle 1 is the player's own, so its 60 percent don't count. Of the other two the larger
    // discount is shown.
    reduce(*GameData::vehicleInfos.At(1), 60);
    EXPECT_EQ(profile->MaxVehicleDiscount(), "");
    reduce(*GameData::vehicleInfos.At(6), 10);
    reduce(*GameData::vehicleInfos.At(15), 35);
    EXPECT_EQ(profile->MaxVehicleDiscount(), "35%");
    // Pattern 5 is on the player's vehicle already, so it starts no sale, while pattern 8 does.
    reduce(*GameData::patternInfos.At(5), 20);
    EXPECT_FALSE(profile->IsPatternSaleGoing());
    reduce(*GameData::patternInfos.At(8), 20);
    EXPECT_TRUE(profile->IsPatternSaleGoing() && profile->IsSaleGoing());
    EXPECT_EQ(profile->MaxDecalDiscount(), "");
}
