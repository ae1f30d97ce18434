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
    std::vector<int> advices;  // 3 stands for the key advice_3
};
