#pragma once

#include <functional>
#include <string_view>

#include "engine/base/Enum.h"

/// Modal messages, shown above everything else, one at a time.
class IMessageBox {
public:
    /// Question has Yes and No, Hard no button, the others have OK.
    ENGINE_NESTED_ENUM(Type, Question = 0, Info = 1, Hard = 2, Critical = 3)
    ENGINE_NESTED_ENUM(Answer, Uncertain = 0, No = 1, Yes = 2)

    virtual ~IMessageBox() = default;
    /// The callback runs when the player has pressed a button.
    virtual void Show(Type type, std::string_view text, std::function<void(Answer)> answered = {}) = 0;
};
