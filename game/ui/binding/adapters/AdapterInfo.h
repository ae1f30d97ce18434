// An adapter converts a bound value on its way between a view model and a widget: a flag into a colour, a price
// into a text. It is a plain function, with or without options:
//
//     TypeResolver::RegisterAdapter(MakeAdapter("BoolInversion", +[](bool value) { return !value; }));
#pragma once

#include <cstring>
#include <memory>
#include <optional>
#include <string>

#include "engine/content/Asset.h"

/// A borrowed value whose type is known only at run time.
struct BoundValue {
    const engine::FieldType& type;
    const void* data;

    template <class T>
    static BoundValue Of(const T& value) {
        return {engine::FieldTypeOf<T>(), &value};
    }
};

/// Base of the adapters' options. They are either an asset that bindings share or stored inline in one binding.
class AdapterOptions : public engine::Asset {
    ENGINE_CLASS(AdapterOptions)
public:
    /// Receives the type of the bound property; an Error when the options don't fit it.
    virtual void PassViewModelDetails(const engine::FieldType& /*propertyType*/) const {}
};

class IAdapterInfo {
public:
    virtual ~IAdapterInfo() = default;
    virtual const std::string& Id() const = 0;
    /// Whether it converts values of that type.
    virtual bool Accepts(const engine::FieldType& inType) const = 0;
    virtual const engine::FieldType& OutType() const = 0;
    /// Null for an adapter without options.
    virtual const engine::ClassInfo* OptionsType() const = 0;
    /// Assigns the result to `out`, a value of OutType. The input must be accepted and the options of OptionsType;
    /// null stands for its defaults.
    virtual void Convert(BoundValue in, const AdapterOptions* options, void* out) const = 0;
};

/// Which property types a converter's parameter of type T takes.
template <class T>
struct AdapterInput {
    static bool Accepts(const engine::FieldType& type) { return type.type == typeid(T); }
    static const T& Read(BoundValue in) { return *static_cast<const T*>(in.data); }
};

/// An optional parameter also takes the plain value.
template <class T>
struct AdapterInput<std::optional<T>> {
    static bool Accepts(const engine::FieldType& type) {
        return type.type == typeid(T) || type.type == typeid(std::optional<T>);
    }
    static std::optional<T> Read(BoundValue in) {
        if (in.type.type == typeid(T)) return *static_cast<const T*>(in.data);
        return *static_cast<const std::optional<T>*>(in.data);
    }
};

/// A value of any enumeration.
struct EnumValue {
    int value;
    const engine::EnumNames& names;

    /// Compares it with a name or number from the content.
    bool Is(const engine::Value& stored) const { return engine::ReadEnum(stored, names) == value; }
};

template <>
struct AdapterInput<EnumValue> {
    static bool Accepts(const engine::FieldType& type) { return type.enumNames != nullptr; }
    static EnumValue Read(BoundValue in) {
        int value;
        std::memcpy(&value, in.data, sizeof(value));
        return {value, *in.type.enumNames};
    }
};

/// `Options` is empty or the one class of options that the converter takes.
template <class Out, class In, class... Options>
class AdapterInfo final : public IAdapterInfo {
public:
    using Converter = Out (*)(In, const Options&...);
    AdapterInfo(Converter converter, std::string id) : converter(converter), id(std::move(id)) {}

    const std::string& Id() const override { return id; }
    bool Accepts(const engine::FieldType& inType) const override { return Input::Accepts(inType); }
    const engine::FieldType& OutType() const override { return engine::FieldTypeOf<Out>(); }
    const engine::ClassInfo* OptionsType() const override { return engine::BaseClass<Options...>(); }
    void Convert(BoundValue in, [[maybe_unused]] const AdapterOptions* options, void* out) const override {
        *static_cast<Out*>(out) = converter(Input::Read(in), OrDefaults<Options>(options)...);
    }

private:
    using Input = AdapterInput<std::decay_t<In>>;

    template <class T>
    static const T& OrDefaults(const AdapterOptions* options) {
        if (options) return static_cast<const T&>(*options);
        static const T& defaults = *new T;  // leaked on purpose: the object table may be destroyed first
        return defaults;
    }

    Converter converter;
    std::string id;
};

template <class Out, class In, class... Options>
std::unique_ptr<IAdapterInfo> MakeAdapter(std::string id, Out (*converter)(In, const Options&...)) {
    return std::make_unique<AdapterInfo<Out, In, Options...>>(converter, std::move(id));
}
