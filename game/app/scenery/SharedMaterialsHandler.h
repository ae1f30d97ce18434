#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/graphics/Renderer.h"

/// Gives an object copies of its materials, which its renderers at all levels of detail share, and changes them
/// together: so one vehicle gets another paint than the next.
class SharedMaterialsHandler : public engine::Component {
    ENGINE_CLASS(SharedMaterialsHandler)
public:
    /// A renderer with this tag gets a copy of its own.
    static constexpr std::string_view IGNORE_TAG = "IgnoreMaterial";

    void EnableKeyword(std::string_view keyword, bool enable);
    void SetTexture(engine::PropertyName name, std::shared_ptr<engine::Texture> texture);
    void SetTextureScale(engine::PropertyName name, engine::Vector2 scale);
    void SetFloat(engine::PropertyName name, float value);
    /// Where the material has that colour. The first colour that was replaced is remembered,
    void SetColor(engine::PropertyName name, engine::Color color);
    /// and comes back here.
    void ResetColor(engine::PropertyName name);

    /// That of the component's object; null, and a logged error, when there is none.
    static SharedMaterialsHandler* TryGetHandler(const engine::Component& context);

protected:
    void OnStart() override;

private:
    struct SharedMaterial {
        std::shared_ptr<engine::Material> material;
        std::optional<engine::Color> defaultColor = {};
    };
    std::vector<engine::Renderer*> FindRenderers() const;

    std::vector<engine::Handle<engine::Renderer>> detachedList;  // these get copies of their own too
    std::vector<SharedMaterial> sharedMaterials;
};
