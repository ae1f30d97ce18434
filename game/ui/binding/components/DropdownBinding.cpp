#include "game/ui/binding/components/DropdownBinding.h"

#include <algorithm>

#include "engine/base/Observable.h"
#include "engine/interface/Dropdown.h"

using engine::Dropdown;
using engine::FieldTypeOf;
using Texts = std::vector<std::string>;

ENGINE_MEMBERS(DropdownBinding, AbstractMemberBinding) {
    members.Field("viewModelSelectionPropertyName", &DropdownBinding::viewModelSelectionPropertyName);
    members.Field("viewModelOptionsPropertyName", &DropdownBinding::viewModelOptionsPropertyName);
    members.Field("selectionViewModelToUIAdapterId", &DropdownBinding::selectionViewModelToUIAdapterId);
    members.Field("selectionUIToViewModelAdapter", &DropdownBinding::selectionUIToViewModelAdapter);
    members.Field("optionsAdapterId", &DropdownBinding::optionsAdapterId);
    members.Field("exceptionPropertyName", &DropdownBinding::exceptionPropertyName);
    members.Field("exceptionAdapterTypeName", &DropdownBinding::exceptionAdapterTypeName);
}

void DropdownBinding::CheckFields() const {
    FindView(Dropdown::Class());
    const auto& selected = viewModelSelectionPropertyName.Require("viewModelSelectionPropertyName");
    if (!selected.set) throw engine::Error("the property " + selected.name + " can't be written");
    AdapterCall{selectionViewModelToUIAdapterId.adapter}.Require(*selected.type, FieldTypeOf<std::string>(),
                                                                 selected.name);
    AdapterCall{selectionUIToViewModelAdapter.adapter}.Require(FieldTypeOf<std::string>(), *selected.type,
                                                               "an option");
    const engine::FieldType& list =
        *viewModelOptionsPropertyName.Require("viewModelOptionsPropertyName").type;
    if (list.type != typeid(Texts) && !list.object)
        throw engine::Error(viewModelOptionsPropertyName.ToString() + " is not a list of options");
    if (exceptionPropertyName)
        RequireErrorProperty(*exceptionPropertyName.member, {exceptionAdapterTypeName.adapter});
}

void DropdownBinding::Connect() {
    engine::Object* selectionOwner = FindViewModel(*viewModelSelectionPropertyName.type);
    engine::Object* optionsOwner = FindViewModel(*viewModelOptionsPropertyName.type);
    if (!selectionOwner || !optionsOwner) return;
    selection.Attach(*selectionOwner, *viewModelSelectionPropertyName.member,
                     {selectionUIToViewModelAdapter.adapter});
    options.Attach(*optionsOwner, *viewModelOptionsPropertyName.member);
    if (engine::Object* owner = exceptionPropertyName ? FindViewModel(*exceptionPropertyName.type) : nullptr)
        exception.Attach(*owner, *exceptionPropertyName.member, {exceptionAdapterTypeName.adapter});

    selectionWatcher.Start(*selectionOwner, *viewModelSelectionPropertyName.member,
                           {this, &DropdownBinding::ShowSelection});
    optionsWatcher.Start(*optionsOwner, *viewModelOptionsPropertyName.member,
                         {this, &DropdownBinding::ShowOptions});
    dropdownWatcher.Start(FindView(Dropdown::Class()), *Dropdown::Class().Event("onValueChanged"),
                          {this, &DropdownBinding::OnSelected});
    ShowOptions();
}

void DropdownBinding::Disconnect() {
    selectionWatcher.Stop();
    optionsWatcher.Stop();
    dropdownWatcher.Stop();
}

Texts DropdownBinding::ReadOptions() {
    if (viewModelOptionsPropertyName.member->type->type == typeid(Texts))
        return *static_cast<const Texts*>(options.GetValue().data);
    const auto* list = dynamic_cast<engine::AnyObservableList*>(options.GetObject());
    if (!list) return {};
    const AdapterCall conversion{optionsAdapterId.adapter};
    conversion.Require(list->ItemType(), FieldTypeOf<std::string>(), "an option");
    Texts texts;
    engine::FieldValue buffer;
    for (std::size_t i = 0; i < list->Size(); ++i)
        texts.push_back(*static_cast<const std::string*>(
            conversion.Apply({list->ItemType(), list->ItemAt(i)}, buffer).data));
    return texts;
}

void DropdownBinding::ShowOptions() {
    Texts texts = ReadOptions();
    isShowingOptions = true;  // the drop-down may move its selection; that is not the player's choice
    GetObject().Get<Dropdown>()->SetOptions(std::move(texts));
    isShowingOptions = false;
    ShowSelection();
}

void DropdownBinding::ShowSelection() {
    engine::FieldValue buffer;
    const BoundValue text =
        AdapterCall{selectionViewModelToUIAdapterId.adapter}.Apply(selection.GetValue(), buffer);
    Dropdown& dropdown = *GetObject().Get<Dropdown>();
    const auto found = std::ranges::find(dropdown.Options(), *static_cast<const std::string*>(text.data));
    if (found != dropdown.Options().end())
        dropdown.SetValueSilently(static_cast<int>(found - dropdown.Options().begin()));
}

void DropdownBinding::OnSelected() {
    const Dropdown& dropdown = *GetObject().Get<Dropdown>();
    if (isShowingOptions || dropdown.Value() < 0) return;
    const std::string text = dropdown.Options().at(static_cast<std::size_t>(dropdown.Value()));
    selection.SetValue(BoundValue::Of(text));
    exception.SetValue(BoundValue::Of(std::string()));
}
