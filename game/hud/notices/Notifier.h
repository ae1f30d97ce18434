#pragma once

#include <map>
#include <string>
#include <string_view>

#include "game/app/Dispatcher.h"
#include "game/audio/SoundEnums.h"
#include "game/hud/Widgets.h"
#include "game/model/records/BonusType.h"

class AudioDispatcher;

/// The toast that announces a pick-up or a kill. A new notice replaces the one on screen.
class Notifier : public engine::Component {
    ENGINE_CLASS(Notifier)
public:
    struct BonusData {
        ENGINE_RECORD(BonusData)
        bool HasAdditionalColor() const { return additionalColor != engine::Color::Clear(); }

        std::string name;
        engine::TextKey locKey;
        std::shared_ptr<engine::Sprite> sprite;
        engine::Color additionalColor = engine::Color::Clear();
    };

    /// An amount below 1 is not shown. A type or name without an entry is a logged error.
    void ShowBonus(BonusType bonusType, int amount);
    void ShowBonus(std::string_view bonusName, int amount, const std::vector<std::string>& locParameters);
    /// While the score table is open there is only the sound.
    void ShowBonus(std::string_view bonusName, std::shared_ptr<engine::Sprite> sprite, std::string text,
                   int amount, UIBattleSoundEnum sound);
    void ShowOutOfMapNotify(bool show);

protected:
    void OnCreate() override;

private:
    void ShowEntry(std::string_view bonusName, int amount, const std::vector<std::string>& locParameters,
                   UIBattleSoundEnum sound);
    void SetBonusVisible(bool visible);
    engine::Routine Disappear();
    void OnWindowChangeVisibility(EventId, EventInfo* info);

    engine::Handle<engine::UIImage> notifyImage;
    engine::Handle<engine::Label> notifyText;
    std::vector<engine::Handle<engine::UIImage>> notifyAdditionalImages;
    engine::Handle<engine::SceneObject> notifyOutOfMap;
    engine::Handle<TweenBase> dissapearTween;
    float hideDelay = 2;  // seconds
    std::vector<BonusData> bonusesData;

    AudioDispatcher* audioDispatcher = nullptr;
    Dispatcher::Subscriptions subscriptions;
    std::map<std::string, BonusData, std::less<>> bonusesDataDic;
};
