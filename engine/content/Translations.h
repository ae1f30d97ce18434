// Parses the ".texts" files, which hold every language side by side, and writes one dictionary per language from them.
//
//     # a comment
//     [lblBattle]
//     en=Battle
//     de=Gefecht
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class Translations {
public:
    /// Every key must have a text for each of these language codes.
    explicit Translations(std::vector<std::string> languages) : languages(std::move(languages)) {}

    /// Adds the texts of one file; `file` is its name in error messages.
    void Parse(std::string_view source, const std::string& file);
    /// "key=text" lines, sorted by key.
    std::string Dictionary(const std::string& language) const;
    /// Each starts with "file:line: ".
    const std::vector<std::string>& Errors() const { return errors; }

private:
    struct Text {
        std::string text, place;
    };
    struct Entry {
        std::string key, place;
        std::map<std::string, Text> texts;  // by language code
    };

    void ParseText(std::string_view line, const std::string& place, Entry& entry);
    void Add(Entry entry);

    const std::vector<std::string> languages;
    std::map<std::string, Entry> entries;
    std::vector<std::string> errors;
};

}  // namespace engine
