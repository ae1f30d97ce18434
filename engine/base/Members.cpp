#include "engine/base/Members.h"

#include <unordered_map>

namespace engine {
namespace {

struct Classes {
    std::vector<const ClassInfo*> all;
    std::unordered_map<std::string_view, const ClassInfo*> byName;
};
Classes& AllClasses() {
    static Classes& classes = *new Classes;  // filled while the libraries load, in any order
    return classes;
}

template <class Member>
const Member* FindMember(const ClassInfo* info, const std::vector<Member> ClassInfo::*members,
                         std::string_view name) {
    for (; info; info = info->base) {
        for (const Member& member : info->*members) {
            if (member.name == name) return &member;
        }
    }
    return nullptr;
}

}  // namespace

const ClassInfo& Object::Class() {
    static const ClassInfo& info = Members<Object>::Declare("Object", nullptr, [](Members<Object>&) {});
    return info;
}
const ClassInfo& Object::GetClass() const {
    return Class();
}
std::string Object::Label() const {
    return GetClass().name;
}

const FieldMember* ClassInfo::Field(std::string_view name) const {
    return FindMember(this, &ClassInfo::fields, name);
}
const OperationMember* ClassInfo::Operation(std::string_view name) const {
    return FindMember(this, &ClassInfo::operations, name);
}
const PropertyMember* ClassInfo::Property(std::string_view name) const {
    return FindMember(this, &ClassInfo::properties, name);
}
const EventMember* ClassInfo::Event(std::string_view name) const {
    return FindMember(this, &ClassInfo::events, name);
}

bool ClassInfo::Is(const ClassInfo& other) const {
    for (const ClassInfo* info = this; info; info = info->base) {
        if (info == &other) return true;
    }
    return false;
}

const ClassInfo* ClassInfo::Find(std::string_view name) {
    const auto& byName = AllClasses().byName;
    const auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}
std::span<const ClassInfo* const> ClassInfo::All() {
    return AllClasses().all;
}

std::string ClassInfo::NameFrom(std::string_view written) {
    for (const std::string_view prefix : {"::", "engine::"}) {
        if (written.starts_with(prefix)) written.remove_prefix(prefix.size());
    }
    return std::string(written);
}

void ClassInfo::Register(const ClassInfo& info) {
    // Ends the program as it starts, so it can't be overlooked.
    if (!AllClasses().byName.emplace(info.name, &info).second)
        throw Error("two classes are registered as " + info.name);
    AllClasses().all.push_back(&info);
}

}  // namespace engine
