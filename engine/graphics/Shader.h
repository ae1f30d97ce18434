// Programs for the graphics card, written as short texts: what they need, and how a surface looks.
//
//     // The contour of a marked vehicle.
//     queue 3100
//     depth _ZTest                      # a number of the material: 4 nearer, 5 farther, 8 always
//     blend alpha
//     color _OutlineColor 1 0 0 1
//     float _OutlineWidth 4
//     keywords _SOFT
//     ---
//     void Vertex(inout VertexData v) { v.position += v.normal * _OutlineWidth * 0.01; }
//     void Surface(inout SurfaceData s) { s.color = _OutlineColor; }
//
// ARCHITECTURE.md lists all lines of the head, the members of VertexData and SurfaceData and the functions
// that bodies may call.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/Asset.h"
#include "engine/graphics/Properties.h"

namespace engine {

/// One bit for each keyword that any shader names, in the whole game.
using KeywordSet = std::uint64_t;
/// The keyword's bit; an Error when there are more than 64.
KeywordSet KeywordBit(std::string_view keyword);

class Shader : public Asset {
    ENGINE_CLASS(Shader)
public:
    Shader();
    ~Shader() override;
    /// An Error names the line that cannot be understood. Whether the card takes the program shows when it is
    /// first drawn: a refused one is logged and drawn as missing.
    static std::shared_ptr<Shader> FromText(std::string_view name, std::string_view text);
    /// A built-in one; null when there is none.
    static std::shared_ptr<Shader> Find(std::string_view name);

    int Queue() const;
    bool Has(PropertyName name) const { return defaults.Has(name); }
    const Properties& Defaults() const { return defaults; }
    /// The keywords that make a difference to this shader.
    KeywordSet Keywords() const;

    /// Shaders may offer cheaper forms: the one with the highest detail up to this is drawn.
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
