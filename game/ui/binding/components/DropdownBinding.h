#pragma once

#include "game/ui/binding/components/AbstractMemberBinding.h"

/// Keeps the options and the selection of the Dropdown on its object in sync with a view model. The options are a
/// std::vector<std::string>, or an observable list whose items an adapter converts to strings. The selection is an
/// option's text, optionally converted by two adapters.
class DropdownBinding : public AbstractMemberBinding {
    ENGINE_CLASS(DropdownBinding)
public:
    void CheckFields() const override;

private:
    void Connect() override;
    void Disconnect() override;
    std::vector<std::string> ReadOptions();
    void ShowOptions();
    void ShowSelection();
    void OnSelected();

    PropertyReference viewModelSelectionPropertyName, viewModelOptionsPropertyName;
    AdapterId selectionViewModelToUIAdapterId, selectionUIToViewModelAdapter, optionsAdapterId;
    /// Optional: the text of a validation error, which each selection clears.
    PropertyReference exceptionPropertyName;
    AdapterId exceptionAdapterTypeName;

    PropertyEndPoint selection, options, exception;
    PropertyWatcher selectionWatcher, optionsWatcher;
    EventWatcher dropdownWatcher;
    bool isShowingOptions = false;
};
