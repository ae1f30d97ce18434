#include "engine/graphics/Shader.h"

#include <algorithm>
#include <charconv>
#include <map>

#include "engine/base/Log.h"
#include "engine/graphics/ShaderCode.h"

namespace engine {
namespace {

std::vector<std::string_view> Words(std::string_view line) {
    std::vector<std::string_view> words;
    while (true) {
        const std::size_t start = line.find_first_not_of(" \t\r");
        if (start == line.npos) return words;
        line.remove_prefix(start);
        const std::size_t end = std::min(line.find_first_of(" \t\r"), line.size());
        words.push_back(line.substr(0, end));
        line.remove_prefix(end);
    }
}

/// Parses the header of a shader's text.
class HeadReader {
public:
    HeadReader(Shader::Code& code, Properties& defaults) : code(code), defaults(defaults) {}

    void Read(std::string_view line) {
        words = Words(line.substr(0, std::min(line.find("//"), line.size())));
        if (words.empty()) return;
        const std::string_view what = words[0];
        if (what == "queue")
            code.queue = Queue();
        else if (what == "blend")
            code.renderState.blend = Choice<Gl::Blend>({"off", "alpha", "premultiplied", "add", "multiply"});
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
                code.details.push_back(static_cast<int>(Number(i)));
        else if (what == "keywords")
            for (std::size_t i = 1; i < words.size(); ++i)
                AddKeyword(words[i]);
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
    float Number(std::size_t index) const {
        const std::string_view word = Word(index);
        float value = 0;
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
        if (error != std::errc() || end != word.data() + word.size())
            throw Error(std::string(word) + " is no number");
        return value;
    }
    bool OnOff() const { return Choice<int>({"off", "on"}) == 1; }
    template <class T>
    T Choice(std::initializer_list<std::string_view> names) const {
        const auto at = std::find(names.begin(), names.end(), Word(1));
        if (at == names.end()) throw Error(std::string(words[0]) + " cannot be " + std::string(words[1]));
        return static_cast<T>(at - names.begin());
    }
    int Queue() const {
        static constexpr std::pair<std::string_view, int> kNames[] = {{"background", 1000},
                                                                      {"opaque", 2000},
                                                                      {"cut-out", 2450},
                                                                      {"transparent", 3000},
                                                                      {"overlay", 4000}};
        const std::string_view word = Word(1);
        for (const auto& [name, value] : kNames) {
            if (word == name) return value + (words.size() > 2 ? static_cast<int>(Number(2)) : 0);
        }
        return static_cast<int>(Number(1));
    }
    std::uint8_t NumberOrProperty(int& property, std::uint8_t fallback) const {
        if (Word(1)[0] != '_') return static_cast<std::uint8_t>(Number(1));
        property = PropertyName(Word(1)).Id();
        return fallback;
    }
    void ReadCull() {
        if (Word(1)[0] == '_')
            code.cullProperty = PropertyName(Word(1)).Id();
        else
            code.renderState.cull = Choice<std::uint8_t>({"none", "front", "back"});
    }
    void AddKeyword(std::string_view name) {
        code.keywords.emplace_back(name, KeywordBit(name));
        code.keywordMask |= KeywordBit(name);
    }

    void ReadProperty(std::string_view what) {
        using Kind = Properties::Kind;
        const PropertyName name(Word(1));
        const auto add = [&](Kind kind, const char* type, int count = 1) {
            code.uniforms.push_back({name, kind, type, count});
        };
        const auto value = [&](std::size_t index, float fallback) {
            return index + 2 < words.size() ? Number(index + 2) : fallback;
        };
        if (what == "float" || what == "int") {
            add(what == "int" ? Kind::Int : Kind::Float, what == "int" ? "int" : "float");
            what == "int" ? defaults.SetInt(name, static_cast<int>(value(0, 0)))
                          : defaults.SetFloat(name, value(0, 0));
        } else if (what == "color") {
            add(Kind::Color, "vec4");
            defaults.SetColor(name, {value(0, 1), value(1, 1), value(2, 1), value(3, 1)});
        } else if (what == "vector") {
            add(Kind::Vector, "vec4");
            defaults.SetVector(name, {value(0, 0), value(1, 0), value(2, 0), value(3, 0)});
        } else if (what == "vectors") {
            const int count = static_cast<int>(Number(2));
            add(Kind::Vector, "vec4", count);
            defaults.SetVectors(name, std::vector<Vector4>(count));
        } else if (what == "matrix") {
            add(Kind::Matrix, "mat4");
            defaults.SetMatrix(name, {});
        } else if (what == "texture" || what == "cube" || what == "array") {
            const auto isTexture = [](const auto& uniform) { return uniform.kind == Kind::Texture; };
            if (std::ranges::count_if(code.uniforms, isTexture) == Shader::Code::kMaxTextures)
                throw Error(Format("more than {0} textures", Shader::Code::kMaxTextures));
            add(Kind::Texture, what == "cube"    ? "samplerCube"
                               : what == "array" ? "sampler2DArray"
                                                 : "sampler2D");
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
    std::vector<std::string_view> words;
};

}  // namespace

KeywordSet KeywordBit(std::string_view keyword) {
    static auto& known = *new std::map<std::string, KeywordSet, std::less<>>;
    if (const auto at = known.find(keyword); at != known.end()) return at->second;
    if (known.size() == 64) throw Error("too many shader keywords: " + std::string(keyword));
    const KeywordSet bit = KeywordSet{1} << known.size();
    known.emplace(keyword, bit);
    return bit;
}

Shader::Shader() : code(std::make_unique<Code>()) {}
Shader::~Shader() = default;

std::shared_ptr<Shader> Shader::FromText(std::string_view name, std::string_view text) {
    auto shader = std::make_shared<Shader>();
    shader->SetPath(name);
    Code& code = *shader->code;
    HeadReader head(code, shader->defaults);
    std::string* section = nullptr;  // null in the header
    int number = 0;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find('\n'), text.size());
        const std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        ++number;
        try {
            if (line.starts_with("---")) {
                const std::vector<std::string_view> words = Words(line.substr(3));
                const std::string_view what = words.empty() ? "functions" : words[0];
                section = what == "functions"    ? &code.common
                          : what == "vertex"     ? &code.vertex
                          : what == "surface"    ? &code.surface
                          : what == "fullscreen" ? &code.fullScreen
                          : what == "shape"      ? &code.shape
                                                 : nullptr;
                if (!section) throw Error("unknown section " + std::string(what));
            } else if (section) {
                section->append(line).push_back('\n');
            } else {
                head.Read(line);
            }
        } catch (const Error& error) {
            throw Error(Format("shader {0}, line {1}: {2}", name, number, error.what()));
        }
    }
    std::sort(code.details.begin(), code.details.end());
    // The keywords that the engine sets itself
    const auto add = [&](std::string_view keyword) {
        if (code.keywordMask & KeywordBit(keyword)) return;
        code.keywords.emplace_back(keyword, KeywordBit(keyword));
        code.keywordMask |= KeywordBit(keyword);
    };
    if (code.lit) add("_LIGHTMAP"), add("_LIGHT_PROBE"), add("_LAMPS"), add("_SIMPLE_LIGHTING");
    if (code.fog) add("_FOG_CUBEMAP"), add("_FOG_PROBES"), add("_SIMPLE_LIGHTING");
    return shader;
}

std::shared_ptr<Shader> Shader::Find(std::string_view name) {
    static auto& known = *new std::map<std::string, std::shared_ptr<Shader>, std::less<>>;
    if (const auto at = known.find(name); at != known.end()) return at->second;
    for (const auto& builtIn : shader_text::BuiltIns()) {
        if (name == builtIn.name) return known.emplace(name, FromText(name, builtIn.text)).first->second;
    }
    return nullptr;
}

int Shader::Queue() const {
    return code->queue;
}
KeywordSet Shader::Keywords() const {
    return code->keywordMask;
}

// --- Programs

Shader::Code::~Code() {
    for (const auto& program : programs) {
        if (program->name) Enqueue(glDeleteProgram, program->name.value);
    }
}

Shader::Program* Shader::Code::Get(const Shader& shader, DrawKind kind, KeywordSet on, bool skinned) {
    on &= keywordMask;
    int detail = 0;
    for (const int offered : details) {
        if (offered <= shader.MaximumDetail() || detail == 0) detail = offered;
    }
    Program* program = nullptr;
    for (const auto& known : programs) {
        if (known->kind == kind && known->keywords == on && known->skinned == skinned &&
            known->detail == detail)
            program = known.get();
    }
    if (program && (program->name || program->name.value == ~0u)) return program->name ? program : nullptr;

    if (!program) program = programs.emplace_back(std::make_unique<Program>()).get();
    *program = {};
    program->kind = kind;
    program->keywords = on;
    program->skinned = skinned;
    program->detail = detail;
    const GLuint linked = Gl::Link(shader.Path(), VertexText(*program), FragmentText(*program));
    if (!linked) {
        program->name.value = ~0u;  // failed: log it only once
        return nullptr;
    }
    program->name.Take(linked);
    Gl::UseProgram(linked);
    RunAndWait([&] { FindUniforms(*program); });
    return program;
}

void Shader::Code::FindUniforms(Program& program) const {
    const GLuint linked = program.name.value;
    if (const GLuint block = glGetUniformBlockIndex(linked, "Frame"); block != GL_INVALID_INDEX)
        glUniformBlockBinding(linked, block, 0);
    if (const GLuint block = glGetUniformBlockIndex(linked, "Joints"); block != GL_INVALID_INDEX)
        glUniformBlockBinding(linked, block, 1);
    const auto find = [&](const char* name) { return glGetUniformLocation(linked, name); };
    int unit = 0;
    for (const Uniform& uniform : uniforms) {
        const std::string name(uniform.name.Text());
        if (const GLint at = find((name + "_ST").c_str()); at >= 0)
            program.slots.push_back(
                {PropertyName(name + "_ST").Id(), Properties::Kind::Vector, at, 0, 1, 0, true});
        const GLint at = find(name.c_str());
        if (at < 0) continue;
        Program::Slot slot{uniform.name.Id(), uniform.kind, at, 0, uniform.count};
        if (uniform.kind == Properties::Kind::Texture) {
            slot.unit = unit++;
            slot.target = uniform.type == "samplerCube"      ? GL_TEXTURE_CUBE_MAP
                          : uniform.type == "sampler2DArray" ? GL_TEXTURE_2D_ARRAY
                                                             : GL_TEXTURE_2D;
            glUniform1i(at, slot.unit);
        }
        program.slots.push_back(slot);
    }
    glUniform1i(find("_ShadowMap"), 15);
    glUniform1i(find("_DepthTexture"), 14);
    glUniform1i(find("_Lightmap"), 13);
    glUniform1i(find("_CustomFogCubemap"), 12);
    program.lightmapScaleOffset = find("_LightmapScaleOffset");
    program.lightProbe = find("_LightProbe");
    program.fogMips = find("_FogMips");
    program.receives = find("_ReceivesShadows");
    program.clip = find("_Clip");
    program.opacity = find("_Opacity");
    program.transform = find("_Transform");
}

std::string Shader::Code::Declarations() const {
    std::string text;
    for (const Uniform& uniform : uniforms) {
        const std::string name(uniform.name.Text());
        text += "uniform " + std::string(uniform.type.starts_with("sampler") ? "highp " : "") + uniform.type +
                " " + name + (uniform.count > 1 ? "[" + std::to_string(uniform.count) + "]" : "") + ";\n";
        if (uniform.type == "sampler2D") text += "uniform vec4 " + name + "_ST;\n";
    }
    return text + varyings;
}

std::string Shader::Code::VertexText(const Program& program) const {
    std::string text = "#version 300 es\n#define VERTEX 1\n#define INOUT out\n";
    std::string head;
    for (const auto& [name, bit] : keywords) {
        if (program.keywords & bit) head += "#define " + name + " 1\n";
    }
    if (program.skinned) head += "#define SKINNED 1\n";
    if (lit) head += "#define LIT 1\n";
    if (tint) head += "#define TINT 1\n";
    if (program.kind == DrawKind::Depth) head += "#define DEPTH_ONLY 1\n";
    head += "#define DETAIL " + std::to_string(program.detail) + "\n";
    text += head + shader_text::kFrame;
    text += Declarations() + common;
    if (program.kind == DrawKind::FullScreen)
        return text +
               "out vec2 vUv;\nvoid main() { vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;\n"
               "vUv = corner; gl_Position = vec4(corner * 2.0 - 1.0, 0.0, 1.0); }\n";
    if (program.kind == DrawKind::Shape)
        return text +
               "layout(location = 0) in vec2 aPosition;\nlayout(location = 5) in vec2 aUv;\n"
               "layout(location = 3) in vec4 aColor;\nlayout(location = 4) in vec4 aText;\nuniform mat4 "
               "_Transform;\n"
               "out vec2 vUv, vPosition;\nout vec4 vColor, vText;\n"
               "void main() { vUv = aUv; vPosition = aPosition; vColor = aColor; vText = aText;\n"
               "gl_Position = _Transform * vec4(aPosition, 0.0, 1.0); }\n";
    std::string body = shader_text::kVertex;
    const std::string mark = "//BODY//";
    return text + body.replace(body.find(mark), mark.size(), vertex);
}

std::string Shader::Code::FragmentText(const Program& program) const {
    std::string text = "#version 300 es\n#define FRAGMENT 1\n#define INOUT in\n";
    for (const auto& [name, bit] : keywords) {
        if (program.keywords & bit) text += "#define " + name + " 1\n";
    }
    if (program.kind == DrawKind::Depth && !IsCutOut())
        return text + "precision mediump float;\nvoid main() {}\n";
    text += "#define DETAIL " + std::to_string(program.detail) + "\n";
    if (lit) text += "#define LIT 1\n";
    if (fog) text += "#define FOG 1\n";
    if (program.kind == DrawKind::Depth) text += "#define DEPTH_ONLY 1\n";
    if (IsCutOut()) text += "#define CUT_OUT 1\n";
    text += shader_text::kFrame;
    text += Declarations();
    if (program.kind == DrawKind::FullScreen)
        return text + common +
               "in vec2 vUv;\nout vec4 oColor;\nvoid main() { vec2 uv = vUv; vec4 color = vec4(1.0);\n" +
               fullScreen + "oColor = color; }\n";
    if (program.kind == DrawKind::Shape)
        return text + common +
               "uniform vec4 _Clip;\nuniform float _Opacity;\nin vec2 vUv, vPosition;\n"
               "in vec4 vColor, vText;\nout vec4 oColor;\nvoid main() {\n"
               "if (any(lessThan(vPosition, _Clip.xy)) || any(greaterThan(vPosition, _Clip.zw))) discard;\n"
               "vec2 uv = vUv; vec4 color = vColor, text = vText;\n" +
               shape + "color.a *= _Opacity; oColor = color; }\n";
    std::string body = shader_text::kLight;
    const std::string mark = "//FUNCTIONS//", mark2 = "//BODY//";
    body.replace(body.find(mark), mark.size(), common);
    return text + body.replace(body.find(mark2), mark2.size(), surface);
}

}  // namespace engine

ENGINE_MEMBERS(engine::Shader, engine::Asset) {}
