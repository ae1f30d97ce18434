#pragma once

#include "game/ui/widgets/ObjectList.h"

/// Shows one of several backgrounds, by name.
class BgChanger : public engine::Component {
    ENGINE_CLASS(BgChanger)
public:
    struct BgTypePair {
        ENGINE_RECORD(BgTypePair)
        std::string type;
        ObjectList bgComponents;
    };

    /// An unknown name shows the first one.
    void SetBg(std::string bgType);

private:
    std::vector<BgTypePair> bgTypeList;
};
