// What players may call themselves.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Value.h"

struct Nick {
    std::string shown;  // with single spaces
    std::string key;    // the same for names that others could take for each other
};

/// None when it is too short or too long, holds what can't be seen or would change the look of texts, or is rude.
/// Rude: {"anywhere": [...], "words": [...]}, in small letters; the latter are harmless as a part of longer words.
std::optional<Nick> ReadNick(std::string_view wanted, const engine::Value& rude);
