/*
 * Walks through the text once, following the path as deep as it matches, and counts the line
 * breaks before the last match. Values off the path are scanned too, just to get past them.
 */
#include "engine/content/JsonLine.h"

#include <algorithm>

namespace engine {
namespace {

class Scanner {
public:
    Scanner(std::string_view text, const JsonPath& path) : text(text), path(path) {}

    int Line() {
        ScanValue(0, true);
        return 1 + static_cast<int>(
                       std::count(text.begin(), text.begin() + static_cast<std::ptrdiff_t>(found), '\n'));
    }

private:
    // Commas and colons are skipped like white space, which is enough because the text is known to
    // be valid JSON.
    char Peek() {
        while (at < text.size() && (text[at] == ' ' || text[at] == '\t' || text[at] == '\n' ||
                                    text[at] == '\r' || text[at] == ',' || text[at] == ':'))
            ++at;
        return at < text.size() ? text[at] : '\0';
    }
    // The text between the quotes, with its escapes left as they are.
    std::string_view ScanString() {
        const std::size_t begin = ++at;
        // A backslash takes the next character with it, so an escaped quote doesn't end the
        // string. This may step past the end of the text, hence the min below.
        while (at < text.size() && text[at] != '"')
            at += text[at] == '\\' ? 2 : 1;
        const std::size_t end = std::min(at, text.size());
        at = end + 1;
        return text.substr(begin, end - begin);
    }

    // `onPath`: this value is the one at path[0..depth).
    void ScanValue(std::size_t depth, bool onPath) {
        const char first = Peek();
        if (first == '"') {
            ScanString();
        } else if (first == '{' || first == '[') {
            ++at;
            for (int item = 0; at < text.size() && !done; ++item) {
                const char next = Peek();
                if (next == '}' || next == ']' || next == '\0') {
                    ++at;
                    return;
                }
                const std::size_t begin = at;
                const std::string key = first == '{' ? std::string(ScanString()) : std::to_string(item);
                const bool isOnPath = onPath && depth < path.size() && path[depth] == key;
                if (isOnPath) {
                    // Set at each level that matches, so the deepest match remains when the rest
                    // of the path is missing. For the path "a", "1" it is first the key "a", then
                    // the second item of its list.
                    found = begin;
                    done = depth + 1 == path.size();
                }
                if (!done) ScanValue(depth + 1, isOnPath);
            }
        } else {
            at = std::min(text.find_first_of(",]} \t\r\n", at), text.size());
        }
    }

    const std::string_view text;
    const JsonPath& path;
    std::size_t at = 0, found = 0;
    bool done = false;
};

}  // namespace

int LineOf(std::string_view text, const JsonPath& path) {
    return Scanner(text, path).Line();
}

}  // namespace engine
