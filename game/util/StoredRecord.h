#pragma once

#include "engine/base/Fields.h"

class JsonPrefs;

// Records of bool, int, float and enumeration fields, each stored under its own name. Loading keeps the value of a
// field that is missing or damaged.

void LoadRecord(const JsonPrefs& data, void* record, const engine::ClassInfo& info);
template <engine::Record T>
void LoadRecord(const JsonPrefs& data, T& record) {
    LoadRecord(data, &record, T::Class());
}

// --- The device's preferences, which take no enumerations
void LoadPreferences(void* record, const engine::ClassInfo& info);
void StorePreferences(const void* record, const engine::ClassInfo& info);
template <engine::Record T>
void LoadPreferences(T& record) {
    LoadPreferences(&record, T::Class());
}
template <engine::Record T>
void StorePreferences(const T& record) {
    StorePreferences(&record, T::Class());
}
