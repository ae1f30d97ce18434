/*
 * Turns texts with all languages side by side into one dictionary per language. Parse gathers the
 * lines below a [key] into an entry, ParseText adds a language's text to it, and Add checks the
 * finished entry and stores it by key for Dictionary. Mistakes are collected in `errors` and
 * parsing goes on, so one run can report many. All parsed files share the same entries, so a key
 * may be defined in only one of them.
 */
#include "engine/content/Translations.h"

#include <algorithm>
#include <optional>
#include <set>

#include "engine/base/Text.h"

namespace engine {
namespace {

// The "%%0" and "{0" in a text. Their order and count may differ between languages.
std::set<std::string_view> PlaceholdersOf(std::string_view text) {
    std::set<std::string_view> placeholders;
    for (const std::string_view prefix : {"%%", "{"}) {
        // "{0} of {1}" gives "{0" and "{1". A prefix without digits after it is no placeholder.
        for (std::size_t at = text.find(prefix); at != text.npos; at = text.find(prefix, at + 1)) {
            const std::size_t digits = at + prefix.size();
            const std::size_t end = std::min(text.find_first_not_of("0123456789", digits), text.size());
            if (end > digits) placeholders.insert(text.substr(at, end - at));
        }
    }
    return placeholders;
}

}  // namespace

void Translations::Parse(std::string_view source, const std::string& file) {
    std::optional<Entry> entry;
    for (int number = 1; !source.empty(); ++number) {
        const std::size_t end = std::min(source.find('\n'), source.size());
        const std::string_view line = Trim(source.substr(0, end));
        // Skips the line break too; the minimum covers a last line that has none.
        source.remove_prefix(std::min(end + 1, source.size()));
        if (line.empty() || line.starts_with('#')) continue;

        const std::string place = file + ":" + std::to_string(number);
        // "[]" is no key, and a line with "=" in it is left to be read as a text.
        if (line.size() > 2 && line.starts_with('[') && line.ends_with(']') && line.find('=') == line.npos) {
            if (entry) Add(std::move(*entry));
            entry = Entry{std::string(line.substr(1, line.size() - 2)), place, {}};
        } else if (entry && line.find('=') != line.npos) {
            ParseText(line, place, *entry);
        } else {
            errors.push_back(place + (entry ? ": expected [key] or language=text" : ": expected [key]"));
        }
    }
    if (entry) Add(std::move(*entry));
}

void Translations::ParseText(std::string_view line, const std::string& place, Entry& entry) {
    const std::size_t equals = line.find('=');
    const std::string language(Trim(line.substr(0, equals)));
    // Only the first "=" separates, so "en=a=b" has the text "a=b".
    const Text text{std::string(Trim(line.substr(equals + 1))), place};
    if (std::ranges::find(languages, language) == languages.end())
        errors.push_back(place + ": there is no language " + language);
    else if (!text.text.empty() && !entry.texts.emplace(language, text).second)
        errors.push_back(place + ": " + entry.key + " already has a text for " + language);
}

void Translations::Add(Entry entry) {
    std::string missing;
    // The first language is the measure for placeholders, so `languages` must not be empty. When
    // its text is missing, that is reported and nothing is compared.
    const auto reference = entry.texts.find(languages.front());
    for (const std::string& language : languages) {
        const auto text = entry.texts.find(language);
        if (text == entry.texts.end())
            missing.append(missing.empty() ? "" : ", ").append(language);
        else if (reference != entry.texts.end() &&
                 PlaceholdersOf(text->second.text) != PlaceholdersOf(reference->second.text))
            errors.push_back(text->second.place + ": the placeholders of " + entry.key +
                             " differ from those for " + languages.front());
    }
    if (!missing.empty()) errors.push_back(entry.place + ": " + entry.key + " has no text for " + missing);

    // The first definition stays. The entry is copied, not moved, because the message below still
    // needs it.
    const auto [known, isNew] = entries.try_emplace(entry.key, entry);
    if (!isNew)
        errors.push_back(entry.place + ": " + entry.key + " is already defined at " + known->second.place);
}

std::string Translations::Dictionary(const std::string& language) const {
    std::string lines;
    for (const auto& [key, entry] : entries) {
        if (const auto text = entry.texts.find(language); text != entry.texts.end())
            lines += key + "=" + text->second.text + "\n";
    }
    return lines;
}

}  // namespace engine
