/*
 * Reads an asset's id from the digits that end its name: "camo_12" gives 12.
 */
#include "game/hangar/PatternOptionsAsset.h"

#include <charconv>

ENGINE_MEMBERS(PatternOptionsAsset, engine::Asset) {}

int PatternOptionsAsset::ParsedId() const {
    const std::string_view name = Name();
    // With no other character, npos + 1 wraps to 0 and the whole name is taken.
    const std::string_view digits = name.substr(name.find_last_not_of("0123456789") + 1);
    int id = 0;
    if (std::from_chars(digits.data(), digits.data() + digits.size(), id).ec != std::errc())
        throw engine::Error(Path() + " has no id in its name");
    return id;
}
