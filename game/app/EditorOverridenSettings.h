#pragma once

#include "engine/content/Asset.h"

/// Makes the phone build behave like another platform on a machine that is no touch device.
class EditorOverridenSettings : public engine::Asset {
    ENGINE_CLASS(EditorOverridenSettings)
public:
    bool OverridePlatform() const { return overridePlatform; }
    bool IsMobilePlatform() const { return isMobilePlatform; }

private:
    bool overridePlatform = false;
    bool isMobilePlatform = true;
};
