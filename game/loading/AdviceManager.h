#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"

/// What the player reads while a scene loads.
class AdviceManager : public engine::Component {
    ENGINE_CLASS(AdviceManager)
public:
    /// Empty, with a logged error, when there is none.
    std::string GetRandomAdvice() const;

private:
    std::vector<int> advices;  // numbers of texts, advice_3
};
