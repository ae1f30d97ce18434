// Remembers the open quests between runs, to report those that have expired with their reward untaken.
#pragma once

#include <cstdint>
#include <map>
#include <string>

class IProfile;
class QuestsProfileDataModel;

namespace AnalyticsData {

inline constexpr std::string_view AnalyticsQuestsKey = "AnalyticsQuestsKey";  // in the preferences
inline constexpr int kAllQuestsSlot = -1;

struct StoredQuest {
    std::int64_t expirationTime = 0;
    std::string text;  // "PlayDeathmatch 3", or "All"
};

/// Reports each stored quest whose slot now holds a later one, then stores the present state.
void QuestsSync(const QuestsProfileDataModel& questsModel, const IProfile& profile);
void QuestsSave(const QuestsProfileDataModel& questsModel);
/// By slot; empty when nothing readable is stored.
std::map<int, StoredQuest> QuestsLoad();

}  // namespace AnalyticsData
