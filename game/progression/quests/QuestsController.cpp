/*
 * Server data reaches the models through processors subscribed in Initialize: the options set the
 * reward for all quests, while the profile data and its later changes share one handler. That
 * handler updates the current quests in place when they match, and replaces the list when they do
 * not. Claims go out over HTTP and are reported to analytics on success. Separately, the hashes of
 * the quests pass through a preferences item, and comparing them by slot gives the number of new
 * quests.
 */
#include "game/progression/quests/QuestsController.h"

#include "engine/base/Json.h"
#include "game/app/preferences/IPlayerPrefsController.h"
#include "game/model/IServerDataSource.h"
#include "game/progression/quests/QuestAnalytics.h"
#include "game/progression/quests/QuestsOptionsModel.h"
#include "game/progression/quests/QuestsProfileDataModel.h"
#include "game/server/ShowError.h"
#include "game/ui/localization/Localizer.h"
#include "game/util/CollectionExtensions.h"
#include "game/util/Conversion.h"

using CollectionExtensions::Extract;
using engine::Value;

namespace {

using Hashes = std::vector<std::string>;

// The order of the list is kept, because GetNewQuestsNumber compares the hashes by position.
Hashes HashesOf(const QuestsProfileDataModel& model) {
    Hashes hashes;
    for (const auto& quest : model.Quests())
        hashes.push_back(std::to_string(quest->GetHashCode()));
    return hashes;
}

std::string WriteHashes(const Hashes& hashes) {
    Value list = Value::List();
    for (const std::string& hash : hashes)
        list.Add(hash);
    return engine::WriteJson(list);
}

/// Empty for anything but a list, so that all quests count as new.
Hashes ReadHashes(const std::string& stored) {
    Hashes hashes;
    try {
        const Value list = engine::ParseJson(stored);
        for (const Value& hash : list.Items())
            hashes.push_back(ToText(hash));
    } catch (const engine::Error&) {
    }
    return hashes;
}

}  // namespace

QuestsController::QuestsController(QuestsProfileDataModel& questsProfileDataModel,
                                   QuestsOptionsModel& questsOptionsModel,
                                   IServerDataSource& serverDataSource, IProfile& profile,
                                   IPlayerPrefsController& playerPrefsController, Http::IManager& http,
                                   IMessageBox& messageBox)
    : questsProfileDataModel(questsProfileDataModel),
      questsOptionsModel(questsOptionsModel),
      serverDataSource(serverDataSource),
      profile(profile),
      playerPrefsController(playerPrefsController),
      http(http),
      messageBox(messageBox) {}

void QuestsController::Initialize() {
    // Not with the autosaved items: only the player's look at the quests makes them seen.
    playerPrefsController.AddItem<Hashes, std::string>(
        SAVED_QUEST_HASHES_KEY, false, [this] { return HashesOf(questsProfileDataModel); }, WriteHashes,
        [this](const Hashes& stored) { questHashes = stored; }, ReadHashes);
    serverDataSource.GameServerDataProcessor().Subscribe({this, &QuestsController::ProcessServerData});
    serverDataSource.ProfileServerDataProcessor().Subscribe({this, &QuestsController::ProcessProfileData});
    serverDataSource.ProfileServerChangesProcessor().Subscribe({this, &QuestsController::ProcessProfileData});
}

void QuestsController::Dispose() {
    // The item's callbacks capture this controller, so it must be removed before the controller
    // goes away.
    playerPrefsController.DeleteItem(SAVED_QUEST_HASHES_KEY);
    serverDataSource.GameServerDataProcessor().Unsubscribe({this, &QuestsController::ProcessServerData});
    serverDataSource.ProfileServerDataProcessor().Unsubscribe({this, &QuestsController::ProcessProfileData});
    serverDataSource.ProfileServerChangesProcessor().Unsubscribe(
        {this, &QuestsController::ProcessProfileData});
}

void QuestsController::ProcessServerData(Value& options) {
    const Value& section = options[TASKS_ROOT_JSONSTRING];
    // A missing section passes without a report, but a section without "Reward" is reported. In
    // both cases the model gets a default price.
    if (section.IsTable() && !section.Has("Reward")) CollectionExtensions::ReportMissing("Reward");
    questsOptionsModel.InitializeParameters(
        section["Reward"].IsTable() ? VQ::Price::FromDictionary(section["Reward"]) : VQ::Price());
}

void QuestsController::ProcessProfileData(Value& data) {
    const Value& section = data[TASKS_ROOT_JSONSTRING];
    // Data without this section, such as a change to other parts of the profile, leaves the quests
    // as they are.
    if (!section.IsTable()) return;
    std::int64_t expirationTime = 0;
    bool isRewardReceived = false;
    Extract(section, "expirationTime", expirationTime);
    Extract(section, "isRewardReceived", isRewardReceived);
    if (!section.Has("tasks")) CollectionExtensions::ReportMissing("tasks");

    const QuestsProfileDataModel::List& current = questsProfileDataModel.Quests();
    QuestsProfileDataModel::List received;
    bool isAnotherDay = false;
    for (const Value& task : section["tasks"].Items()) {
        const std::size_t slot = received.size();
        const QuestModel& quest =
            *received.emplace_back(std::make_shared<QuestModel>(task, static_cast<int>(slot)));
        // Once one slot differs, the flag stays set for the rest. The size test comes first to
        // protect the index, and it makes the first load, with no current quests, count as another
        // day. A shorter list whose entries all match updates those slots and keeps the others.
        isAnotherDay = isAnotherDay || slot >= current.size() || !quest.Equals(*current[slot]);
        if (isAnotherDay) continue;
        // The existing quest objects are updated rather than replaced, so whoever holds them keeps
        // seeing the current values.
        current[slot]->SetProgress(quest.Progress());
        current[slot]->SetIsRewardReceived(quest.IsRewardReceived());
        // This looks at the state and not at a change, so a quest that was already complete raises
        // the event again with the next matching data.
        if (quest.IsComplete()) QuestStatusChanged();
    }
    if (isAnotherDay)
        questsProfileDataModel.InitializeParameters(expirationTime, isRewardReceived, std::move(received));
    else
        questsProfileDataModel.SetIsRewardForAllQuestsReceived(isRewardReceived);
}

void QuestsController::ReceiveQuestReward(std::optional<int> slotId, std::function<void()> successCallback) {
    auto request = http.CreateRequest(kClaimPath);
    if (slotId) request->Form().Add("slot", std::to_string(*slotId));
    http.StartAsyncRequest(
        request,
        [self = engine::Handle(this), slotId, successCallback](Http::IResponse&) {
            // The handle tells whether the controller still exists when the answer arrives. The
            // report is skipped if it does not, but the caller's callback runs either way.
            if (self)
                ReportQuestReward(self->questsProfileDataModel, self->questsOptionsModel, self->profile,
                                  slotId, AppMetricaWrapper::Events::OtherEvent);
            if (successCallback) successCallback();
        },
        [self = engine::Handle(this),
         day = questsProfileDataModel.ExpirationTime()](Http::IResponse& response) {
            if (!self) return;
            if (self->questsProfileDataModel.ExpirationTime() != day)
                self->messageBox.Show(IMessageBox::Type::Info, Localizer::GetText("msgQuestExpired"));
            else
                Http::ShowErrorUnlessExplained(response, self->http, self->messageBox);
        });
}

int QuestsController::GetNewQuestsNumber(const QuestsProfileDataModel& model) const {
    int count = 0;
    // Stored hashes 7 and 12 against current ones 7, 15 and 20 give 2: slot 1 differs and slot 2
    // has no stored hash. With nothing loaded, all quests count as new.
    for (std::size_t slot = 0; slot < model.Quests().size(); ++slot)
        count += slot >= questHashes.size() ||
                 questHashes[slot] != std::to_string(model.Quests()[slot]->GetHashCode());
    return count;
}

void QuestsController::SaveQuestHashes() {
    // Initialize must have registered the item. Saving does not assign questHashes here, so the
    // count of new quests stays the same until the next load.
    playerPrefsController.Item(SAVED_QUEST_HASHES_KEY).SaveToPrefs();
}
void QuestsController::LoadQuestHashes() {
    playerPrefsController.Item(SAVED_QUEST_HASHES_KEY).LoadFromPrefs();
}
