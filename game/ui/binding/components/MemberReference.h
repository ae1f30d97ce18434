// How bindings name what they connect: "BankViewModel.Title", "Button.onClick". A reference is resolved when it is
// read, so a misspelt one fails the packing and a binding looks up nothing by name.
#pragma once

#include "engine/base/Members.h"

/// "<type-name>.<member-name>", split at the last period. Empty by default.
template <class Member>
struct MemberReference {
    const engine::ClassInfo* type = nullptr;
    const Member* member = nullptr;

    /// An Error when the text is malformed or names nothing.
    static MemberReference Parse(std::string_view text);
    std::string ToString() const { return member ? type->name + "." + member->name : ""; }
    explicit operator bool() const { return member != nullptr; }
    /// An Error when it is empty; `field` is its name in the content.
    const Member& Require(std::string_view field) const {
        if (!member) throw engine::Error("\"" + std::string(field) + "\" is not specified");
        return *member;
    }
};

using PropertyReference = MemberReference<engine::PropertyMember>;
using MethodReference = MemberReference<engine::OperationMember>;
using EventReference = MemberReference<engine::EventMember>;

template <class Member>
void ReadField(const engine::Value& stored, MemberReference<Member>& field, engine::FieldReader& reader) {
    std::string text;
    ReadField(stored, text, reader);
    field = text.empty() ? MemberReference<Member>() : MemberReference<Member>::Parse(text);
}
template <class Member>
engine::Value WriteField(const MemberReference<Member>& field) {
    return field.ToString();
}

/// The class of a view model, by its full name.
struct ViewModelType {
    const engine::ClassInfo* type = nullptr;
};
void ReadField(const engine::Value& stored, ViewModelType& field, engine::FieldReader& reader);
engine::Value WriteField(const ViewModelType& field);
