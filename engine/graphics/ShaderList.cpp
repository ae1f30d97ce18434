/*
 * Compiles listed variants ahead of their first use, spread over several calls. An entry is a
 * shader's path followed by its keywords, the form in which Code::Variant adds names to Compiled.
 * Compile keeps no position: it starts from the top each time and passes quickly over what Variant
 * already has.
 */
#include "engine/graphics/ShaderList.h"

#include <algorithm>
#include <chrono>

#include "engine/base/Lockstep.h"
#include "engine/graphics/SceneDrawer.h"

namespace engine {
namespace {

/// Where the keywords begin.
std::size_t EndOfPath(std::string_view variant) {
    // For "Lit _TEXTURED" this is 3. A path may contain spaces, but not one followed by an
    // underscore.
    return std::min(variant.find(" _"), variant.size());
}

void CompileVariant(std::string_view variant) {
    const std::size_t end = EndOfPath(variant);
    const Shader* const shader = Shader::InMemory(variant.substr(0, end));
    if (!shader) return;
    KeywordSet on = SceneDrawer::Get().batches.keywords;
    // The space on both sides makes whole words match: _FOG is not found in "_FOG_PROBES".
    for (const auto& [name, bit] : shader->GetCode().keywords) {
        // Each word of the rest begins with a space.
        if (std::string(variant.substr(end)).append(" ").find(" " + name + " ") != std::string::npos)
            on |= bit;
    }
    VariantOf(*shader, DrawKind::Color, on);
}

}  // namespace

std::vector<std::string> ShaderList::Shaders() const {
    std::vector<std::string> paths;
    for (const std::string& variant : variants) {
        std::string path = variant.substr(0, EndOfPath(variant));
        // Compares with the previous path only, so a shader's variants must stand together for it
        // to appear once.
        if (paths.empty() || paths.back() != path) paths.push_back(std::move(path));
    }
    return paths;
}

bool ShaderList::Compile() const {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds kTimePerFrame(100);
    if (!Gl::Exists()) return true;
    const auto start = Clock::now();
    // The time is checked before each variant, so the last one may overrun: at 60 ms each, two are
    // compiled per call. A shader that isn't in memory is passed over and doesn't hold up the
    // result.
    return std::ranges::all_of(variants, [&](const std::string& variant) {
        if (Clock::now() - start > kTimePerFrame && !Lockstep::IsOn()) return false;
        CompileVariant(variant);
        return true;
    });
}

std::vector<std::string>& ShaderList::Compiled() {
    static std::vector<std::string>& compiled = *new std::vector<std::string>;
    return compiled;
}

}  // namespace engine

ENGINE_MEMBERS(engine::ShaderList, engine::Asset) {
    members.Field("variants", &ShaderList::variants);
}
