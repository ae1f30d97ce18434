#pragma once

#include "engine/base/OrderedMap.h"
#include "engine/services/Lifecycle.h"
#include "game/app/Dispatcher.h"
#include "game/app/EventInfo.h"
#include "game/app/preferences/IPlayerPrefsController.h"

/// Backed by the device's preferences. Loads all items at startup and later ones on registration; saves the autosave
/// items when a battle begins and on exit.
class PlayerPrefsController : public IPlayerPrefsController,
                              public engine::Initializable,
                              public engine::Disposable {
public:
    IPlayerPrefsItem& Item(std::string_view key) override;
    void DeletePrefs(std::string_view key) override;
    void DeleteItem(std::string_view key) override;

    void Initialize() override;
    void Dispose() override;

protected:
    void Set(std::string_view key, const PrefsValue& value) override;
    void Flush() override;
    PrefsValue Load(std::string_view key, const PrefsValue& defaultValue) override;
    void Add(std::string_view key, std::shared_ptr<IPlayerPrefsItem> item) override;

private:
    static void LoadItem(std::string_view key, IPlayerPrefsItem& item);
    void SaveAll();
    void OnWentToBattle(EventId, EventInfo*) { SaveAll(); }

    engine::OrderedMap<std::string, std::shared_ptr<IPlayerPrefsItem>> playerPrefsItems;
    bool isStarted = false;
    Dispatcher::Subscriptions subscriptions;
};
