/*
 * Blends the settings of the enabled volumes into one result per settings class. Volumes enter and
 * leave the shared stack as they are enabled and disabled. A request finds or makes the result for
 * its class and, once a frame, resets it to its defaults and applies the volumes by rising
 * priority. Parameters of two instances are matched by their index in the owner's list.
 */
#include "engine/graphics/Volume.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Camera.h"
#include "engine/scene/World.h"

namespace engine {

// Runs while the owner's members are constructed, which puts the list in the order of declaration.
// It holds plain pointers into the owner.
VolumeParameter::VolumeParameter(VolumeSettings& owner) {
    owner.parameters.push_back(this);
}

float Volume::WeightAt(Vector3 position) const {
    if (isGlobal) return weight;
    const Vector3 local = GetObject().PointToLocal(position), half = size / 2;
    const Vector3 scale = GetObject().LocalScale();
    const auto beyond = [](float at, float edge, float scale) {
        return std::max(std::abs(at) - edge, 0.0f) * scale;
    };
    // Local distances are scaled back to world lengths. With size 2, scale 3 and a local x of 1.5,
    // the point is 0.5 * 3 = 1.5 outside; a blendDistance of 3 then halves the weight.
    const float distance = Length(Vector3{beyond(local.x, half.x, scale.x), beyond(local.y, half.y, scale.y),
                                          beyond(local.z, half.z, scale.z)});
    if (distance <= 0) return weight;
    // A blendDistance of 0 makes a hard edge and must not become a divisor.
    return blendDistance > 0 ? weight * Clamp01(1 - distance / blendDistance) : 0;
}

void Volume::OnEnable() {
    VolumeStack::Get().volumes.push_back(this);
}
void Volume::OnDisable() {
    std::erase(VolumeStack::Get().volumes, this);
}

VolumeStack& VolumeStack::Get() {
    // Not destroyed at exit, so volumes that are disabled late can still remove themselves.
    static VolumeStack& stack = *new VolumeStack;
    return stack;
}

const VolumeSettings& VolumeStack::Settings(const ClassInfo& wanted) {
    Blended* known = nullptr;
    for (Blended& entry : blended) {
        if (&entry.settings->GetClass() == &wanted) known = &entry;
    }
    if (!known) {
        std::unique_ptr<Object> made = wanted.make();
        known = &blended.emplace_back();
        // The settings have their own allocation, so references handed out earlier survive the
        // growth of the list.
        known->settings.reset(static_cast<VolumeSettings*>(made.release()));
    }
    const std::int64_t frame = World::Exists() ? World::Current().FrameCount() : 0;
    // Without a world there is no frame to compare, so the values are blended at every request.
    if (known->frame != frame || !World::Exists()) {
        known->frame = frame;
        Blend(*known->settings);
    }
    return *known->settings;
}

void VolumeStack::Blend(VolumeSettings& result) {
    for (VolumeParameter* parameter : result.parameters)
        parameter->Restore();
    // Stable, so volumes of equal priority keep their order and the later one has the last word.
    if (!std::ranges::is_sorted(volumes, {}, &Volume::priority))  // a stable sort allocates
        std::ranges::stable_sort(volumes, {}, &Volume::priority);
    const Camera* camera = Camera::Main();
    const Vector3 position = camera ? camera->GetObject().Position() : Vector3();
    for (const Volume* volume : volumes) {
        const float weight = volume->WeightAt(position);
        if (weight <= 0) continue;
        for (const auto& settings : volume->settings) {
            // Only the very same class will do, since the indices below and the cast in
            // VolumeValue rely on it.
            if (!settings || &settings->GetClass() != &result.GetClass()) continue;
            for (std::size_t i = 0; i < result.parameters.size(); ++i) {
                // A start of 1 blended towards 3 at weight 0.5 gives 2; a later volume with 0 at
                // weight 0.5 makes that 1.
                if (settings->parameters[i]->isSet)
                    result.parameters[i]->Blend(*settings->parameters[i], weight);
            }
        }
    }
}

}  // namespace engine

ENGINE_MEMBERS(engine::VolumeSettings, engine::Asset) {}
ENGINE_MEMBERS(engine::Volume, engine::Component) {
    members.Field("isGlobal", &Volume::isGlobal);
    members.Field("size", &Volume::size);
    members.Field("blendDistance", &Volume::blendDistance);
    members.Field("weight", &Volume::weight);
    members.Field("priority", &Volume::priority);
    members.Field("settings", &Volume::settings);
}
