// Global or local settings, blended by the camera's position: fog, wind, colour grading.
//
//     class Wind : public VolumeSettings {                       // Wind.h
//         ENGINE_CLASS(Wind)
//     public:
//         VolumeFloat strength{*this, 1, 0, 3};                  // starts at 1, stays within 0..3
//         VolumeValue<std::shared_ptr<Texture>> phaseMap{*this};
//     };
//
// A volume names assets that say only what differs, "storm.asset.json": {"class": "Wind", "strength": 2}.
#pragma once

#include <memory>
#include <vector>

#include "engine/content/Asset.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class VolumeSettings;

/// One value of the settings, with a flag for whether a volume overrides it.
class VolumeParameter {
public:
    bool isSet = false;

protected:
    VolumeParameter() = default;
    explicit VolumeParameter(VolumeSettings& owner);
    ~VolumeParameter() = default;
    // A copy does not take over the original's entry in its owner's list.
    VolumeParameter(const VolumeParameter& other) : isSet(other.isSet) {}
    VolumeParameter& operator=(const VolumeParameter& other) {
        isSet = other.isSet;
        return *this;
    }

private:
    friend class VolumeStack;
    virtual void Blend(const VolumeParameter& towards, float weight) = 0;
    virtual void Restore() = 0;
};

/// Numbers and colours are interpolated; other types switch as soon as the weight is above 0.
template <class T>
class VolumeValue : public VolumeParameter {
public:
    VolumeValue() = default;
    explicit VolumeValue(VolumeSettings& owner, T start = {})
        : VolumeParameter(owner), value(start), start(start) {}
    explicit VolumeValue(T value, bool isSet = false) : value(value), start(value) { this->isSet = isSet; }

    operator const T&() const { return value; }
    const T& Get() const { return value; }
    void Set(T wanted) {
        value = std::move(wanted);
        isSet = true;
    }

protected:
    T value{}, start{};

private:
    void Blend(const VolumeParameter& towards, float weight) override {
        const T& other = static_cast<const VolumeValue&>(towards).value;
        if constexpr (requires { Lerp(value, other, weight); })
            value = Lerp(value, other, weight);
        else if (weight > 0)
            value = other;
    }
    void Restore() override { value = start; }
};

/// A number that stays within its range.
class VolumeFloat : public VolumeValue<float> {
public:
    VolumeFloat() = default;
    explicit VolumeFloat(VolumeSettings& owner, float start = 0, float min = -INFINITY, float max = INFINITY)
        : VolumeValue(owner, start), min(min), max(max) {}
    void Set(float wanted) { VolumeValue::Set(Clamp(wanted, min, max)); }

private:
    float min = -INFINITY, max = INFINITY;
};

template <class T>
void ReadField(const Value& stored, VolumeValue<T>& field, FieldReader& reader) {
    T value{};
    ReadField(stored, value, reader);
    field.Set(std::move(value));
}
inline void ReadField(const Value& stored, VolumeFloat& field, FieldReader& reader) {
    float value = 0;
    ReadField(stored, value, reader);
    field.Set(value);
}
template <class T>
Value WriteField(const VolumeValue<T>& field) {
    return WriteField(field.Get());
}
inline Value WriteField(const VolumeFloat& field) {
    return field.Get();
}

/// A group of values, shared by the volumes that name it.
class VolumeSettings : public Asset {
    ENGINE_CLASS(VolumeSettings)
private:
    friend class VolumeParameter;
    friend class VolumeStack;
    std::vector<VolumeParameter*> parameters;  // in the order of their declaration
};

/// The extent of settings: global, or a box around the object with a blend distance.
class Volume : public Component {
    ENGINE_CLASS(Volume)
public:
    bool isGlobal = true;
    Vector3 size = {1, 1, 1};
    float blendDistance = 0;
    float weight = 1;
    float priority = 0;  // higher ones override lower ones
    std::vector<std::shared_ptr<VolumeSettings>> settings;

    /// Its weight at a position, 0..1.
    float WeightAt(Vector3 position) const;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

/// The settings at the main camera, blended once a frame. Values that no volume overrides keep their
/// defaults.
class VolumeStack {
public:
    static VolumeStack& Get();

    template <class T>
    const T& Settings() {
        return static_cast<const T&>(Settings(T::Class()));
    }

private:
    friend class Volume;
    const VolumeSettings& Settings(const ClassInfo& wanted);
    void Blend(VolumeSettings& blended);

    std::vector<Volume*> volumes;
    struct Blended {
        std::unique_ptr<VolumeSettings> settings;
        std::int64_t frame = -1;
    };
    std::vector<Blended> blended;
};

}  // namespace engine
