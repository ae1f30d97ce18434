/*
 * Wraps ICU behind cultures that are created once and never freed. Find builds a culture under a
 * lock and caches it, and both Device and ForCurrency go through it. The constructor reads
 * separators and affixes from ICU once, so ParseNumber works from plain strings, while dates open
 * a formatter at each call. The ICU name of a culture carries @numbers=latn to get the digits 0 to
 * 9, which ParseNumber depends on. The invariant culture has an empty name and bypasses ICU for
 * its number style, short dates and date parsing.
 */
#include "engine/base/Culture.h"

#include <charconv>
#include <cmath>
#include <map>
#include <memory>
#include <mutex>
#include <unicode/ucasemap.h>
#include <unicode/ucol.h>
#include <unicode/ucurr.h>
#include <unicode/udat.h>
#include <unicode/uloc.h>
#include <unicode/unum.h>
#include <unicode/ustring.h>

#include "engine/base/Object.h"
#include "engine/base/Text.h"

namespace engine {
namespace {

// Calls an ICU function that fills a buffer and reports a length and an error code.
template <class Function>
std::string CallIcu(const Function& write) {
    // ICU reports an error when the text does not fit; any failure comes back as an empty string,
    // so callers can't tell it from an empty symbol.
    UChar buffer[128];
    UErrorCode error = U_ZERO_ERROR;
    const int length = write(buffer, 128, &error);
    return U_SUCCESS(error) && length <= 128 ? ToUtf8({buffer, static_cast<std::size_t>(length)})
                                             : std::string();
}

using NumberFormat = std::unique_ptr<UNumberFormat, decltype(&unum_close)>;
using DateFormat = std::unique_ptr<UDateFormat, decltype(&udat_close)>;

NumberFormat OpenNumbers(UNumberFormatStyle style, const std::string& locale) {
    UErrorCode error = U_ZERO_ERROR;
    NumberFormat format(unum_open(style, nullptr, 0, locale.c_str(), nullptr, &error), &unum_close);
    if (U_FAILURE(error))
        throw Error("cannot open the number format of " + locale + ": " + u_errorName(error));
    return format;
}
std::string Affix(const NumberFormat& format, UNumberFormatTextAttribute side) {
    return CallIcu([&](UChar* to, int size, UErrorCode* error) {
        return unum_getTextAttribute(format.get(), side, to, size, error);
    });
}
std::string Symbol(const NumberFormat& format, UNumberFormatSymbol symbol) {
    return CallIcu([&](UChar* to, int size, UErrorCode* error) {
        return unum_getSymbol(format.get(), symbol, to, size, error);
    });
}

Culture::NumberStyle ReadNumberStyle(const std::string& locale) {
    Culture::NumberStyle style;
    const NumberFormat plain = OpenNumbers(UNUM_DECIMAL, locale);
    style.point = Symbol(plain, UNUM_DECIMAL_SEPARATOR_SYMBOL);
    style.group = Symbol(plain, UNUM_GROUPING_SEPARATOR_SYMBOL);
    style.minus = Symbol(plain, UNUM_MINUS_SIGN_SYMBOL);
    style.percent = Symbol(plain, UNUM_PERCENT_SYMBOL);
    style.lastGroup = unum_getAttribute(plain.get(), UNUM_GROUPING_SIZE);
    // Some locales group differently past the first group: with sizes 3 and 2, as in Hindi,
    // 1234567 is written 12,34,567. Zero or less means that all groups share one size.
    const int others = unum_getAttribute(plain.get(), UNUM_SECONDARY_GROUPING_SIZE);
    style.otherGroups = others > 0 ? others : style.lastGroup;
    const NumberFormat percent = OpenNumbers(UNUM_PERCENT, locale);
    // The affixes hold what surrounds the digits, such as sign, symbol and spaces, so no separate
    // rule is needed for the side on which a symbol stands.
    style.percentBefore = Affix(percent, UNUM_POSITIVE_PREFIX);
    style.percentAfter = Affix(percent, UNUM_POSITIVE_SUFFIX);
    const NumberFormat money = OpenNumbers(UNUM_CURRENCY, locale);
    style.moneyBefore = Affix(money, UNUM_POSITIVE_PREFIX);
    style.moneyAfter = Affix(money, UNUM_POSITIVE_SUFFIX);
    style.negativeMoneyBefore = Affix(money, UNUM_NEGATIVE_PREFIX);
    style.negativeMoneyAfter = Affix(money, UNUM_NEGATIVE_SUFFIX);
    style.moneyDecimals = unum_getAttribute(money.get(), UNUM_MAX_FRACTION_DIGITS);
    return style;
}

struct LocaleParts {
    std::string language, country;  // "ru", "RU"
};
// A part is empty when the locale lacks it, and both are when ICU fails.
LocaleParts PartsOf(const char* locale) {
    char language[ULOC_LANG_CAPACITY] = {}, country[ULOC_COUNTRY_CAPACITY] = {};
    UErrorCode error = U_ZERO_ERROR;
    uloc_getLanguage(locale, language, sizeof(language), &error);
    uloc_getCountry(locale, country, sizeof(country), &error);
    return U_SUCCESS(error) ? LocaleParts{language, country} : LocaleParts();
}

bool IsKnownLanguage(const std::string& language) {
    for (int i = 0; i < uloc_countAvailable(); ++i) {
        if (PartsOf(uloc_getAvailable(i)).language == language) return true;
    }
    return false;
}

// Whether most people of the country speak its language.
bool IsMainCulture(const LocaleParts& parts) {
    char likely[ULOC_FULLNAME_CAPACITY] = {};
    UErrorCode error = U_ZERO_ERROR;
    // The language und is undetermined, and ICU fills in the likeliest one: und_US becomes
    // en_Latn_US, so en is the main language there.
    uloc_addLikelySubtags(("und_" + parts.country).c_str(), likely, sizeof(likely), &error);
    return U_SUCCESS(error) && PartsOf(likely).language == parts.language;
}

// From the code of a currency to the first culture of a country that pays with it. The country that issues it comes
// before others, in its main language: its two letters begin the code.
std::map<std::string, std::string, std::less<>> ReadCurrencies() {
    // emplace keeps the first locale seen for a code, and merge adds from others only the codes
    // that no issuer has. USD goes to en_US because US begins the code, even if another country
    // that pays in dollars was listed earlier.
    std::map<std::string, std::string, std::less<>> currencies, others;
    for (int i = 0; i < uloc_countAvailable(); ++i) {
        const char* locale = uloc_getAvailable(i);
        const LocaleParts parts = PartsOf(locale);
        if (parts.country.size() != 2) continue;  // none, or a number for a part of the world
        const std::string code = CallIcu(
            [&](UChar* to, int size, UErrorCode* error) { return ucurr_forLocale(locale, to, size, error); });
        const bool isIssuer = code.starts_with(parts.country) && IsMainCulture(parts);
        if (!code.empty()) (isIssuer ? currencies : others).emplace(code, locale);
    }
    currencies.merge(others);
    return currencies;
}

// Converts our date pattern to ICU's.
std::u16string DatePattern(std::string_view pattern) {
    // Works through runs of equal letters: "ddd d.M.yyyy HH:mm tt" becomes "EEE d.M.yyyy HH:mm a".
    std::u16string out;
    const std::u16string letters = ToUtf16(pattern);
    for (std::size_t i = 0; i < letters.size();) {
        const char16_t letter = letters[i];
        std::size_t end = letters.find_first_not_of(letter, i);
        if (end == letters.npos) end = letters.size();
        const std::size_t count = end - i;
        if (letter == u'\'') {
            end = letters.find(u'\'', i + 1);
            if (end == letters.npos) throw Error("a quote is not closed");
            // Quoted text is copied with both quotes, as ICU marks literals the same way; ++end
            // steps past the closing one.
            out.append(letters, i, ++end - i);
        } else if (letter == u't') {
            out += u'a';
        } else if (letter == u'f') {
            out.append(count, u'S');
        } else if (letter == u'd' && count > 2) {
            out.append(count, u'E');
        } else if (std::u16string_view(u"dMyHhms").find(letter) != std::u16string_view::npos) {
            out.append(count, letter);
        } else if ((letter >= u'a' && letter <= u'z') || (letter >= u'A' && letter <= u'Z')) {
            // ICU reserves unquoted letters, so the remaining ones are refused here instead of
            // taking on a meaning of ICU's.
            throw Error("a date has no '" + std::string(1, static_cast<char>(letter)) + "'");
        } else {
            out.append(count, letter);
        }
        i = end;
    }
    return out;
}

DateFormat OpenDates(UDateFormatStyle style, const std::string& locale, const std::u16string& pattern = {}) {
    UErrorCode error = U_ZERO_ERROR;
    // The locale must already contain a keyword such as @numbers=latn, since ;calendar=gregorian
    // only continues such a list. The zone is GMT to match the UTC time that Milliseconds
    // supplies.
    DateFormat format(
        udat_open(style == UDAT_PATTERN ? style : UDAT_NONE, style, (locale + ";calendar=gregorian").c_str(),
                  u"GMT", 3, pattern.data(), static_cast<int>(pattern.size()), &error),
        &udat_close);
    if (U_FAILURE(error)) throw Error("cannot open the date format of " + locale + ": " + u_errorName(error));
    return format;
}

// With all digits of the year: the short form of many countries leaves the century out.
std::u16string ShortDatePattern(const std::string& locale) {
    std::u16string pattern(64, u'\0');
    UErrorCode error = U_ZERO_ERROR;
    pattern.resize(static_cast<std::size_t>(
        udat_toPattern(OpenDates(UDAT_SHORT, locale).get(), false, pattern.data(), 64, &error)));
    if (const std::size_t year = pattern.find(u"yy"); year != pattern.npos) pattern.replace(year, 2, u"yyyy");
    return pattern;
}

double Milliseconds(DateTime date) {
    return date.WithKind(DateTime::Kind::Utc).ToUnix() * 1000;
}

std::string Write(const DateFormat& format, DateTime date) {
    return CallIcu([&](UChar* to, int size, UErrorCode* error) {
        return udat_format(format.get(), Milliseconds(date), to, size, nullptr, error);
    });
}

std::string ChangeCase(std::string_view text, const std::string& locale,
                       decltype(&ucasemap_utf8ToUpper) change) {
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UCaseMap, decltype(&ucasemap_close)> map(ucasemap_open(locale.c_str(), 0, &error),
                                                                   &ucasemap_close);
    std::string out(text.size() * 3, '\0');  // no character expands more than this
    const int size = change(map.get(), out.data(), static_cast<int>(out.size()), text.data(),
                            static_cast<int>(text.size()), &error);
    // On failure the text comes back unchanged. On success its length may differ, so out is cut to
    // the size that ICU reports.
    if (U_FAILURE(error)) return std::string(text);
    out.resize(static_cast<std::size_t>(size));
    return out;
}

}  // namespace

// The parameters hide the members, so this->icuName is needed to reach the stored string. The
// invariant culture keeps the defaults of NumberStyle.
Culture::Culture(std::string_view name, std::string_view icuName) : name(name), icuName(icuName) {
    if (!name.empty()) numbers = ReadNumberStyle(this->icuName);
}

const Culture& Culture::Invariant() {
    // Never deleted, so it stays usable in destructors that run at exit.
    static const Culture& invariant = *new Culture("", "@numbers=latn");
    return invariant;
}

const Culture* Culture::Find(std::string_view name) {
    static std::mutex lock;
    static auto& known = *new std::map<std::string, const Culture*, std::less<>>;
    // Held while a culture is built too, so two threads can't create the same one twice.
    const std::scoped_lock guard(lock);
    if (const auto found = known.find(name); found != known.end()) return found->second;
    const std::string written(name);
    // Only the language is checked, so a known language with an unusual country is accepted.
    // Unknown names are not cached: they don't make the map grow, but each request searches ICU's
    // list again.
    if (name.size() > 30 || !IsKnownLanguage(PartsOf(written.c_str()).language)) return nullptr;
    const Culture* culture = new Culture(name, written + "@numbers=latn");
    known.emplace(name, culture);
    return culture;
}

const Culture& Culture::Device() {
    static const Culture& device = []() -> const Culture& {
        // Script and variant are dropped: zh_Hant_TW is looked up as zh-TW.
        const auto [language, country] = PartsOf(uloc_getDefault());
        const Culture* found = Find(country.empty() ? language : language + "-" + country);
        return found ? *found : *Find("en-US");
    }();
    return device;
}

const Culture* Culture::ForCurrency(std::string_view isoCode) {
    static const auto& currencies = *new auto(ReadCurrencies());
    // Invariant rules keep the device's language out of it: Turkish would turn the i of "inr" into
    // a dotted capital and miss the code. For "usd" the entry is en_US, and the culture returned
    // is en-US.
    const auto found = currencies.find(Invariant().Upper(isoCode));
    if (found == currencies.end()) return nullptr;
    std::string name = found->second;
    for (char& c : name) {
        if (c == '_') c = '-';
    }
    return Find(name);
}

std::string Culture::Upper(std::string_view text) const {
    return ChangeCase(text, icuName, &ucasemap_utf8ToUpper);
}
std::string Culture::Lower(std::string_view text) const {
    return ChangeCase(text, icuName, &ucasemap_utf8ToLower);
}

int Culture::Compare(std::string_view a, std::string_view b) const {
    // Opening one is slow, and sorting compares often.
    static thread_local std::map<const Culture*, std::unique_ptr<UCollator, decltype(&ucol_close)>> collators;
    // Each thread has its own collators, so no lock is needed. Cultures are never freed, so their
    // addresses are lasting keys.
    auto found = collators.find(this);
    if (found == collators.end()) {
        UErrorCode error = U_ZERO_ERROR;
        found = collators.try_emplace(this, ucol_open(icuName.c_str(), &error), &ucol_close).first;
    }
    UErrorCode error = U_ZERO_ERROR;
    return ucol_strcollUTF8(found->second.get(), a.data(), static_cast<int>(a.size()), b.data(),
                            static_cast<int>(b.size()), &error);
}

std::string Culture::ShortDate(DateTime date) const {
    if (name.empty()) return date.ToText().substr(0, 10);
    return Write(OpenDates(UDAT_PATTERN, icuName, ShortDatePattern(icuName)), date);
}

std::string Culture::FormatDate(DateTime date, std::string_view pattern) const {
    return Write(OpenDates(UDAT_PATTERN, icuName, DatePattern(pattern)), date);
}

std::optional<DateTime> Culture::ParseDate(std::string_view text) const {
    if (name.empty()) return DateTime::Parse(text);
    const std::u16string letters = ToUtf16(Trim(text));
    // The longest pattern comes first, and a match counts only when it uses the whole text. In
    // en-US "12/31/2024 18:30" fails with seconds, then fits HH:mm; the bare date pattern would
    // stop after the year and be refused.
    for (const char16_t* time : {u" HH:mm:ss", u" HH:mm", u""}) {
        const DateFormat format = OpenDates(UDAT_PATTERN, icuName, ShortDatePattern(icuName) + time);
        // Strict parsing refuses days that don't exist, such as 31 February, instead of rolling
        // over into March.
        udat_setLenient(format.get(), false);
        int end = 0;
        UErrorCode error = U_ZERO_ERROR;
        const UDate date =
            udat_parse(format.get(), letters.data(), static_cast<int>(letters.size()), &end, &error);
        if (U_SUCCESS(error) && end == static_cast<int>(letters.size()))
            return DateTime::FromUnix(date / 1000).WithKind(DateTime::Kind::None);
    }
    return std::nullopt;
}

std::optional<double> Culture::ParseNumber(std::string_view text) const {
    text = Trim(text);
    std::string plain;  // rewritten in the invariant form
    // Removes the symbol from the front of text if it is there. An empty symbol must not match, or
    // the loop below could go on without consuming anything.
    const auto take = [&](std::string_view symbol) {
        if (symbol.empty() || !text.starts_with(symbol)) return false;
        text.remove_prefix(symbol.size());
        return true;
    };
    // A locale's minus may be a character other than the ASCII hyphen, so the hyphen is accepted
    // as well.
    if (take(numbers.minus) || take("-"))
        plain += '-';
    else
        take("+");
    bool isIntegerPart = true, isStarted = false;
    // In German "-1.234,5e+3" becomes "-1234.5e3" and gives -1234500. Group separators are dropped
    // between the first digit and the decimal point without checking group sizes, so "1,2,34" is
    // 1234 in en-US.
    while (!text.empty()) {
        if (text[0] >= '0' && text[0] <= '9') {
            plain += text[0];
            text.remove_prefix(1);
            isStarted = true;
        } else if (isIntegerPart && take(numbers.point)) {
            plain += '.';
            isIntegerPart = false;
        } else if (!(isIntegerPart && isStarted && take(numbers.group))) {
            break;
        }
    }
    if (!text.empty() && (text[0] == 'e' || text[0] == 'E')) {
        plain += 'e';
        text.remove_prefix(text.size() > 1 && text[1] == '+' ? 2 : 1);
        plain += text;
        text = {};
    }
    double value = 0;
    const char* end = plain.data() + plain.size();
    const auto read = std::from_chars(plain.data(), end, value);
    // Leftover text, a malformed number such as a lone sign, and a value out of range for double
    // all give no result.
    if (!text.empty() || read.ptr != end || read.ec != std::errc()) return std::nullopt;
    return value;
}

}  // namespace engine
