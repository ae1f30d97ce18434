// Shader keywords: preprocessor symbols that select a variant of a shader.
#pragma once

#include <cstdint>
#include <string_view>

namespace engine {

/// One bit for each keyword in the whole game.
using KeywordSet = std::uint64_t;

/// An interned keyword. Look it up once:
///     static const Keyword kFog("_FOG_CUBEMAP");
class Keyword {
public:
    /// Throws when it would be the 65th.
    explicit Keyword(std::string_view name);

    KeywordSet Bit() const { return bit; }
    void SetIn(KeywordSet& set, bool on) const { set = on ? set | bit : set & ~bit; }

private:
    KeywordSet bit;
};

}  // namespace engine
