#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/graphics/Renderer.h"

/// Gives an object its own material instances, shared by its renderers in all LODs, and changes them together. This is
/// how two vehicles of one model get different paint.
class SharedMaterialsHandler : public engine::Component {
    ENGINE_CLASS(SharedMaterialsHandler)
public:
    /// A renderer with this tag gets a copy of its own.
    static constexpr std::string_view IGNORE_TAG = "IgnoreMaterial";

    void EnableKeyword(std::string_view keyword, bool enable);
    void SetTexture(engine::PropertyName name, std::shared_ptr<engine::Texture> texture);
    void SetTextureScale(engine::PropertyName name, engine::Vector2 scale);
    void SetFloat(engine::PropertyName name, float value);
    /// Affects the materials that have this property. The original colour is kept for ResetColor.
    void SetColor(engine::PropertyName name, engine::Color color);
    void ResetColor(engine::PropertyName name);

    /// The handler on the component's object; logs an error and returns null when there is none.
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
