#pragma once

#include "engine/base/Fields.h"

class JsonPrefs;

// Loading keeps the value of a field that is missing or damaged. The fields are numbers, yes or no, and enumerations.

void LoadRecord(const JsonPrefs& data, void* record, const engine::ClassInfo& info);
/// In the device's preferences, each field under its own name.
void LoadPreferences(void* record, const engine::ClassInfo& info);
void StorePreferences(const void* record, const engine::ClassInfo& info);

template <engine::Record T>
void LoadRecord(const JsonPrefs& data, T& record) {
    LoadRecord(data, &record, T::Class());
}
template <engine::Record T>
void LoadPreferences(T& record) {
    LoadPreferences(&record, T::Class());
}
template <engine::Record T>
void StorePreferences(const T& record) {
    StorePreferences(&record, T::Class());
}
