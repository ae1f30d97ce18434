#pragma once

#include "engine/interface/Label.h"
#include "engine/interface/UIImage.h"
#include "game/model/records/RoulettItemInfo.h"

class BgChanger;

/// One sector of the wheel. It is under the pointer when it is turned by kSectorAngle in all.
class RouletteItem : public engine::Component {
    ENGINE_CLASS(RouletteItem)
public:
    static constexpr float kSectorAngle = 60;

    /// `sprite` is null when no atlas has the prize's.
    void Initialize(const RoulettItemInfo& info, const std::shared_ptr<engine::Sprite>& sprite);
    const RoulettItemInfo& Data() const { return data; }
    float AngleOffset() const { return static_cast<float>(data.sector - 1) * kSectorAngle; }
    /// How far the wheel has turned when this is under the pointer.
    float CirclePos() const { return 360 - AngleOffset(); }

protected:
    void OnLateFrame() override;

private:
    void ShowAmount() { lblAmount->SetText(data.entity->Text()); }

    engine::Handle<engine::UIImage> image;
    engine::Handle<engine::Label> lblAmount;
    engine::Handle<engine::SceneObject> upright;  // holds both; it stays level while the wheel turns
    engine::Handle<BgChanger> bgChanger;
    RoulettItemInfo data;
};
