/*
 * Selects sound items from an asset and applies their volume and pitch ranges to a source.
 * SoundEventsKit is the query: Reset fills its list with pointers to the asset's items, Where
 * strikes out those that don't fit, Auto chooses the filter by the asset's selection type, and the
 * index operator reads what is left. Filters only ever narrow the list, so a new query has to
 * begin with Reset. The pointers lead into the asset's own vector, which must stay alive and
 * unchanged while the kit is in use.
 */
#include "game/audio/events/SoundEvents.h"

#include <algorithm>

#include "game/util/CollectionExtensions.h"

using namespace engine;

// Registers the members that items and assets share through SoundVariants. It is a template
// because each of them has its own Members type.
template <class T>
static void AddVariants(Members<T>& members) {
    members.Field("audioTemplate", &SoundVariants::audioTemplate);
    members.Field("clips", &SoundVariants::clips);
    members.Field("soundRanges", &SoundVariants::soundRanges);
}
ENGINE_MEMBERS(SoundRange) {
    members.Field("rangeType", &SoundRange::rangeType);
    members.Field("range", &SoundRange::range);
}
ENGINE_MEMBERS(SoundEventsItem) {
    AddVariants(members);
    members.Field("soundEventsType", &SoundEventsItem::soundEventsType);
    members.Field("objectTypes", &SoundEventsItem::objectTypes);
}
ENGINE_MEMBERS(SoundEventData, Asset) {
    AddVariants(members);
}
ENGINE_MEMBERS(SoundEventsData, Asset) {
    members.Field("selectionType", &SoundEventsData::selectionType);
    members.Field("soundEventsItems", &SoundEventsData::soundEventsItems);
}
ENGINE_MEMBERS(SoundEventsKit) {
    members.Field("soundEvents", &SoundEventsKit::soundEvents);
    members.Field("soundEventsType", &SoundEventsKit::soundEventsType);
}

// --- Items

bool SoundVariants::isFilled() const {
    // One set clip is enough, so true doesn't mean that each entry is set. An empty list gives
    // false.
    return std::any_of(clips.begin(), clips.end(), [](const auto& clip) { return clip != nullptr; });
}

std::shared_ptr<SoundClip> SoundVariants::Clip() const {
    return CollectionExtensions::GetRandomItemOrDefault(clips);
}

std::shared_ptr<SoundGroup> SoundVariants::AMG() const {
    // The mixer group isn't stored with the clips but read from the SoundSource on the template;
    // without a template or a source there is none.
    const SoundSource* source = audioTemplate ? audioTemplate->Get<SoundSource>() : nullptr;
    return source ? source->group : nullptr;
}

const SoundRange* SoundVariants::FindRange(SoundRangeEnum type) const {
    for (const SoundRange& range : soundRanges) {
        if (range.rangeType == type) return &range;
    }
    return nullptr;
}

bool SoundEventsItem::AppliesTo(Vequor::ObjectEnum objectType) const {
    // The types are bit flags, and one shared bit is enough: 0b0110 applies to 0b0010 but not to
    // 0b1000. An item with no bits set applies to nothing.
    return (objectTypes & objectType) != Vequor::ObjectEnum{};
}

void SoundEventsItem::Apply(SoundSource& source, const SoundRange& range, float value, float addValue,
                            float ratio) {
    // The ratio scales the offset too: an interpolated 1.0 with `addValue` 0.2 and `ratio` 0.5
    // gives 0.6, not 0.7.
    const float result = (range.range.Lerp(value) + addValue) * ratio;
    // Other range types, such as `Distance`, change nothing on the source, which is why ApplyAll
    // can pass each range without sorting them out.
    if (range.rangeType == SoundRangeEnum::Volume) source.volume = result;
    if (range.rangeType == SoundRangeEnum::Pitch) source.pitch = result;
}

void SoundEventsItem::Apply(SoundSource& source, SoundRangeEnum type, float value, float addValue,
                            float ratio) const {
    const SoundRange* range = FindRange(type);
    // Asking for one type by name demands that the item has it, whereas ApplyAll just works with
    // the ranges there are.
    if (!range) throw Error("the sound item has no " + std::string(NameOf(type)) + " range");
    Apply(source, *range, value, addValue, ratio);
}

// One `value` drives each range. If a type occurs twice, the last one decides here, while the
// overload by type uses the first.
void SoundEventsItem::ApplyAll(SoundSource& source, float value, float addValue, float ratio) const {
    for (const SoundRange& range : soundRanges)
        Apply(source, range, value, addValue, ratio);
}

// --- Assets

const Vequor::Range::Range* SoundEventData::operator[](SoundRangeEnum type) const {
    const SoundRange* found = FindRange(type);
    return found ? &found->range : nullptr;
}

std::vector<const SoundEventsItem*> SoundEventsData::ListEvents() const {
    std::vector<const SoundEventsItem*> items;
    // Must loop by reference: the address of a loop copy would dangle after each step.
    for (const SoundEventsItem& item : soundEventsItems)
        items.push_back(&item);
    return items;
}

// The first match wins, so the order of items in the asset matters where their types overlap.
const SoundEventsItem* SoundEventsData::operator[](Vequor::ObjectEnum objectType) const {
    for (const SoundEventsItem& item : soundEventsItems) {
        if (item.AppliesTo(objectType)) return &item;
    }
    return nullptr;
}

bool SoundEventsData::isFilled() const {
    return std::any_of(soundEventsItems.begin(), soundEventsItems.end(),
                       std::mem_fn(&SoundEventsItem::isFilled));
}

// --- Queries

SoundEventsKit& SoundEventsKit::Reset() {
    // Without an asset the list stays as it was; Auto is what empties it.
    if (soundEvents) listEvents = soundEvents->ListEvents();
    return *this;
}

SoundEventsKit& SoundEventsKit::Where(SoundEventsEnum type) {
    // Keeps the order of the remaining items, so index 0 is still the earliest match in the asset.
    std::erase_if(listEvents, [&](const SoundEventsItem* item) { return item->soundEventsType != type; });
    return *this;
}

SoundEventsKit& SoundEventsKit::Where(Vequor::ObjectEnum objectType) {
    std::erase_if(listEvents, [&](const SoundEventsItem* item) { return !item->AppliesTo(objectType); });
    return *this;
}

SoundEventsKit& SoundEventsKit::Where(float distance) {
    std::erase_if(listEvents, [&](const SoundEventsItem* item) {
        const SoundRange* reach = item->FindRange(SoundRangeEnum::Distance);
        // An item without a `Distance` range is dropped, not treated as audible everywhere.
        return !reach || !reach->range.IsInRange(distance);
    });
    // Narrows further by the kit's own `soundEventsType`; the `type` passed to Auto plays no part
    // in this mode.
    return Where(soundEventsType);
}

// Works on the list as it stands and uses only the argument that the selection type calls for. The
// Where modes may leave several items or none, the other modes exactly one.
SoundEventsKit& SoundEventsKit::Auto(SoundEventsEnum type, Vequor::ObjectEnum objectType, float distance) {
    if (!soundEvents) {
        // Drops pointers left from an earlier query, as there is no asset to back them.
        listEvents.clear();
        return *this;
    }
    switch (soundEvents->SelectionType()) {
        case SoundEventsSelectionEnum::EventType:
            return Where(type);
        case SoundEventsSelectionEnum::ObjectType:
            return Where(objectType);
        case SoundEventsSelectionEnum::Distance:
            return Where(distance);
        case SoundEventsSelectionEnum::Random:
            return KeepOnly(static_cast<std::size_t>(CollectionExtensions::GetRandomItemIndex(listEvents)));
        default:
            // A selection type not handled above takes the first item.
            return KeepOnly(0);
    }
}

const SoundEventsItem& SoundEventsKit::operator[](std::size_t index) const {
    if (index >= listEvents.size()) throw Error("the sound kit has no item " + std::to_string(index));
    return *listEvents[index];
}

// Throws through the index operator when the index is out of range, as any index is for an empty
// list.
SoundEventsKit& SoundEventsKit::KeepOnly(std::size_t index) {
    // The address is that of the item in the asset, not of a slot in the list, so it stays valid
    // when the list is replaced: from a, b, c, index 1 leaves just b.
    listEvents = {&(*this)[index]};
    return *this;
}
