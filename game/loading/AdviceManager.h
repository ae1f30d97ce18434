#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"

/// The tips shown on the loading screen.
class AdviceManager : public engine::Component {
    ENGINE_CLASS(AdviceManager)
public:
    /// Empty, with a logged error, when there is none.
    std::string GetRandomAdvice() const;

private:
    /// 3 stands for the key advice_3 or, where the player has a keyboard, adviceKey_3 if there is one.
    std::vector<int> advices;
};
