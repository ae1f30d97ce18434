#pragma once

#include "engine/base/ActionList.h"
#include "engine/interface/Graphic.h"
#include "game/app/Dispatcher.h"

class IProfile;
class SimpleProgressBar;

/// Shows fields and properties of an object by name, whenever one of the listed events arrives: texts and integers in
/// labels, a flag by switching the widget's object.
class FieldsVisualizer : public engine::Component {
    ENGINE_CLASS(FieldsVisualizer)
public:
    struct FieldData {
        ENGINE_RECORD(FieldData)
        std::string fieldName;
        engine::Handle<engine::Graphic> graphic;

        const engine::FieldMember* fieldInfo = nullptr;
        const engine::PropertyMember* propertyInfo = nullptr;  // wins over a field of the same name
    };

    void UpdateFields(EventId, EventInfo*);

protected:
    void OnCreate() override;
    engine::Handle<engine::Object> target;  // `targetObject` unless a subclass sets it first

private:
    /// False, with a logged error, for an entry that can't be shown.
    bool Resolve(FieldData& field) const;
    void Show(const FieldData& field) const;

    engine::Handle<engine::Component> targetObject;
    bool updateVisibleOnly = false;
    std::vector<FieldData> fieldsData;
    std::vector<EventId> updateEvents;
    engine::ActionList<> onUpdateEvents;
    Dispatcher::Subscriptions subscriptions;
};

/// The same for the player's profile: "PlayerName", "Level", "Silver", "Gold" and its other properties.
class ProfileFieldsVisualizer : public FieldsVisualizer {
    ENGINE_CLASS(ProfileFieldsVisualizer)
public:
    /// Sets the bar to the progress towards the next level; it is full at the top level.
    void GetLevelProgress(engine::Handle<SimpleProgressBar> progressBar);

protected:
    void OnCreate() override;

private:
    IProfile* profile = nullptr;
};
