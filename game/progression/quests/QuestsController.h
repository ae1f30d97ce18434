/*
 * The controller stands between the server's quest data, the two quest models and the preferences,
 * and keeps no quests of its own beyond the hashes last loaded. Initialize must run before hashes
 * are saved or loaded, and Dispose undoes its registrations.
 */
#pragma once

#include <string>
#include <vector>

#include "engine/base/Value.h"
#include "engine/services/Lifecycle.h"
#include "game/progression/quests/IQuestsController.h"

class IMessageBox;
class IPlayerPrefsController;
class IProfile;
class IServerDataSource;
class QuestsOptionsModel;
namespace Http {
class IManager;
}

class QuestsController : public engine::Object,
                         public IQuestsController,
                         public engine::Initializable,
                         public engine::Disposable {
public:
    // The first names the section in both the game options and the profile data. The second is the
    // preferences key, and changing it would make hashes stored under the old one unreachable.
    static constexpr const char *TASKS_ROOT_JSONSTRING = "DailyTasks",
                                *SAVED_QUEST_HASHES_KEY = "QuestHashes";

    QuestsController(QuestsProfileDataModel& questsProfileDataModel, QuestsOptionsModel& questsOptionsModel,
                     IServerDataSource& serverDataSource, IProfile& profile,
                     IPlayerPrefsController& playerPrefsController, Http::IManager& http,
                     IMessageBox& messageBox);
    void Initialize() override;
    void Dispose() override;

    void ReceiveQuestReward(std::optional<int> slotId, std::function<void()> successCallback) override;
    int GetNewQuestsNumber(const QuestsProfileDataModel& model) const override;
    void SaveQuestHashes() override;
    void LoadQuestHashes() override;

private:
    void ProcessServerData(engine::Value& options);
    void ProcessProfileData(engine::Value& data);

    // These are references that the controller does not own, so they must outlive it.
    QuestsProfileDataModel& questsProfileDataModel;
    QuestsOptionsModel& questsOptionsModel;
    IServerDataSource& serverDataSource;
    IProfile& profile;
    IPlayerPrefsController& playerPrefsController;
    Http::IManager& http;
    IMessageBox& messageBox;
    // Decimal texts of QuestModel::GetHashCode, assigned when the preferences item is loaded.
    // There may be fewer of them than quests.
    std::vector<std::string> questHashes;  // by slot
};
