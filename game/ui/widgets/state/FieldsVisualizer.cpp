/*
 * Binds named members of a target object to graphics. On creation the configured entries are
 * resolved once against the target's class, unusable ones are dropped, and the listed events are
 * subscribed. An event first runs the bound actions, then reads the members again and writes them
 * to their graphics. The profile variant supplies another target and adds a calculation for a
 * progress bar.
 */
#include "game/ui/widgets/state/FieldsVisualizer.h"

#include "engine/base/Log.h"
#include "engine/interface/Label.h"
#include "game/model/GameData.h"
#include "game/model/IProfile.h"
#include "game/ui/widgets/SimpleProgressBar.h"

using engine::FieldType;
using engine::LogError;
using engine::TextGraphic;

ENGINE_MEMBERS(FieldsVisualizer::FieldData) {
    members.Field("fieldName", &FieldData::fieldName);
    members.Field("graphic", &FieldData::graphic);
}

ENGINE_MEMBERS(FieldsVisualizer, engine::Component) {
    members.Field("targetObject", &FieldsVisualizer::targetObject);
    members.Field("updateVisibleOnly", &FieldsVisualizer::updateVisibleOnly);
    members.Field("fieldsData", &FieldsVisualizer::fieldsData);
    members.Field("updateEvents", &FieldsVisualizer::updateEvents);
    members.Event("onUpdateEvents", &FieldsVisualizer::onUpdateEvents);
}

ENGINE_MEMBERS(ProfileFieldsVisualizer, FieldsVisualizer) {
    members.Service(&ProfileFieldsVisualizer::profile);
    members.Operation("GetLevelProgress", &ProfileFieldsVisualizer::GetLevelProgress);
}

namespace {

// Needs an entry for which Resolve has found a member, as one of the two pointers must be set.
const FieldType& TypeOf(const FieldsVisualizer::FieldData& field) {
    return field.propertyInfo ? *field.propertyInfo->type : *field.fieldInfo->type;
}

// T must be the type that TypeOf reports, because the cast of the field's address isn't checked at
// run time.
template <class T>
T Read(const FieldsVisualizer::FieldData& field, const engine::Object& target) {
    if (!field.propertyInfo) return *static_cast<const T*>(field.fieldInfo->In(&target));
    T value{};
    field.propertyInfo->get(&target, &value);
    return value;
}

}  // namespace

void FieldsVisualizer::OnCreate() {
    if (!target) target = targetObject;
    // Only entries that resolve are moved back, so the later methods can rely on a found member
    // and a fitting graphic.
    std::vector<FieldData> configured = std::exchange(fieldsData, {});
    for (FieldData& field : configured) {
        if (Resolve(field)) fieldsData.push_back(std::move(field));
    }
    for (const EventId id : updateEvents)
        subscriptions.Add(id, {this, &FieldsVisualizer::UpdateFields});
}

bool FieldsVisualizer::Resolve(FieldData& field) const {
    if (field.fieldName.empty() || !field.graphic) {
        LogError("{0} is empty or missing graphic component.", field.fieldName);
        return false;
    }
    const engine::ClassInfo& type = target->GetClass();
    field.fieldInfo = type.Field(field.fieldName);
    field.propertyInfo = type.Property(field.fieldName);
    if (!field.fieldInfo && !field.propertyInfo) {
        LogError("Field {0} not found in {1}", field.fieldName, type.name);
        return false;
    }
    // A flag goes with any graphic, since only its object is switched. A text or an integer needs
    // a TextGraphic, because Show casts to it unchecked. A float member is refused.
    const std::type_index valueType = TypeOf(field).type;
    const bool isText = valueType == typeid(std::string) || valueType == typeid(int);
    if (valueType == typeid(bool) || (isText && field.graphic->GetClass().Is(TextGraphic::Class())))
        return true;
    LogError("Field {0} of {1} can't be shown in {2}", field.fieldName, type.name, field.graphic->Label());
    return false;
}

// The actions run before the reading, so values they change are shown in the same pass. With
// updateVisibleOnly, an entry whose object is inactive is passed over, and that includes an object
// that a false flag has switched off.
void FieldsVisualizer::UpdateFields(EventId, EventInfo*) {
    onUpdateEvents();
    for (const FieldData& field : fieldsData) {
        if (field.graphic && (!updateVisibleOnly || field.graphic->GetObject().IsActiveInTree())) Show(field);
    }
}

void FieldsVisualizer::Show(const FieldData& field) const {
    const std::type_index type = TypeOf(field).type;
    // Resolve lets three types through, so what is neither a flag nor an integer further down is a
    // string.
    if (type == typeid(bool)) return field.graphic->GetObject().SetActive(Read<bool>(field, *target));
    static_cast<TextGraphic&>(*field.graphic)
        .SetText(type == typeid(int) ? GameData::GetCultureSpecificFormatOfNumber(Read<int>(field, *target))
                                     : Read<std::string>(field, *target));
}

// The target must be set before the base method, which resolves the names against it at once. If
// the profile isn't an engine::Object, the cast gives null and the base falls back to
// targetObject.
void ProfileFieldsVisualizer::OnCreate() {
    target = dynamic_cast<engine::Object*>(profile);
    FieldsVisualizer::OnCreate();
}

void ProfileFieldsVisualizer::GetLevelProgress(engine::Handle<SimpleProgressBar> progressBar) {
    // With level limits of 1000 and 1500 and an experience of 1200, the bar gets 200 / 500 = 0.4.
    // A span of zero or less never reaches the division.
    const int span = profile->NextExperience() - profile->PrevExperience();
    const int gained = profile->Experience() - profile->PrevExperience();
    progressBar->SetProgress(span > 0 ? static_cast<float>(gained) / static_cast<float>(span) : 1);
}
