// Tags in rich text: <color=#FFCC00>, <link="https://...">, <b> and <size=1.5>, each closed by </color> and
// so on. Everything else, including invalid tags, is shown literally.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Text.h"

namespace engine {

/// How the characters from `begin` to the next span look.
struct TextSpan {
    int begin = 0;
    std::optional<Color32> color;  // else the label's
    bool bold = false;
    float size = 1;  // times the label's
    int link = -1;   // which of the text's links this is
    friend bool operator==(const TextSpan&, const TextSpan&) = default;
};

/// Characters are counted in UTF-16 units everywhere.
struct RichText {
    std::u16string text;  // without the tags
    std::vector<TextSpan> spans;
    std::vector<std::string> links;  // their addresses
};
RichText ParseMarkup(std::string_view text);

/// The same text for a rich label that shows it literally: for names and words of other players.
std::string EscapeMarkup(std::string_view text);

}  // namespace engine
