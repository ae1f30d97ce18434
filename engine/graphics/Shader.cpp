/*
 * Turns the text of a shader into its Code and its default properties. FromText goes through the
 * lines: those before the first "---" are header lines for HeaderParser, later ones are appended
 * unchanged to the GLSL section that was last opened. No GLSL is compiled here. Packing runs the
 * same parser for its errors but stores the plain text, which is parsed again on loading. Shaders
 * enter themselves into a list on construction and leave it on destruction, and InMemory searches
 * that list by path after the built-in ones.
 */
#include "engine/graphics/Shader.h"

#include <algorithm>
#include <charconv>
#include <map>

#include "engine/base/Log.h"
#include "engine/content/Packing.h"
#include "engine/graphics/ShaderCode.h"

namespace engine {
namespace {

// The words are views into `line`, so they are valid only as long as its text is. A blank line
// gives an empty list.
std::vector<std::string_view> Words(std::string_view line) {
    std::vector<std::string_view> words;
    while (true) {
        const std::size_t start = line.find_first_not_of(" \t\r");
        if (start == line.npos) return words;
        line.remove_prefix(start);
        // After the last word find_first_of returns npos, which the minimum turns into the length
        // of the rest.
        const std::size_t end = std::min(line.find_first_of(" \t\r"), line.size());
        words.push_back(line.substr(0, end));
        line.remove_prefix(end);
    }
}

/// Parses the header of a shader's text.
class HeaderParser {
public:
    HeaderParser(Shader::Code& code, Properties& defaults) : code(code), defaults(defaults) {}

    // Cuts off a trailing // comment first, so a line with nothing else counts as blank. A first
    // word that is no setting is taken for the type of a property, and ReadProperty rejects it if
    // it is none.
    void Read(std::string_view line) {
        words = Words(line.substr(0, std::min(line.find("//"), line.size())));
        if (words.empty()) return;
        const std::string_view what = words[0];
        if (what == "queue")
            code.queue = Queue();
        else if (what == "blend")
            code.renderState.blend = Choice<BlendMode>({"off", "alpha", "premultiplied", "add", "multiply"});
        else if (what == "depth")
            code.renderState.depthTest = NumberOrProperty(code.depthProperty, code.renderState.depthTest);
        else if (what == "cull")
            ReadCull();
        else if (what == "depth-write")
            code.renderState.depthWrite = OnOff();
        else if (what == "color-write")
            code.renderState.colorWrite = OnOff();
        else if (what == "stencil")
            code.renderState.stencil = Choice<StencilMode>({"off", "mark", "unmarked", "once"});
        else if (what == "offset")
            code.renderState.offset = Number(1);
        else if (what == "lighting")
            code.lit = OnOff();
        else if (what == "fog")
            code.fog = OnOff();
        else if (what == "tint")
            code.tint = OnOff();
        else if (what == "details")
            for (std::size_t i = 1; i < words.size(); ++i)
                code.details.push_back(Integer(i));
        else if (what == "keywords")
            for (std::size_t i = 1; i < words.size(); ++i)
                code.AddKeyword(words[i]);
        else if (what == "varying")
            code.varyings += Format("INOUT {0} {1};\n", Word(1), Word(2));
        else
            ReadProperty(what);
    }

private:
    std::string_view Word(std::size_t index) const {
        if (index >= words.size()) throw Error("something is missing after " + std::string(words[0]));
        return words[index];
    }
    // The whole word must be consumed: "4x" parses as 4 but leaves `end` before the x, and is an
    // error.
    float Number(std::size_t index) const {
        const std::string_view word = Word(index);
        float value = 0;
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
        if (error != std::errc() || end != word.data() + word.size())
            throw Error(std::string(word) + " is not a number");
        return value;
    }
    // Drops the fraction, so 2.7 gives 2.
    int Integer(std::size_t index) const {
        const float value = Number(index);
        // Written as a negated "less than" so that NaN, which from_chars accepts, fails too. It
        // also keeps the cast below within the range of int.
        if (!(std::abs(value) < 10'000)) throw Error(std::string(Word(index)) + " is too large");
        return static_cast<int>(value);
    }
    bool OnOff() const { return Choice<int>({"off", "on"}) == 1; }
    // The position in `names` becomes the value, so the order of the names must match the
    // enumerators of T. For "stencil mark" the position is 1.
    template <class T>
    T Choice(std::initializer_list<std::string_view> names) const {
        const auto at = std::find(names.begin(), names.end(), Word(1));
        if (at == names.end()) throw Error(std::string(words[0]) + " cannot be " + std::string(words[1]));
        return static_cast<T>(at - names.begin());
    }
    // A named queue may be followed by an offset: "transparent 10" gives 3010 and "transparent
    // -100" gives 2900. Any other word has to be a number, which is the queue itself.
    int Queue() const {
        static constexpr std::pair<std::string_view, int> kNames[] = {{"background", 1000},
                                                                      {"opaque", 2000},
                                                                      {"cut-out", Shader::kCutOutQueue},
                                                                      {"transparent", 3000},
                                                                      {"overlay", 4000}};
        const std::string_view word = Word(1);
        for (const auto& [name, value] : kNames) {
            if (word == name) return value + (words.size() > 2 ? Integer(2) : 0);
        }
        return Integer(1);
    }
    // A word that starts with an underscore names a material property. Its id goes to `property`,
    // and the fallback is returned so that the render state keeps the value it had. Indexing [0]
    // is valid because Words yields no empty words.
    std::uint8_t NumberOrProperty(int& property, std::uint8_t fallback) const {
        if (Word(1)[0] != '_') return static_cast<std::uint8_t>(Integer(1));
        property = PropertyName(Word(1)).Id();
        return fallback;
    }
    // Works like NumberOrProperty, but with names in place of numbers: none, front and back become
    // 0, 1 and 2.
    void ReadCull() {
        if (Word(1)[0] == '_')
            code.cullProperty = PropertyName(Word(1)).Id();
        else
            code.renderState.cull = Choice<std::uint8_t>({"none", "front", "back"});
    }
    // Records a property twice: as a uniform, from which the GLSL declaration is made, and as a
    // default value under the same name.
    void ReadProperty(std::string_view what) {
        using Kind = Properties::Kind;
        // Read before the type is checked, so an unknown word that stands alone is reported as
        // having something missing after it.
        const PropertyName name(Word(1));
        const auto add = [&](Kind kind, const char* type, int count = 1) {
            code.uniforms.push_back({name, kind, type, count});
        };
        // Index 0 is the third word, after type and name. Numbers left out at the end take the
        // fallback: "color _OutlineColor 1 0 0" has no fourth number, so its alpha is 1.
        const auto value = [&](std::size_t index, float fallback) {
            return index + 2 < words.size() ? Number(index + 2) : fallback;
        };
        if (what == "float" || what == "int") {
            add(what == "int" ? Kind::Int : Kind::Float, what == "int" ? "int" : "float");
            what == "int" ? defaults.SetInt(name, TruncateToInt(value(0, 0)))
                          : defaults.SetFloat(name, value(0, 0));
        } else if (what == "color") {
            add(Kind::Color, "vec4");
            defaults.SetColor(name, {value(0, 1), value(1, 1), value(2, 1), value(3, 1)});
        } else if (what == "vector") {
            add(Kind::Vector, "vec4");
            defaults.SetVector(name, {value(0, 0), value(1, 0), value(2, 0), value(3, 0)});
        } else if (what == "vectors") {
            // The count is required. A negative one becomes 0, since it would turn into a huge
            // size for the std::vector below.
            const int count = std::max(Integer(2), 0);
            add(Kind::Vector, "vec4", count);
            defaults.SetVectors(name, std::vector<Vector4>(count));
        } else if (what == "matrix") {
            add(Kind::Matrix, "mat4");
            defaults.SetMatrix(name, {});
        } else if (what == "texture" || what == "cube" || what == "array") {
            // Counted before the new one is added, so exactly kMaxTextures are accepted.
            // FindUniforms deals out units from 0 upwards, and this limit keeps them below the
            // units of the engine.
            const auto isTexture = [](const auto& uniform) { return uniform.kind == Kind::Texture; };
            if (std::ranges::count_if(code.uniforms, isTexture) == Shader::Code::kMaxTextures)
                throw Error(Format("more than {0} textures", Shader::Code::kMaxTextures));
            add(Kind::Texture, what == "cube"    ? "samplerCube"
                               : what == "array" ? "sampler2DArray"
                                                 : "sampler2D");
            // Without a third word the default is white. A name other than these three is no error
            // but gives the Missing texture.
            defaults.SetTexture(name, words.size() < 3 || words[2] == "white" ? Texture::White()
                                      : words[2] == "black"                   ? Texture::Black()
                                      : words[2] == "flat"                    ? Texture::FlatNormals()
                                                                              : Texture::Missing());
        } else {
            throw Error("unknown word " + std::string(what));
        }
    }

    Shader::Code& code;
    Properties& defaults;
    // Views into the line that Read was last given; they must not be used after it returns.
    std::vector<std::string_view> words;
};

}  // namespace

// Shaders are packed as text; packing validates their headers.
static void PackShader(PackSource& source, ByteWriter& packed) {
    // The parsed shader is dropped at once. The call is made for the Error it throws, which
    // carries the source's path and the line.
    Shader::FromText(source.Path(), source.Text());
    packed.AddText(source.Text());
}
static const PackStep shaderStep(".shader", Shader::Class(), &PackShader);
// The maker holds its own copy of the text through a shared_ptr, so it does not depend on `bytes`,
// and copies of the maker share one string. Each call parses it into a new Shader.
static const AssetKind shaders(Shader::Class(), [](std::span<const std::byte> bytes) -> AssetMaker {
    auto text = std::make_shared<std::string>(ByteReader(bytes).ReadText());
    return [text](References&) { return Shader::FromText("(packed)", *text); };
});

// Never destroyed, so that a shader which dies during static destruction can still remove itself.
// The pointers don't own the shaders.
static std::vector<Shader*>& ShadersInMemory() {
    static std::vector<Shader*>& shaders = *new std::vector<Shader*>;
    return shaders;
}

Shader::Shader() : code(std::make_unique<Code>()) {
    ShadersInMemory().push_back(this);
}
// Without this InMemory would read the path of a destroyed shader.
Shader::~Shader() {
    std::erase(ShadersInMemory(), this);
}

// Built-in shaders win over loaded ones with the same path, and the first request parses them.
// Find keeps a built-in one alive for good, but a loaded one is valid only while somebody else
// owns it.
Shader* Shader::InMemory(std::string_view path) {
    if (const std::shared_ptr<Shader> builtIn = Find(path)) return builtIn.get();
    const auto found = std::ranges::find(ShadersInMemory(), path, &Shader::Path);
    return found == ShadersInMemory().end() ? nullptr : *found;
}

std::shared_ptr<Shader> Shader::FromText(std::string_view name, std::string_view text) {
    auto shader = std::make_shared<Shader>();
    shader->SetPath(name);
    Code& code = *shader->code;
    HeaderParser header(code, shader->defaults);
    std::string* section = nullptr;  // null in the header
    int number = 0;
    while (!text.empty()) {
        // The last line may lack its newline: `end` is then the whole length, and the next step
        // removes no more than there is.
        const std::size_t end = std::min(text.find('\n'), text.size());
        const std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        ++number;
        try {
            if (line.starts_with("---")) {
                const std::vector<std::string_view> words = Words(line.substr(3));
                // A bare "---" opens the functions. A section that is opened twice goes on where
                // it ended.
                const std::string_view what = words.empty() ? "functions" : words[0];
                section = what == "functions"    ? &code.common
                          : what == "vertex"     ? &code.vertex
                          : what == "surface"    ? &code.surface
                          : what == "fullscreen" ? &code.fullScreen
                          : what == "shape"      ? &code.shape
                                                 : nullptr;
                if (!section) throw Error("unknown section " + std::string(what));
            } else if (section) {
                // The newline has to be put back, or a // comment or a # directive in the GLSL
                // would swallow the line after it.
                section->append(line).push_back('\n');
            } else {
                header.Read(line);
            }
        } catch (const Error& error) {
            throw Error(Format("shader {0}, line {1}: {2}", name, number, error.what()));
        }
    }
    // Code::Variant goes through the details in ascending order and relies on it.
    std::sort(code.details.begin(), code.details.end());
    // The keywords that the engine sets itself
    if (code.lit) {
        for (const char* keyword : {"_LIGHTMAP", "_LIGHT_PROBE", "_LOCAL_LIGHTS", "_SIMPLE_LIGHTING"})
            code.AddKeyword(keyword);
    }
    if (code.fog) {
        // _SIMPLE_LIGHTING is in both lists; AddKeyword ignores it the second time.
        for (const char* keyword : {"_FOG_CUBEMAP", "_FOG_PROBES", "_SIMPLE_LIGHTING"})
            code.AddKeyword(keyword);
    }
    return shader;
}

// Parses a built-in shader on the first request and shares that one object from then on. Unknown
// names are not remembered, so each such request searches the list again.
std::shared_ptr<Shader> Shader::Find(std::string_view name) {
    static auto& known = *new std::map<std::string, std::shared_ptr<Shader>, std::less<>>;
    if (const auto at = known.find(name); at != known.end()) return at->second;
    for (const auto& builtIn : shader_text::BuiltIns()) {
        if (name != builtIn.name) continue;
        // The shared text goes on in the section in which the shader's own text ends. If parsing
        // throws, nothing is stored.
        return known.emplace(name, FromText(name, std::string(builtIn.text) + builtIn.sharedText))
            .first->second;
    }
    return nullptr;
}

int Shader::Queue() const {
    return code->queue;
}
}  // namespace engine

ENGINE_MEMBERS(engine::Shader, engine::Asset) {}
