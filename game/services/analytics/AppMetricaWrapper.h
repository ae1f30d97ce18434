#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Value.h"
#include "engine/scene/Component.h"
#include "game/ports/IAppMetricaWrapper.h"
#include "game/util/EnumExtensions.h"

class IAppMetricaClient;
class IProfile;
namespace Http {
class IManager;
}

/// Reports path-shaped events, the player's attributes, exceptions and crashes to the second analytics service:
///     AppMetricaWrapper::ReportEvent(Events::Buying).Next(ParameterLevel1::InGame).Next("Fuel").Send();
/// The first component with an API key sets the client up and any other removes itself. Earlier reports are dropped.
class AppMetricaWrapper : public engine::Component {
    ENGINE_CLASS(AppMetricaWrapper)
public:
    // clang-format off
    ENGINE_NESTED_ENUM(Events, Buying, Completion, Visit, BattleEvent, OtherEvent)
    ENGINE_NESTED_ENUM(ParameterLevel1,
        NoData, Real, InGame, Quest, BattleLesson, Tutorial, TeamMode, ChooseServer, FortuneWheel, DailyBonus,
        SocialPost, RewardedVideo, EnterName, NicknameChanging, RateThisGame)
    ENGINE_NESTED_ENUM(ParameterLevel2,
        Camouflage, Consumable, ConsumableKit, Crew, CrewUpgrade, CrewUpgradeDelivery, Decoration, Fuel,
        GameProlongation, NicknameChanging, RespawnBonus, RespawnHasten, Sticker, Vehicle, VIPAccount, Module,
        ModuleDelivery, JoinBattle, LeaveBattle, PickedUpBonus, ConsumableUsage, NewRecord, NewRecordExperience,
        AfterBattle, All, Id)
    // clang-format on

    /// One report while it is being built; calls chain.
    class ReportEventData {
    public:
        explicit ReportEventData(Events kind) : eventName(EnumExtensions::ToFriendlyString(kind)) {}

        template <engine::NamedEnum E>
        ReportEventData& Next(E value) {
            return Next(EnumExtensions::ToFriendlyString(value));
        }
        /// An empty text is skipped.
        ReportEventData& Next(std::string_view text);
        ReportEventData& Next(std::same_as<bool> auto flag) { return Next(flag ? "True" : "False"); }
        /// "Vehicle ID 12" after "Vehicle".
        ReportEventData& NextId(int id);

        // Values belong to the last item of the path.
        ReportEventData& AddLevelInValue();
        ReportEventData& AddVehicleIdInValue();
        ReportEventData& AddValues(const std::vector<std::string>& texts);

        /// The path A, B, C is sent as {A: {B: C}}, and with values as {A: {B: {C: [values]}}}.
        void Send() const;

    private:
        std::string eventName;
        std::vector<std::string> path, values;
    };

    static bool InstanceIsNull() { return !wrapperInstance; }
    static ReportEventData ReportEvent(Events kind) { return ReportEventData(kind); }

    // --- The player's attributes
    /// Id, server, level, VIP, vehicle and crew.
    static void ReportUserProfile();
    /// Adds those to the table `update`, without reporting it.
    static void ReportUserProfile(engine::Value update);
    /// Those, and the tutorials' attributes as they are before any.
    static void ReportUserProfileDefault();
    static void ReportUserProfileBattleLessons(engine::NamedEnum auto lesson) {
        ReportAttribute(UP_BATTLE_LESSON, EnumExtensions::ToFriendlyString(lesson));
    }
    static void ReportUserProfileSkipBattleLessons() { ReportAttribute(UP_SKIP_BATTLE_LESSON, true); }
    static void ReportUserProfileTutorial(engine::NamedEnum auto tutorial) {
        ReportAttribute(UP_TUTORIAL, EnumExtensions::ToFriendlyString(tutorial));
    }
    static void ReportUserProfileVehicle();
    static void ReportUserProfileCrew();

    std::string apiKey;  // the setting "appmetrica_api_key" takes precedence
    bool ExceptionsReporting = true;
    std::uint32_t SessionTimeoutSec = 10;
    bool Logs = true;
    bool HandleFirstActivationAsUpdate = false;
    bool StatisticsSending = true;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnStart() override;

private:
    static constexpr std::string_view UP_BATTLE_LESSON = "09. Battle Lesson",
                                      UP_SKIP_BATTLE_LESSON = "10. Skip Battle Lesson",
                                      UP_TUTORIAL = "11. Tutorial";

    static void ReportAttribute(std::string_view name, engine::Value value);
    void ReportEarlierCrashes();
    void OnLog(engine::LogLevel level, std::string_view text);

    inline static engine::Handle<AppMetricaWrapper> wrapperInstance;
    IAppMetricaClient* client = nullptr;
    IProfile* profile = nullptr;
    Http::IManager* http = nullptr;
};

/// The wrapper's static operations, for the layers below the features.
class AppMetricaPort : public IAppMetricaWrapper {
public:
    void ReportUserProfile() override { AppMetricaWrapper::ReportUserProfile(); }
};
