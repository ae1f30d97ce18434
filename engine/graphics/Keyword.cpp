/*
 * Gives each new keyword name the next free bit of a 64-bit set, and a known name the bit it
 * already has.
 */
#include "engine/graphics/Keyword.h"

#include <map>
#include <string>

#include "engine/base/Object.h"

namespace engine {

Keyword::Keyword(std::string_view name) {
    static auto& bits = *new std::map<std::string, KeywordSet, std::less<>>;
    auto known = bits.find(name);
    if (known == bits.end()) {
        if (bits.size() == 64) throw Error("too many shader keywords: " + std::string(name));
        // The size before insertion is the bit's index: the first three names get 1, 2 and 4.
        known = bits.emplace(name, KeywordSet{1} << bits.size()).first;
    }
    bit = known->second;
}

}  // namespace engine
