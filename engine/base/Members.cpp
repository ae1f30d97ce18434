#include "engine/base/Members.h"

#include <mutex>
#include <string>
#include <unordered_map>

namespace engine {
namespace {

std::string NameFrom(std::string_view written) {
    for (const std::string_view prefix : {"::", "engine::"}) {
        if (written.starts_with(prefix)) written.remove_prefix(prefix.size());
    }
    return std::string(written);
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

const ClassEntry* ClassEntry::newest = nullptr;

const ClassInfo* ClassInfo::Find(std::string_view name) {
    static std::mutex lock;
    static auto& classes = *new std::unordered_map<std::string, ClassEntry::Describe>;
    static const ClassEntry* known = nullptr;
    ClassEntry::Describe describe = nullptr;
    {
        const std::scoped_lock guard(lock);  // content is also read on worker threads
        for (const ClassEntry* entry = ClassEntry::newest; entry != known; entry = entry->next) {
            if (!classes.emplace(NameFrom(entry->name), entry->describe).second)
                throw Error("there are two classes " + NameFrom(entry->name));
        }
        known = ClassEntry::newest;
        if (const auto found = classes.find(std::string(name)); found != classes.end())
            describe = found->second;
    }
    return describe ? &describe() : nullptr;
}

StepMember& StepMember::AddChanges(const std::type_info* model,
                                   std::initializer_list<const char*> properties) {
    for (const char* property : properties)
        triggers.push_back({model, property});
    return *this;
}

ClassInfo& MembersBase::Begin(std::string_view name, const ClassInfo* base, const std::type_info& type,
                              std::unique_ptr<Object> (*make)(), HookSet hooks, std::ptrdiff_t objectAt) {
    if (objectAt != 0) throw Error(std::string(name) + " must name its engine class before its interfaces");
    ClassInfo& info = *new ClassInfo;  // never freed: others may end after us
    info.name = NameFrom(name);
    info.base = base;
    info.type = type;
    info.make = make;
    info.hooks = hooks;
    return info;
}

void MembersBase::AddField(std::string_view name, const FieldType& type, std::ptrdiff_t offset) {
    info.fields.push_back({std::string(name), &type, offset});
}
void MembersBase::AddSource(std::string_view name, const FieldType& type, std::ptrdiff_t offset) {
    info.sources.push_back({std::string(name), &type, offset});
}
void MembersBase::AddEvent(std::string_view name, const std::type_info& type, std::ptrdiff_t offset) {
    info.events.push_back({std::string(name), offset, type});
}
void MembersBase::AddOperation(std::string_view name, std::initializer_list<const FieldType*> parameters,
                               MemberCall<Value(void*, void* const*)> call) {
    info.operations.push_back({std::string(name), parameters, call});
}
void MembersBase::AddProperty(std::string_view name, const FieldType& type,
                              MemberCall<void(const void*, void*)> get,
                              MemberCall<void(void*, const void*)> set) {
    info.properties.push_back({std::string(name), &type, get, set});
}
StepMember& MembersBase::AddStep(std::string_view name, MemberCall<void(void*)> run) {
    return info.steps.emplace_back(StepMember{std::string(name), {}, run});
}
void MembersBase::AddService(std::initializer_list<ServiceRequest> requests,
                             MemberCall<void(void*, const std::vector<Service>*)> take) {
    info.services.push_back({requests, take});
}

}  // namespace engine
