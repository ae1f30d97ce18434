#include "engine/base/Object.h"

#include <vector>

namespace engine {
namespace {

// Slots are used again, the last one first: its memory is warm.
struct Slots {
    std::uint32_t next = 1;  // slot 0 names nothing
    std::vector<std::uint32_t> free;
};
Slots& AllSlots() {
    static Slots& slots = *new Slots;  // never freed: objects with static lifetime may end after it
    return slots;
}

}  // namespace

std::uint32_t Object::generations[kMaxObjects];

GoneError::GoneError() : Error("the object has gone") {}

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
    Forget();
}

void Object::Forget() {
    if (!Exists(id)) return;
    // Skips 0 when the count comes round, since 0 names nothing.
    if (++Generation(id.slot) == 0) Generation(id.slot) = 1;
    AllSlots().free.push_back(id.slot);
}

}  // namespace engine
