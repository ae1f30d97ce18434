/*
 * Turns texts such as "Button.onClick" into pointers to a class and one of its members, or throws
 * an Error that tells which part failed. Parse is written once for properties, operations and
 * events, and Lookup supplies the search function and the word for the message. A ViewModelType
 * goes by a class name alone and has its own pair of functions.
 */
#include "game/ui/binding/components/MemberReference.h"

#include "engine/base/Format.h"
#include "game/ui/binding/ViewModelBase.h"

using engine::ClassInfo;
using engine::Error;
using engine::Format;

namespace {

constexpr std::string_view kExpected = "<type-name>.<member-name>. Provided end-point reference: ";

// Has no general definition, so Parse for another kind of member doesn't compile.
template <class Member>
struct Lookup;
template <>
struct Lookup<engine::PropertyMember> {
    static constexpr auto kFind = &ClassInfo::Property;
    static constexpr const char* kKind = "Property";
};
template <>
struct Lookup<engine::OperationMember> {
    static constexpr auto kFind = &ClassInfo::Operation;
    static constexpr const char* kKind = "Method";
};
template <>
struct Lookup<engine::EventMember> {
    static constexpr auto kFind = &ClassInfo::Event;
    static constexpr const char* kKind = "Event";
};

}  // namespace

template <class Member>
MemberReference<Member> MemberReference<Member>::Parse(std::string_view text) {
    // The last period splits: "engine.ui.Button.onClick" gives the type "engine.ui.Button" and the
    // member "onClick".
    const std::size_t period = text.rfind('.');
    if (period == text.npos)
        throw Error(
            Format("No period was found, expected end-point reference in the following format: {0}{1}",
                   kExpected, text));
    std::string_view typeName = text.substr(0, period);
    const std::string_view memberName = text.substr(period + 1);
    if (typeName.empty() || memberName.empty())
        throw Error(Format("Bad format for end-point reference, expected the following format: {0}{1}",
                           kExpected, text));
    // Engine classes are looked up without their namespace: "engine.ui.Button" becomes "Button".
    // Other type names are looked up as written.
    if (typeName.starts_with("engine.")) typeName.remove_prefix(typeName.rfind('.') + 1);

    const ClassInfo* type = ClassInfo::Find(typeName);
    if (!type) throw Error(Format("there is no view model or component class {0}", typeName));
    // Calls Property, Operation or Event of ClassInfo through a pointer to the member function.
    const Member* member = (type->*Lookup<Member>::kFind)(memberName);
    if (!member)
        throw Error(Format("{0} '{1}' not found on '{2}'.", Lookup<Member>::kKind, memberName, typeName));
    return {type, member};
}

// Parse is defined in this file, so each kind used elsewhere is instantiated here. A new kind
// needs a line here and a Lookup.
template struct MemberReference<engine::PropertyMember>;
template struct MemberReference<engine::OperationMember>;
template struct MemberReference<engine::EventMember>;

void ReadField(const engine::Value& stored, ViewModelType& field, engine::FieldReader& reader) {
    std::string name;
    ReadField(stored, name, reader);
    field.type = ClassInfo::Find(name);
    // SubViewModelBinding relies on this test when it casts an object of this class to
    // ViewModelBase without a further check.
    if (!field.type || !field.type->Is(ViewModelBase::Class()))
        throw Error("there is no view model class " + name);
}

engine::Value WriteField(const ViewModelType& field) {
    return field.type ? field.type->name : "";
}
