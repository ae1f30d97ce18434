/*
 * Runs the text of a model recipe line by line and gathers its faces, from which the functions at
 * the end make meshes or a ground sampler. Follow handles definitions, styles and finishing steps
 * itself and leaves other words to Build, which makes a shape or a nested block and then places
 * the faces this added. Blocks recurse through Follow, sharing the numbers, named styles and part
 * definitions, while the current style and material end with their block. A line sees only what
 * came before it, so the order of lines matters.
 */
#include "engine/recipes/ModelRecipe.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/recipes/ModelParts.h"

namespace engine {
namespace {

constexpr std::string_view kModelOptions[] = {
    "at",    "rotate", "scale",    "along",  "bevel", "sides", "top",    "as",     "color",  "metal", "rough",
    "glow",  "edge",   "vary",     "mark",   "uv",    "step",  "grow",   "seed",   "smooth", "links", "sag",
    "cells", "ground", "material", "within", "on",    "bumps", "leaves", "jagged", "hole"};

/// Interprets a model recipe.
class ModelBuilder {
public:
    // Keeps a reference, so the argument has to outlive the builder.
    explicit ModelBuilder(const IncludedText& include) : include(include) {}

    void Follow(const std::vector<RecipeLine>& lines) {
        // Just the current style and material are put back. Named styles, parts and numbers set in
        // a block remain after it.
        const State outer = state;
        FollowLines(lines, file, [this](const RecipeLine& line) { Follow(line); });
        state = outer;  // styles are scoped to their block
    }

    ModelParts parts;
    std::vector<std::pair<std::string, MeshData>> meshes;

private:
    struct State {
        ModelStyle style;
        int material = 0;
    };

    void Follow(const RecipeLine& line) {
        const std::string& word = line.words.front();
        // A line that this takes is finished and never reaches the commands below.
        if (numbers.Let(line)) return;
        if (word == "part") {  // for "use"
            const bool once = line.words.size() == 3 && line.words[2] == "once";
            if (line.words.size() != 2 && !once) throw Error("\"part\" needs a name");
            // An ordinary part is stored as lines and followed anew at each "use", with the style
            // and numbers of that moment. With "once" it is built here and its faces are copied
            // later; the empty entry still makes the name known to "use".
            definitions[line.words[1]] = once ? std::vector<RecipeLine>() : line.below;
            if (once) instances[line.words[1]] = BuildSeparately(line).faces;
            return;
        }
        if (word == "mesh") {  // a mesh of its own, with its own finish
            if (line.words.size() != 2) throw Error("\"mesh\" needs a name");
            // Finishing steps inside the block touch this mesh alone, since it has its own list of
            // faces.
            meshes.emplace_back(line.words[1], BuildSeparately(line).Finish());
            return;
        }
        if (word == "include") {
            Include(line);
            return;
        }
        const RecipeStep step(line, numbers, kModelOptions);
        // A named style starts from the defaults, whatever style is current. "as" replaces the
        // current style but leaves the material alone, whereas "look" changes single values of it
        // and sets the material back to 0 if none is given.
        if (word == "style")
            styles[std::string(step.Text(""))] = StyleOf(step, ModelStyle());
        else if (word == "as")
            state.style = StyleOf(step, StyleNamed(step.Text("")));
        else if (word == "look")
            state.style = StyleOf(step, state.style),
            state.material = static_cast<int>(step.Option("material", 0));
        else if (word == "seed")
            numbers.Seed(static_cast<std::uint32_t>(step.Number(0)));
        else if (word == "dust")
            parts.Dust(step.GetColor("", Color::White()), step.Number(0), step.Number(1),
                       step.Number(2, 0.8f));
        else if (word == "subdivide")
            parts.Subdivide(std::max(step.Number(0), 0.05f));
        else if (word == "occlusion")
            parts.BakeOcclusion(step.Number(0), step.Number(1, 1), step.Has("ground"));
        else
            Build(step);
    }

    /// The indented block, built and finished separately.
    ModelParts BuildSeparately(const RecipeLine& line) {
        // The land is set aside with the faces, so "on" inside the block does not see the ground
        // outside, and ground made inside does not replace it.
        ModelParts outer = std::exchange(parts, {});
        Follow(line.below);
        if (parts.faces.empty()) throw Error("there is nothing in it");
        return std::exchange(parts, std::move(outer));
    }

    void Include(const RecipeLine& line) {
        if (line.words.size() != 2 || !include) throw Error("\"include\" needs the name of a file");
        // The name is current while the included lines are followed and is put back afterwards, so
        // includes can nest.
        const std::string outer = std::exchange(file, line.words[1]);
        // In this scope, so that its styles, parts and variables stay.
        FollowLines(ReadRecipe(include(file)), file, [this](const RecipeLine& line) { Follow(line); });
        file = outer;
    }

    const ModelStyle& StyleNamed(std::string_view name) const {
        const auto known = styles.find(name);
        if (known == styles.end()) throw Error(Format("there is no style \"{0}\"", name));
        return known->second;
    }

    static ModelStyle StyleOf(const RecipeStep& step, ModelStyle style) {
        // The "color" option wins over a colour given without a name, and that one over the
        // inherited colour.
        style.color = step.GetColor("color", step.GetColor("", style.color));
        style.metal = step.Option("metal", style.metal);
        style.roughness = step.Option("rough", style.roughness);
        style.glow = step.Option("glow", style.glow);
        style.edge = step.Option("edge", style.edge);
        style.vary = step.Option("vary", style.vary);
        // Must come after the colour, whose assignment replaces the opacity too. Without "mark", a
        // new colour brings its own.
        style.color.a = step.Option("mark", style.color.a);
        style.uv = step.Option("uv", style.uv);
        return style;
    }

    /// Builds one thing, then turns, moves and colours it as its options say.
    void Build(const RecipeStep& step) {
        const State outer = state;
        // The named style comes first, so options on the same line can still change it. Nested
        // blocks then start from the result.
        if (step.Has("as")) state.style = StyleNamed(step.Text("as"));
        state.style = StyleOf(step, state.style);
        state.material = static_cast<int>(step.Option("material", static_cast<float>(state.material)));
        // The faces from this index on belong to this step; the moves and the material below apply
        // to them alone.
        const std::size_t first = parts.faces.size();
        MakeShape(step, first);
        const std::string_view along =
            step.Word() == "extrude" ? "" : step.Text("along");  // which chooses its own plane
        // Turns what was built along y towards x or z. This comes before "rotate", which thus acts
        // on the shape as already laid down.
        if (along == "x")
            parts.Move(first, Matrix4::Compose({}, Quaternion::Euler(0, 0, -90), Vector3::One()));
        else if (along == "z")
            parts.Move(first, Matrix4::Compose({}, Quaternion::Euler(90, 0, 0), Vector3::One()));
        if (step.Has("on")) {  // stands on the land that was built before
            const Vector3 at = step.Vector("at", {});
            parts.Move(first, Matrix4::Compose({0, parts.land.HeightAt(at.x, at.z), 0}, {}, Vector3::One()));
        }
        if (step.Has("at") || step.Has("rotate") || step.Has("scale"))
            parts.Move(first,
                       Matrix4::Compose(step.Vector("at", {}), Quaternion::Euler(step.Vector("rotate", {})),
                                        step.Vector("scale", Vector3::One(), true)));
        // The higher number wins: in a group with material 2, faces with 0 are raised to 2 while
        // those with 3 keep theirs.
        for (std::size_t i = first; i < parts.faces.size(); ++i)
            parts.faces[i].material = std::max(parts.faces[i].material, state.material);
        state = outer;
    }

    void MakeShape(const RecipeStep& step, std::size_t first) {
        const std::string& word = step.Word();
        // Plain shapes are tried first, so a word that AddShape accepts never gets to the commands
        // below.
        if (AddShape(parts, step, state.style)) return;
        if (word == "ground") {
            AddGround(parts, step, numbers, state.style);
        } else if (word == "group") {
            Follow(step.Line().below);
        } else if (word == "use") {
            const auto known = definitions.find(step.Text(""));
            if (known == definitions.end()) throw Error(Format("there is no part \"{0}\"", step.Text("")));
            // Faces made once are copied as they are, without the current style; Build still
            // places them and may raise their material.
            if (const auto ready = instances.find(known->first); ready != instances.end())
                parts.faces.insert(parts.faces.end(), ready->second.begin(), ready->second.end());
            else
                Follow(std::vector<RecipeLine>(known->second));
        } else if (word == "mirror") {
            Follow(step.Line().below);
            const std::string_view axis = step.Text("");
            if (axis != "x" && axis != "y" && axis != "z") throw Error("\"mirror\" needs x, y or z");
            // Starts at this step's first face, so just the block above is doubled.
            parts.Mirror(first, axis == "x" ? 0 : axis == "y" ? 1 : 2);
        } else if (word == "repeat") {
            Repeat(step);
        } else if (word == "scatter") {
            Scatter(step);
        } else {
            throw Error(Format("unknown command \"{0}\"", word));
        }
    }

    void Repeat(const RecipeStep& step) {
        const int count = std::clamp(static_cast<int>(step.Number(0)), 0, 10000);
        const Vector3 move = step.Vector("step", {}), turn = step.Vector("grow", {});
        Matrix4 place;
        // "rotate" of each copy over the last goes through "grow", since "rotate" places them all together.
        const Matrix4 next = Matrix4::Compose(move, Quaternion::Euler(turn), Vector3::One());
        for (int i = 0; i < count; ++i) {
            numbers.Set("i", static_cast<float>(i));
            const std::size_t first = parts.faces.size();
            // The block is followed again for each copy, so expressions with "i" and random
            // numbers can differ between copies.
            Follow(step.Line().below);
            parts.Move(first, place);
            place = place * next;
        }
    }

    void Scatter(const RecipeStep& step) {
        // Anywhere within a circle of that radius around the middle, turned and sized at random
        const int count = std::clamp(static_cast<int>(step.Number(0)), 0, 10000);
        const float radius = step.Option("within", 10), grow = step.Option("grow", 0.3f);
        // The generator is shared, so the seed also determines the random numbers drawn after this
        // step.
        if (step.Has("seed")) numbers.Seed(static_cast<std::uint32_t>(step.Option("seed", 1)));
        for (int i = 0; i < count; ++i) {
            numbers.Set("i", static_cast<float>(i));
            // The square root spreads the copies evenly over the area: a quarter of them should
            // fall within half the radius, and a draw of 0.25 gives just that half. The order of
            // the draws in this loop matters, as changing it would rearrange seeded models.
            const float away = std::sqrt(numbers.Random()) * radius, around = numbers.Random() * 2 * kPi;
            Vector3 at = {std::cos(around) * away, 0, std::sin(around) * away};
            if (step.Has("on")) {
                const Vector3 middle = step.Vector("at", {});
                // Relative to the middle, because Build later raises the whole group by the height
                // there. If the land is 3 high here and 2 at the middle, this gives 1, and 1 + 2
                // brings the copy back to 3.
                at.y = parts.land.HeightAt(middle.x + at.x, middle.z + at.z) -
                       parts.land.HeightAt(middle.x, middle.z);
            }
            const Quaternion turn = Quaternion::Euler(0, numbers.Random() * 360, 0);
            // A grow of 0.3 gives sizes from 0.7 to 1.3.
            const float size = 1 + (numbers.Random() * 2 - 1) * grow;
            const std::size_t first = parts.faces.size();
            Follow(step.Line().below);
            parts.Move(first, Matrix4::Compose(at, turn, Vector3::One() * size));
        }
    }

    const IncludedText& include;
    // Empty while the text passed in is read, otherwise the name of the included file.
    std::string file;
    RecipeNumbers numbers;
    // The maps compare with std::less<>, so a string_view can be looked up without making a
    // string.
    std::map<std::string, ModelStyle, std::less<>> styles;
    std::map<std::string, std::vector<RecipeLine>, std::less<>> definitions;
    std::map<std::string, std::vector<ModelFace>, std::less<>> instances;  // parts that are made once
    State state;
};

}  // namespace

ModelMeshes BuildModels(std::string_view text, const IncludedText& include) {
    ModelBuilder builder(include);
    builder.Follow(ReadRecipe(text));
    // Either kind of result is enough: a recipe with nothing but "mesh" blocks passes, and its
    // whole is then an empty mesh.
    if (builder.parts.faces.empty() && builder.meshes.empty()) throw Error("the model has no parts");
    return {builder.parts.Finish(), std::move(builder.meshes)};
}

MeshData BuildModel(std::string_view text, const IncludedText& include) {
    return BuildModels(text, include).whole;
}

MeshData BuildCollisionModel(std::string_view text, const IncludedText& include) {
    ModelBuilder builder(include);
    builder.Follow(ReadRecipe(text));
    // Removed after the recipe has run, so overlays still take part in steps such as "occlusion".
    // A recipe of overlays alone counts as empty, and separate meshes are ignored.
    std::erase_if(builder.parts.faces, [](const ModelFace& face) { return face.isOverlay; });
    if (builder.parts.faces.empty()) throw Error("the model has no parts");
    return builder.parts.Finish();
}

GroundSampler BuildGround(std::string_view text, const IncludedText& include) {
    ModelBuilder builder(include);
    builder.Follow(ReadRecipe(text));
    if (builder.parts.land.heights.empty()) throw Error("the model has no ground");
    // The sampler takes over the land, so it stays valid after the builder is gone. Ground made
    // inside a "mesh" block is not found here.
    return [land = std::move(builder.parts.land)](Vector2 p) {
        // The normal by central differences, one metre to each side.
        const Vector3 normal = {land.HeightAt(p.x - 1, p.y) - land.HeightAt(p.x + 1, p.y), 2,
                                land.HeightAt(p.x, p.y - 1) - land.HeightAt(p.x, p.y + 1)};
        return GroundSample{land.HeightAt(p.x, p.y), Normalized(normal),
                            land.reserved.contains({RoundToInt(p.x), RoundToInt(p.y)})};
    };
}

}  // namespace engine
