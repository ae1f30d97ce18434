#pragma once

#include "engine/interface/Layout.h"

/// Has its size as soon as it is enabled, not only with the frame's layout.
class ImmediateContentSizeFitter : public engine::ContentFitter {
    ENGINE_CLASS(ImmediateContentSizeFitter)
protected:
    void OnEnable() override;
};
