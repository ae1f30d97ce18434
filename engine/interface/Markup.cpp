/*
 * Turns tagged UTF-8 text into plain UTF-16 text plus style spans and link addresses. Parse scans
 * for tags, copies the text between them and lets Apply change the current style; a stack of open
 * tags restores the former style on closing. EscapeMarkup is the inverse for literal text.
 */
#include "engine/interface/Markup.h"

#include <charconv>

#include "engine/base/ColorText.h"

namespace engine {
namespace {

// A lone quote is kept, since a pair needs two characters.
std::string_view Unquoted(std::string_view text) {
    if (text.size() >= 2 && text.front() == '"' && text.back() == '"') return text.substr(1, text.size() - 2);
    return text;
}

/// The style before each tag that is still open.
struct OpenTag {
    // A view into the text being parsed, which must therefore live until Parse returns.
    std::string_view name;
    TextSpan before;
};

class Parser {
public:
    RichText Parse(std::string_view text) {
        std::size_t plain = 0;
        for (std::size_t at = text.find('<'); at != std::string_view::npos; at = text.find('<', at)) {
            if (text.substr(at, 2) == "<<") {
                // Takes the first '<' along with the text before it and skips the second, so
                // "a<<b" gives "a<b".
                AddText(text.substr(plain, at + 1 - plain));
                plain = at += 2;
                continue;
            }
            const std::size_t end = text.find('>', at);
            if (end == std::string_view::npos) break;
            const std::string_view tag = text.substr(at + 1, end - at - 1);
            const std::size_t textEnd = at;
            at = end + 1;
            const TextSpan before = style;
            // The text before the tag goes out first, because the new span begins at the length
            // reached so far.
            AddText(text.substr(plain, textEnd - plain));
            plain = textEnd;
            if (Apply(tag)) {
                plain = at;
                style.begin = int(result.text.size());
                if (!(style == before)) AddSpan();
            } else {
                // A refused tag stays in the plain text, and the search resumes just behind its
                // '<'. In "<a<b>" the tag "a<b" fails, but the "<b>" inside it is still found.
                at = textEnd + 1;
            }
        }
        AddText(text.substr(plain));
        return std::move(result);
    }

private:
    void AddText(std::string_view text) { result.text += ToUtf16(text); }
    void AddSpan() {
        // Tags without text between them share one beginning, and the last style wins:
        // "<b><size=2>" leaves a single span, bold and of size 2.
        if (!result.spans.empty() && result.spans.back().begin == style.begin) result.spans.pop_back();
        result.spans.push_back(style);
    }

    /// False when the tag is invalid here.
    bool Apply(std::string_view tag) {
        if (tag.starts_with('/')) {
            // Tags close in reverse order only: in "<b><size=2></b>" the "</b>" is shown
            // literally.
            if (open.empty() || open.back().name != tag.substr(1)) return false;
            // This also restores an old `begin`, which Parse then overwrites.
            style = open.back().before;
            open.pop_back();
            return true;
        }
        const std::size_t equals = tag.find('=');
        const std::string_view name = tag.substr(0, equals);
        const std::string_view value =
            equals == std::string_view::npos ? std::string_view() : Unquoted(tag.substr(equals + 1));
        const TextSpan before = style;
        if (name == "b" && value.empty()) {
            style.bold = true;
        } else if (name == "color" && ParseColor(value)) {
            style.color = ParseColor(value);
        } else if (name == "size") {
            float size = 0;
            const auto read = std::from_chars(value.data(), value.data() + value.size(), size);
            // Written as a negation so that NaN is refused too.
            if (read.ec != std::errc() || !(size > 0 && size <= 10)) return false;
            style.size = size;
        } else if (name == "link" && !value.empty()) {
            style.link = int(result.links.size());
            result.links.emplace_back(value);
        } else {
            return false;
        }
        open.push_back({name, before});
        return true;
    }

    RichText result;
    TextSpan style;
    std::vector<OpenTag> open;
};

}  // namespace

RichText ParseMarkup(std::string_view text) {
    return Parser().Parse(text);
}

std::string EscapeMarkup(std::string_view text) {
    std::string escaped;
    for (const char c : text)
        escaped.append(c == '<' ? 2 : 1, c);
    return escaped;
}

}  // namespace engine
