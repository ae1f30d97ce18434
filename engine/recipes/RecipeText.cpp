/*
 * Turns recipe text into a tree of lines, walks that tree with errors that name their line, and
 * evaluates the words of a line. ReadRecipe splits and nests the lines, and FollowLines hands them
 * to a callback, which may call it again for nested ones. A RecipeStep sorts the words of one line
 * into numbers, points, texts and colours, using the variables and the random state of a
 * RecipeNumbers. Steps keep views into their line, so the tree has to outlive them.
 */
#include "engine/recipes/RecipeText.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>

#include "engine/base/ColorText.h"
#include "engine/base/Format.h"
#include "engine/base/Object.h"

namespace engine {

// Keeps a stack of the open indentations, each with the list that its lines go to. For indents 0,
// 2, 2, 0 the second line opens a level below the first, the third joins it, and the fourth pops
// back to the roots.
std::vector<RecipeLine> ReadRecipe(std::string_view text) {
    std::vector<RecipeLine> roots;
    struct Level {
        std::size_t indent;
        std::vector<RecipeLine>* lines;
    };
    // The level at indent 0 is never popped, because no unsigned indent is less than 0, so
    // levels.back() stays valid.
    std::vector<Level> levels = {{0, &roots}};
    int number = 0;
    while (!text.empty()) {
        // Without a final newline, find gives npos and the minimum takes the rest of the text.
        const std::size_t end = std::min(text.find('\n'), text.size());
        std::string_view rest = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        ++number;
        RecipeLine line{number, {}, {}};
        const std::size_t indent = std::min(rest.find_first_not_of(' '), rest.size());
        while (true) {
            const std::size_t start = rest.find_first_not_of(" \t\r");
            // "#" begins a comment, unless digits make it a colour.
            if (start == rest.npos) break;
            rest.remove_prefix(start);
            const std::size_t length = std::min(rest.find_first_of(" \t\r"), rest.size());
            const std::string_view word = rest.substr(0, length);
            // So "#ff8000" stays a word, while "# note" ends the line.
            if (word[0] == '#' && (word.size() < 7 || !std::isxdigit(static_cast<unsigned char>(word[1]))))
                break;
            line.words.emplace_back(word);
            rest.remove_prefix(length);
        }
        // Blank and comment lines are counted but do not touch the nesting, whatever their indent.
        // It also means that each stored line has at least one word, which Let relies on.
        if (line.words.empty()) continue;
        while (indent < levels.back().indent)
            levels.pop_back();
        if (indent > levels.back().indent) {
            // Only an indented first line gets here, as a deeper level receives a line as soon as
            // it is opened.
            if (levels.back().lines->empty())
                throw Error(Format("line {0} is indented under nothing", number));
            // This pointer into a growing vector stays valid: the outer list gets its next line
            // only after this level has been popped.
            levels.push_back({indent, &levels.back().lines->back().below});
        }
        levels.back().lines->push_back(std::move(line));
    }
    return roots;
}

void FollowLines(const std::vector<RecipeLine>& lines, std::string_view file,
                 const std::function<void(const RecipeLine&)>& follow) {
    // Marks an error that already names its line. When calls are nested, the innermost line is
    // reported and the outer calls pass the error on unchanged; hence its handler stands before
    // the one for Error.
    struct LineError : Error {
        using Error::Error;
    };
    constexpr int kMaxDepth = 100;
    // Shared by the nested calls on one thread, which is how recursion through `follow` is
    // noticed.
    thread_local int depth = 0;
    // A destructor restores the depth even when an error leaves the function.
    struct Deeper {
        Deeper() { ++depth; }
        ~Deeper() { --depth; }
    } const deeper;
    for (const RecipeLine& line : lines) {
        try {
            // Thrown inside the try block, so that this error gets a line number too.
            if (depth > kMaxDepth) throw Error("the recursion is too deep");
            follow(line);
        } catch (const LineError&) {
            throw;
        } catch (const Error& error) {
            throw LineError(
                Format("{0}{1}line {2}: {3}", file, file.empty() ? "" : ", ", line.number, error.what()));
        }
    }
}

// --- Numbers

class ExpressionReader {
public:
    // A recursive descent parser: Sum calls Product, which calls Factor, so that * and / bind
    // tighter than + and -. `rest` is what is still unread, and `whole` is kept for the messages.
    // Spaces are not skipped, since a recipe word has none.
    ExpressionReader(std::string_view text, RecipeNumbers& names) : whole(text), rest(text), names(names) {}

    float Read() {
        const float value = Sum();
        // Leftovers are an error: "2x" reads 2 and stops at the x.
        if (!rest.empty()) Fail();
        return value;
    }

private:
    [[noreturn]] void Fail() const { throw Error(Format("\"{0}\" is not a number", whole)); }
    bool Take(char c) {
        if (rest.empty() || rest[0] != c) return false;
        rest.remove_prefix(1);
        return true;
    }
    // Looping instead of recursing makes it group from the left: 5-2-1 is 2, not 4.
    float Sum() {
        float value = Product();
        while (true) {
            if (Take('+'))
                value += Product();
            else if (Take('-'))
                value -= Product();
            else
                return value;
        }
    }
    float Product() {
        float value = Factor();
        while (true) {
            if (Take('*'))
                value *= Factor();
            else if (Take('/'))
                value /= Factor();
            else
                return value;
        }
    }
    float Factor() {
        // A sign belongs to the factor after it, so 2*-3 works. The plus has to be taken here
        // because from_chars accepts none.
        if (Take('-')) return -Factor();
        if (Take('+')) return Factor();
        if (Take('(')) {
            const float value = Sum();
            if (!Take(')')) Fail();
            return value;
        }
        if (rest.empty()) Fail();
        // Has to come before from_chars, which would read a name such as "inf" as a number.
        if (std::isalpha(static_cast<unsigned char>(rest[0]))) return Name();
        float value = 0;
        const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), value);
        if (error != std::errc()) Fail();
        rest.remove_prefix(end - rest.data());
        return value;
    }
    // A name directly followed by a parenthesis is a function, any other a variable, so the two
    // cannot clash.
    float Name() {
        std::size_t length = 0;
        while (length < rest.size() &&
               (std::isalnum(static_cast<unsigned char>(rest[length])) || rest[length] == '_'))
            ++length;
        const std::string_view name = rest.substr(0, length);
        rest.remove_prefix(length);
        if (Take('(')) {
            if (name == "random" && Take(')')) return names.Random();
            const float value = Sum();
            if (!Take(')')) Fail();
            if (name == "sin") return std::sin(value * kRadians);
            if (name == "cos") return std::cos(value * kRadians);
            if (name == "abs") return std::abs(value);
            // A negative argument gives 0 instead of NaN.
            if (name == "sqrt") return std::sqrt(std::max(0.0f, value));
            Fail();
        }
        const auto known = names.values.find(name);
        if (known == names.values.end()) throw Error(Format("unknown variable \"{0}\"", name));
        return known->second;
    }

    std::string_view whole, rest;
    RecipeNumbers& names;
};

// The number is evaluated now, so changing a variable later does not affect it. It has to be one
// word: "let width 2 + 1" has five words and throws.
bool RecipeNumbers::Let(const RecipeLine& line) {
    if (line.words[0] != "let") return false;
    if (line.words.size() != 3) throw Error("\"let\" needs a name and a number");
    Set(line.words[1], Evaluate(line.words[2]));
    return true;
}
float RecipeNumbers::Evaluate(std::string_view expression) {
    return ExpressionReader(expression, *this).Read();
}
// Both 0 and 1 can occur. Each call advances the generator, so adding or reordering random() in a
// recipe changes the numbers after it.
float RecipeNumbers::Random() {
    return static_cast<float>(random() - random.min()) / static_cast<float>(random.max() - random.min());
}

// --- Steps

RecipeStep::RecipeStep(const RecipeLine& line, RecipeNumbers& numbers,
                       std::span<const std::string_view> options)
    : line(line) {
    // Points to the values that the next words belong to. "box width 0.5 4 bevel 0.05" with width
    // = 1.2 and the option "bevel" puts 1.2, 0.5 and 4 into `first`, and 0.05 into the entry for
    // bevel.
    Values* target = &first;
    for (std::size_t i = 1; i < line.words.size(); ++i) {
        const std::string_view word = line.words[i];
        // Options are looked up first and thus win over a variable of the same name.
        if (std::find(options.begin(), options.end(), word) != options.end()) {
            // Growing `others` may move its entries, so `target` must be set anew here.
            target = &others.emplace_back();
            target->name = word;
        } else if (IsColor(word)) {
            // The first one is the colour of the whole line, wherever it stands; others belong to their option.
            (first.color.empty() && target->name != "color" ? &first : target)->color = word;
        } else if (target->text.empty() && target->numbers.empty() && target->points.empty() &&
                   std::isalpha(static_cast<unsigned char>(word[0])) && !numbers.Has(word) &&
                   word.find_first_of("+-*/(,") == word.npos) {
            // Only the first value can be a text, and only if it is no known variable or
            // expression. An unknown name further on is evaluated and throws.
            target->text = word;
        } else if (word.find(',') != word.npos) {
            std::vector<float>& point = target->points.emplace_back();
            // Functions take one argument, so every comma separates coordinates.
            for (std::size_t start = 0; start <= word.size();) {
                // "0.6,1" becomes {0.6, 1}. After a trailing comma `start` equals the size, so an
                // empty piece is still evaluated, and throws.
                const std::size_t end = std::min(word.find(',', start), word.size());
                point.push_back(numbers.Evaluate(word.substr(start, end - start)));
                start = end + 1;
            }
        } else {
            target->numbers.push_back(numbers.Evaluate(word));
        }
    }
}

// When an option is repeated, the first one counts.
const RecipeStep::Values* RecipeStep::Find(std::string_view option) const {
    if (option.empty()) return &first;
    for (const Values& values : others) {
        if (values.name == option) return &values;
    }
    return nullptr;
}

float RecipeStep::Number(std::size_t index) const {
    if (index >= first.numbers.size()) throw Error(Format("\"{0}\" needs {1} numbers", Word(), index + 1));
    return first.numbers[index];
}
float RecipeStep::Number(std::size_t index, float fallback) const {
    return index < first.numbers.size() ? first.numbers[index] : fallback;
}
// The fallback also serves an option that is there but has too few numbers.
float RecipeStep::Option(std::string_view option, float fallback, std::size_t index) const {
    const Values* values = Find(option);
    return values && index < values->numbers.size() ? values->numbers[index] : fallback;
}
// For a single 2 and the fallback (1, 1, 1), the result is (2, 2, 2) with `spread` and (2, 1, 1)
// without.
Vector3 RecipeStep::Vector(std::string_view option, Vector3 fallback, bool spread) const {
    const Values* values = Find(option);
    if (!values || values->numbers.empty()) return fallback;
    if (spread && values->numbers.size() == 1) return Vector3::One() * values->numbers[0];
    return {values->numbers[0], Option(option, fallback.y, 1), Option(option, fallback.z, 2)};
}
std::string_view RecipeStep::Text(std::string_view option) const {
    const Values* values = Find(option);
    return values ? values->text : std::string_view();
}
// The word is parsed only here, so a malformed colour goes unnoticed until a caller asks for it.
Color RecipeStep::GetColor(std::string_view option, Color fallback) const {
    const Values* values = Find(option);
    return values && !values->color.empty() ? ReadColor(values->color) : fallback;
}

Color RecipeStep::ReadColor(std::string_view word) {
    const auto color = ParseColor(word);
    if (!color) throw Error(Format("\"{0}\" is not a colour", word));
    return ToColor(*color);
}

}  // namespace engine
