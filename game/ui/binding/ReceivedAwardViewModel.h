/*
 * Holds a received award's sprite, text and header as properties whose setters store and notify
 * only when the value differs from the current one.
 */
#pragma once

#include "game/ui/binding/SpriteEntity.h"
#include "game/ui/binding/ViewModelBase.h"

/// The popup for a received reward.
class ReceivedAwardViewModel : public ViewModelBase {
    ENGINE_CLASS(ReceivedAwardViewModel)
public:
    // Localization key whose text replaces an empty header in the constructor.
    static constexpr const char* RECEIVED_LOC_KEY = "lblReceived";

    /// Without a header it uses the default one.
    ReceivedAwardViewModel(SpriteEntity awardSprite, std::string awardText, std::string header = {});

    const SpriteEntity& AwardSprite() const { return awardSprite; }
    // The name passed to Set must equal the registered property's name, since listeners are found
    // by comparing the two.
    void SetAwardSprite(SpriteEntity sprite) { Set(awardSprite, std::move(sprite), "AwardSprite"); }
    const std::string& AwardText() const { return awardText; }
    void SetAwardText(std::string text) { Set(awardText, std::move(text), "AwardText"); }
    const std::string& Header() const { return header; }
    void SetHeader(std::string text) { Set(header, std::move(text), "Header"); }

private:
    SpriteEntity awardSprite;
    std::string awardText, header;
};
