// Surface shaders: render state and properties, followed by short GLSL sections.
//
//     queue transparent                // The contour of a marked vehicle
//     blend alpha
//     depth _ZTest                     // a number of the material: 4 nearer, 5 farther, 8 always
//     lighting off
//     color _OutlineColor 1 0 0 1
//     float _OutlineWidth 4
//     --- vertex
//     v.position += v.normal * _OutlineWidth * 0.01;
//     --- surface
//     s.color = _OutlineColor.rgb;
//     s.alpha = _OutlineColor.a;
//
// SHADERS.md beside this file is the reference.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/Asset.h"
#include "engine/graphics/Keyword.h"
#include "engine/graphics/Properties.h"

namespace engine {

class Shader : public Asset {
    ENGINE_CLASS(Shader)
public:
    Shader();
    ~Shader() override;
    /// Throws an Error with the line number on a syntax error. The GLSL is compiled when it is first drawn: a
    /// compile error is logged and the "Missing" shader is used.
    static std::shared_ptr<Shader> FromText(std::string_view name, std::string_view text);
    /// A built-in one; null when there is none.
    static std::shared_ptr<Shader> Find(std::string_view name);
    /// A built-in or loaded one, by its path; null when there is none.
    static Shader* InMemory(std::string_view path);

    /// Queues from kFirstBlendedQueue on are sorted back to front and cast no shadows.
    static constexpr int kCutOutQueue = 2450, kFirstBlendedQueue = 2500;
    int Queue() const;
    bool Has(PropertyName name) const { return defaults.Has(name); }
    const Properties& Defaults() const { return defaults; }

    /// Shader level of detail: the variant with the highest detail up to this is used.
    int MaximumDetail() const { return maximumDetail; }
    void SetMaximumDetail(int value) { maximumDetail = value; }

    struct Program;  // for the renderer
    struct Code;
    Code& GetCode() const { return *code; }

private:
    std::unique_ptr<Code> code;
    Properties defaults;
    int maximumDetail = 1000;
};

}  // namespace engine
