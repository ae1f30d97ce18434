// UNBUILT: there is no service client yet, so reports are dropped.
#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/ports/IAppMetricaWrapper.h"
#include "game/util/EnumExtensions.h"

/// Reports path-shaped events to the second analytics service:
///     AppMetricaWrapper::ReportEvent(Events::Buying).Next(ParameterLevel1::InGame).Next("Fuel").Send();
class AppMetricaWrapper : public engine::Component, public IAppMetricaWrapper {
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
        /// "Vehicle ID 12" after "Vehicle".
        ReportEventData& NextId(int id);
        ReportEventData& AddLevelInValue() { return *this; }
        ReportEventData& AddVehicleIdInValue() { return *this; }
        void Send() const {}

    private:
        std::string eventName;
        std::vector<std::string> path;
    };

    static ReportEventData ReportEvent(Events kind) { return ReportEventData(kind); }
    void ReportUserProfile() override {}
    void ReportEvent(std::string_view, std::initializer_list<std::string_view>) override {}
};
