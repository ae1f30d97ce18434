// The syntax that all recipes share: one step per line, with nested steps indented.
//
//     let width 1.2                    # a name for a number; later numbers may say width*2+0.1
//     box width 0.5 4 bevel 0.05       # a word, its numbers, then options with theirs
//     extrude 2 -1,0 1,0 0.6,1         # points are numbers joined by commas
#pragma once

#include <functional>
#include <map>
#include <random>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"

namespace engine {

class PackSource;

struct RecipeLine {
    int number = 0;  // in its file
    std::vector<std::string> words;
    std::vector<RecipeLine> below;
};

/// Throws an Error with the line number on inconsistent indentation.
std::vector<RecipeLine> ReadRecipe(std::string_view text);
/// Calls `follow` for each line. Errors are rethrown with the line number and `file`, if any; infinite
/// recursion is reported the same way.
void FollowLines(const std::vector<RecipeLine>& lines, std::string_view file,
                 const std::function<void(const RecipeLine&)>& follow);

/// Finds the text or the bytes of another file that a recipe names.
using IncludedText = std::function<std::string(std::string_view name)>;
/// Those of the source that is being packed, which has to outlive the result.
IncludedText FilesOf(PackSource& source);

/// The variables of a recipe, and its expression evaluator.
class RecipeNumbers {
public:
    /// Executes a line "let NAME NUMBER"; false for any other line.
    bool Let(const RecipeLine& line);
    void Set(std::string_view name, float value) { values[std::string(name)] = value; }
    /// + - * / ( ), names, sin(), cos(), abs(), sqrt(), and random() from 0 to 1, the same in each build. An
    /// Error says what is wrong.
    float Evaluate(std::string_view expression);
    bool Has(std::string_view name) const { return values.find(name) != values.end(); }
    void Seed(std::uint32_t seed) { random.seed(seed); }
    float Random();  // 0..1

private:
    friend class ExpressionReader;
    std::map<std::string, float, std::less<>> values;
    std::minstd_rand random;
};

/// A parsed line: the positional numbers and points after its first word, then named options.
class RecipeStep {
public:
    /// `options` are the words that may follow; others are read as numbers.
    RecipeStep(const RecipeLine& line, RecipeNumbers& numbers, std::span<const std::string_view> options);

    const std::string& Word() const { return line.words.front(); }
    const RecipeLine& Line() const { return line; }
    /// The positional number at an index; throws when it is missing and there is no `fallback`.
    float Number(std::size_t index) const;
    float Number(std::size_t index, float fallback) const;
    std::size_t NumberCount() const { return first.numbers.size(); }
    std::span<const std::vector<float>> Points() const { return first.points; }

    bool Has(std::string_view option) const { return Find(option) != nullptr; }
    float Option(std::string_view option, float fallback, std::size_t index = 0) const;
    /// Up to three numbers; a missing one is `fallback`, and a single one stands for all when `spread`.
    Vector3 Vector(std::string_view option, Vector3 fallback, bool spread = false) const;
    /// A word that is no number, such as the name after "along"; empty when there is none.
    std::string_view Text(std::string_view option) const;
    /// "" asks for the one after the first word.
    Color GetColor(std::string_view option, Color fallback) const;
    static bool IsColor(std::string_view word) { return word.starts_with('#'); }
    static Color ReadColor(std::string_view word);

private:
    struct Values {
        std::string_view name;
        std::vector<float> numbers;
        std::vector<std::vector<float>> points;
        std::string_view text, color;
    };
    const Values* Find(std::string_view option) const;

    const RecipeLine& line;
    Values first;
    std::vector<Values> others;
};

}  // namespace engine
