#include "engine/base/Object.h"

#include <vector>

namespace engine {
namespace {

// A free list; the most recently freed slot is reused first, since it is still cached.
struct Slots {
    std::uint32_t next = 1;  // slot 0 is the null id
    std::vector<std::uint32_t> free;
};
Slots& AllSlots() {
    static Slots& slots = *new Slots;  // never freed: objects with static lifetime may end after it
    return slots;
}

}  // namespace

std::uint32_t Object::generations[kMaxObjects];

DanglingHandleError::DanglingHandleError() : Error("the object was destroyed") {}

Object::Object() {
    Slots& slots = AllSlots();
    if (slots.free.empty()) {
        if (slots.next == kMaxObjects) throw Error("there are too many objects");
        id.slot = slots.next++;
        Generation(id.slot) = 1;
    } else {
        id.slot = slots.free.back();
        slots.free.pop_back();
    }
    id.generation = generations[id.slot];
}

Object::~Object() {
    InvalidateHandles();
}

void Object::InvalidateHandles() {
    if (!Exists(id)) return;
    // Skips 0 on wrap-around, since that is the null generation.
    if (++Generation(id.slot) == 0) Generation(id.slot) = 1;
    AllSlots().free.push_back(id.slot);
}

}  // namespace engine
