// Validation of player and clan names.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/Value.h"

struct Nick {
    std::string shown;  // with single spaces
    std::string key;    // case-folded; unique among players
};

/// None when it is too short or too long, has invisible characters or markup, or is rude.
/// Rude: {"anywhere": [...], "words": [...]}, in lower case; the latter are harmless as a part of longer words.
std::optional<Nick> ReadNick(std::string_view wanted, const engine::Value& rude);
