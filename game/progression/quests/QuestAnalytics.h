#pragma once

#include <optional>

#include "game/services/analytics/AppMetricaWrapper.h"

class IProfile;
class QuestsOptionsModel;
class QuestsProfileDataModel;

/// Reports a claimed reward to both analytics services: that of the quest in the slot, else the one for all quests.
void ReportQuestReward(const QuestsProfileDataModel& day, const QuestsOptionsModel& options,
                       const IProfile& profile, std::optional<int> slotId, AppMetricaWrapper::Events kind);
