#pragma once

#include "engine/interface/Layout.h"

/// Fits its size as soon as it is enabled, without waiting for the layout pass.
class ImmediateContentSizeFitter : public engine::ContentFitter {
    ENGINE_CLASS(ImmediateContentSizeFitter)
protected:
    void OnEnable() override;
};
