#pragma once

#include <set>

#include "engine/base/ActionList.h"
#include "engine/scene/Component.h"
#include "game/audio/SoundEnums.h"
#include "game/model/Price.h"

class AudioDispatcher;
class IMessageBox;
class IProfile;
class ISocialSettings;
class Leagues;
class TweenBase;
namespace Http {
class IManager;
class IResponse;
}  // namespace Http
namespace engine {
class Label;
class Sprite;
class UIImage;
}  // namespace engine

/// The window that hands out every waiting award, one after the other: the gold kit, bought kits, a new league, and gold,
/// silver and fuel for each new level. An award whose claim fails stays with the server and is offered again on the next
/// visit to the hangar.
class LevelUpAward : public engine::Component {
    ENGINE_CLASS(LevelUpAward)
public:
    ENGINE_NESTED_ENUM(Award, GoldKit = 0, Gold = 1, Silver = 2, Fuel = 3, Pro = 4, League = 5)
    struct AwardData {
        ENGINE_RECORD(AwardData)
        Award award = Award::Gold;
        std::shared_ptr<engine::Sprite> sprite;
        std::string locKey;  // of the header; its parameter is the new level or league
        UIHangarSoundEnum sound = UIHangarSoundEnum::Award;
    };

    void OnOKButtonClick();
    engine::ActionList<> onAllAwardsRecieved;

protected:
    void OnEnable() override { Refresh(); }

private:
    void Refresh();
    void ShowNextLevel();
    void Show(Award award, const std::string& value, const std::string& headerParameter = {});
    void ShowMoney(Award award, const VQ::Price& price, const std::string& headerParameter = {});
    void Claim(std::string_view path, const std::string& itemId = {});
    void OnClaimed(const Http::IResponse& response);
    const AwardData& RowOf(Award award) const;
    void PlaySound() const;

    engine::Handle<engine::UIImage> imgAward;
    engine::Handle<engine::Label> levelUpAwardValue, lblHeader;
    engine::Handle<TweenBase> counter;  // counts up to the value
    std::vector<AwardData> awardData;

    Award currentAward = Award::Gold;
    int level = 0, silverAward = 0, goldAward = 0;
    bool isSaving = false;
    std::string currentProKitId;
    std::set<Award> postponed;  // kinds whose claim has failed

    IProfile* profile = nullptr;
    ISocialSettings* socialSettings = nullptr;
    Leagues* leagues = nullptr;
    AudioDispatcher* audioDispatcher = nullptr;
    Http::IManager* http = nullptr;
    IMessageBox* messageBox = nullptr;
};
