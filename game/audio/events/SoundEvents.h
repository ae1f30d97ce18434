// Authoring types for event-driven sounds: clips tagged with an event size and the objects they apply to, and a
// query object that narrows them down.
//
//     const SoundEventsItem* item = kit.Reset().Auto(SoundEventsEnum::Big).First();
#pragma once

#include <memory>
#include <vector>

#include "engine/content/Template.h"
#include "engine/sound/SoundSource.h"
#include "game/util/math/Range.h"

ENGINE_ENUM(SoundEventsEnum, Default = 0, Small = 1, Medium = 2, Big = 3)
ENGINE_ENUM(SoundEventsSelectionEnum, Default = 0, EventType = 1, ObjectType = 2, Distance = 3, Random = 4)
ENGINE_ENUM(SoundRangeEnum, Pitch = 0, Volume = 1, Distance = 2, PitchRandom = 3, VolumeRandom = 4)

namespace Vequor {
/// Flags.
ENGINE_ENUM(ObjectEnum, Unknown = 1, Vehicle_01 = 1 << 1, Vehicle_02 = 1 << 2, Vehicle_03 = 1 << 3,
            Vehicle_04 = 1 << 4, Vehicle_05 = 1 << 5, Vehicle_06 = 1 << 6, Vehicle_07 = 1 << 7,
            Vehicle_08 = 1 << 8, Vehicle_09 = 1 << 9, Vehicle_10 = 1 << 10, Vehicle_11 = 1 << 11,
            Vehicle_12 = 1 << 12, Vehicle_13 = 1 << 13, Vehicle_14 = 1 << 14, Vehicle_15 = 1 << 15,
            Vehicle_16 = 1 << 16, Vehicle_17 = 1 << 17, Vehicle_18 = 1 << 18, Vehicle_19 = 1 << 19,
            Vehicle_20 = 1 << 20, Vehicle_21 = 1 << 21, Vehicle_22 = 1 << 22, Vehicle_23 = 1 << 23,
            Vehicle_24 = 1 << 24, Vehicle_25 = 1 << 25)
}  // namespace Vequor

struct SoundRange {
    ENGINE_RECORD(SoundRange)
    SoundRangeEnum rangeType = SoundRangeEnum::Pitch;
    Vequor::Range::Range range;
};

/// Variants of one sound, with the ranges that map a 0..1 input to its volume or pitch.
struct SoundVariants {
    /// Whether at least one clip is not null.
    bool isFilled() const;
    /// A random entry of `clips`; null when there are none.
    std::shared_ptr<engine::SoundClip> Clip() const;
    /// The mixer group of the template's source; null without a template.
    std::shared_ptr<engine::SoundGroup> AMG() const;
    /// The first range of that type, or null.
    const SoundRange* FindRange(SoundRangeEnum type) const;

    std::shared_ptr<engine::Template> audioTemplate;
    std::vector<std::shared_ptr<engine::SoundClip>> clips;
    std::vector<SoundRange> soundRanges;
};

struct SoundEventsItem : SoundVariants {
    ENGINE_RECORD(SoundEventsItem)

    const SoundRange* operator[](SoundRangeEnum type) const { return FindRange(type); }
    bool AppliesTo(Vequor::ObjectEnum objectType) const;

    /// Sets the volume or pitch to (range.Lerp(value) + addValue) * ratio; other range types change nothing.
    static void Apply(engine::SoundSource& source, const SoundRange& range, float value, float addValue = 0,
                      float ratio = 1);
    /// Throws when the item has no range of that type.
    void Apply(engine::SoundSource& source, SoundRangeEnum type, float value, float addValue = 0,
               float ratio = 1) const;
    void ApplyAll(engine::SoundSource& source, float value, float addValue = 0, float ratio = 1) const;

    SoundEventsEnum soundEventsType = SoundEventsEnum::Default;
    Vequor::ObjectEnum objectTypes = {};
};

/// A single sound as an asset.
class SoundEventData : public engine::Asset, public SoundVariants {
    ENGINE_CLASS(SoundEventData)
public:
    const std::vector<std::shared_ptr<engine::SoundClip>>& Clips() const { return clips; }
    /// Null when there is no range of that type.
    const Vequor::Range::Range* operator[](SoundRangeEnum type) const;
};

class SoundEventsData : public engine::Asset {
    ENGINE_CLASS(SoundEventsData)
public:
    SoundEventsSelectionEnum SelectionType() const { return selectionType; }
    std::vector<const SoundEventsItem*> ListEvents() const;
    /// The first item that applies to this kind of object, or null.
    const SoundEventsItem* operator[](Vequor::ObjectEnum objectType) const;
    bool isFilled() const;

    SoundEventsSelectionEnum selectionType = SoundEventsSelectionEnum::Default;
    std::vector<SoundEventsItem> soundEventsItems = std::vector<SoundEventsItem>(1);
};

/// A query over the items of a SoundEventsData. Each step narrows the current list; Reset starts again.
class SoundEventsKit {
public:
    ENGINE_RECORD(SoundEventsKit)

    SoundEventsKit& Reset();
    SoundEventsKit& Where(SoundEventsEnum type);
    SoundEventsKit& Where(Vequor::ObjectEnum objectType);
    /// Keeps the items of the kit's own event size whose Distance range contains `distance`.
    SoundEventsKit& Where(float distance);
    /// Narrows by the data's selection type. Picking the first or a random item throws when the list is empty.
    SoundEventsKit& Auto(SoundEventsEnum type = SoundEventsEnum::Default,
                         Vequor::ObjectEnum objectType = Vequor::ObjectEnum::Unknown, float distance = 0);

    /// The items belong to `soundEvents`.
    const std::vector<const SoundEventsItem*>& ListEvents() const { return listEvents; }
    const SoundEventsItem* First() const { return listEvents.empty() ? nullptr : listEvents.front(); }
    /// Throws when the index is out of range.
    const SoundEventsItem& operator[](std::size_t index) const;

    std::shared_ptr<SoundEventsData> soundEvents;
    SoundEventsEnum soundEventsType = SoundEventsEnum::Default;

private:
    SoundEventsKit& KeepOnly(std::size_t index);

    std::vector<const SoundEventsItem*> listEvents;
};
