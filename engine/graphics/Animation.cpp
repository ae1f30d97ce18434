/*
 * Plays keyframe clips by writing curve values into objects and components. Play resolves each
 * track to a Target through Find, OnFrame advances the time, and SetTime evaluates the curves and
 * hands the values to Write. The targets run parallel to the clip's tracks, so both must change
 * together. A write can run code that stops or replaces the clip, which is why SetTime and OnFrame
 * keep their own pointer to it and compare afterwards.
 */
#include "engine/graphics/Animation.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/scene/World.h"

namespace engine {

// Takes the last key of a curve as its latest. Without keys the length is 0.
float AnimationClip::Length() const {
    float length = 0;
    for (const Track& track : tracks) {
        if (!track.curve.Keys().empty()) length = std::max(length, track.curve.Keys().back().time);
    }
    return length;
}

void Animation::OnEnable() {
    if (playOnEnable) Play();
}

bool Animation::Play(std::string_view name) {
    for (const auto& known : clips) {
        // An empty name accepts the first clip that is not null, so empty entries in the list are
        // passed over.
        if (!known || (!name.empty() && known->Name() != name)) continue;
        Play(known);
        return true;
    }
    return false;
}

void Animation::Play(std::shared_ptr<AnimationClip> wanted) {
    // Restarting the same clip keeps its resolved targets. The comparison of sizes catches tracks
    // that were added or removed in the meantime.
    if (clip != wanted || targets.size() != (wanted ? wanted->tracks.size() : 0)) {
        targets.clear();
        clip = std::move(wanted);
        if (!clip) return;
        // Find names the clip in its warning, so the clip must be set before this loop.
        for (const AnimationClip::Track& track : clip->tracks)
            targets.push_back(Find(track));
    }
    SetTime(0);
}

void Animation::SetTime(float seconds) {
    time = seconds;
    // What a track switches on or off may stop this clip or start another.
    const std::shared_ptr<AnimationClip> playing = clip;
    // The local pointer keeps the tracks alive when a write drops the clip, and the loop ends as
    // soon as another clip is current.
    for (std::size_t i = 0; playing && clip == playing && i < targets.size(); ++i)
        Write(targets[i], playing->tracks[i].curve.At(time));
}

void Animation::OnFrame() {
    const std::shared_ptr<AnimationClip> playing = clip;
    if (!playing) return;
    const float length = clip->Length();
    float next = time + World::Current().DeltaTime() * speed;
    // Decided before the time is clamped. With a length of 2, a step from 1.9 to 2.1 ends the
    // clip, yet the pose at exactly 2 is still written. With a negative speed the clip ends on
    // passing below 0.
    const bool ended = !clip->looping && (next >= length || next < 0);
    // A looping clip of length 0 is not wrapped; the clamp below holds it at 0.
    if (clip->looping && length > 0) next = Repeat(next, length);
    SetTime(Clamp(next, 0, length));
    // The clip is dropped after its last pose, unless a write has already started another, which
    // must go on playing.
    if (ended && clip == playing) clip = nullptr;
}

// Splits the value at its dots. "Position.x" is a channel and a part; "UIImage.Color.a" is a
// component class, a member and a part. A track that resolves to nothing is reported and gets an
// empty target, which Write ignores, so the other tracks still play.
Animation::Target Animation::Find(const AnimationClip::Track& track) const {
    Target target;
    SceneObject* object = track.object.empty() ? &GetObject() : GetObject().Find(track.object);
    std::string_view rest = track.value;
    // Takes the word before the next dot. The last word has no dot after it, so the removal is
    // limited to what is left and the rest becomes empty.
    const auto next = [&] {
        const std::size_t end = std::min(rest.find('.'), rest.size());
        const std::string_view word = rest.substr(0, end);
        rest.remove_prefix(std::min(end + 1, rest.size()));
        return word;
    };
    // The names lie in two groups of four, so the remainder maps both to the same index: "g" is at
    // 5 and gives 1, like "y". Anything else, also an empty rest, gives -1.
    const auto part = [&] {
        constexpr std::string_view kNames[] = {"x", "y", "z", "w", "r", "g", "b", "a"};
        const auto at = std::find(std::begin(kNames), std::end(kNames), rest);
        return at == std::end(kNames) ? -1 : static_cast<int>(at - std::begin(kNames)) % 4;
    };
    const std::string_view first = next();
    constexpr std::string_view kChannels[] = {"Position", "Rotation", "Scale", "Active"};
    // The channel names are tested first, so they take precedence over component classes of the
    // same name.
    if (const auto channel = std::ranges::find(kChannels, first); object && channel != std::end(kChannels)) {
        target.object = object;
        target.channel = static_cast<Channel>(channel - kChannels);
        target.part = part();
        // Active needs no part, the others one of x, y and z. "Position.w" has part 3 and ends at
        // the warning.
        if (target.channel == Channel::Active || (target.part >= 0 && target.part < 3)) return target;
    } else if (object) {
        const std::string_view member = next();
        for (const auto& component : object->Components()) {
            const ClassInfo& info = component->GetClass();
            if (!ClassInfo::Find(first) || !info.Is(*ClassInfo::Find(first))) continue;
            target.component = component.get();
            target.field = info.Field(member);
            target.property = target.field ? nullptr : info.Property(member);
            target.part = part();
            // Write has to call the setter, so a property without one does not count, and the
            // search goes on with the next component.
            if (target.field || (target.property && target.property->set)) return target;
        }
    }
    LogWarning("the clip {0} moves {1} of \"{2}\", which {3} does not have", clip->Path(), track.value,
               track.object, GetObject().Path());
    return {};
}

namespace {

/// Writes one component of a value of that type.
void WritePart(const FieldType& type, void* value, int part, float number) {
    if (type.type == typeid(float)) {
        *static_cast<float*>(value) = number;
    } else if (type.type == typeid(int)) {
        *static_cast<int*>(value) = RoundToInt(number);
    } else if (type.type == typeid(bool)) {
        *static_cast<bool*>(value) = number > 0.5f;
    } else {
        const int parts = type.type == typeid(Vector2)                                 ? 2
                          : type.type == typeid(Vector3)                               ? 3
                          : type.type == typeid(Vector4) || type.type == typeid(Color) ? 4
                                                                                       : 0;
        // Vectors and colours are written as consecutive floats. The check of the range keeps part
        // 2 of a Vector2, or a missing part of -1, from writing outside the value.
        if (part >= 0 && part < parts) static_cast<float*>(value)[part] = number;
    }
}

}  // namespace

void Animation::Write(const Target& target, float value) {
    // A target for a component has no object and goes on below; an empty target has neither and
    // returns there.
    if (SceneObject* object = target.object.Get()) {
        // Replaces one axis and keeps the other two, so separate tracks can drive x, y and z of
        // the same vector.
        const auto changed = [&](Vector3 vector) {
            (target.part == 0 ? vector.x : target.part == 1 ? vector.y : vector.z) = value;
            return vector;
        };
        switch (target.channel) {
            case Channel::Position:
                return object->SetLocalPosition(changed(object->LocalPosition()));
            case Channel::Rotation:
                return object->SetLocalRotation(Quaternion::Euler(changed(object->LocalEulerAngles())));
            case Channel::Scale:
                return object->SetLocalScale(changed(object->LocalScale()));
            case Channel::Active:
                return object->SetActive(value > 0.5f);
        }
    }
    Component* component = target.component.Get();
    if (!component) return;
    if (target.field) {
        WritePart(*target.field->type, target.field->In(component), target.part, value);
        return;
    }
    // A property is reachable only through get and set, so the whole value is read, one part
    // changed and the whole set again. For "Color.a" the other three channels survive. The buffer
    // is raw memory, hence the explicit construct and destroy around its use.
    alignas(16) unsigned char now[64];
    const FieldType& type = *target.property->type;
    // A type that does not fit into the buffer is left unchanged.
    if (type.size > sizeof(now)) return;
    type.construct(now);
    target.property->get(component, now);
    WritePart(type, now, target.part, value);
    target.property->set(component, now);
    type.destroy(now);
}

}  // namespace engine

ENGINE_MEMBERS(engine::AnimationClip::Track) {
    members.Field("object", &Track::object);
    members.Field("value", &Track::value);
    members.Field("curve", &Track::curve);
}
ENGINE_MEMBERS(engine::AnimationClip, engine::Asset) {
    members.Field("tracks", &AnimationClip::tracks);
    members.Field("looping", &AnimationClip::looping);
}
// The current clip, its targets and the time are play state and are not registered; Play sets them
// up.
ENGINE_MEMBERS(engine::Animation, engine::Component) {
    members.Field("clips", &Animation::clips);
    members.Field("playOnEnable", &Animation::playOnEnable);
    members.Field("speed", &Animation::speed);
    members.Operation("Stop", &Animation::Stop);
}
