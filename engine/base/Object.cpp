#include "engine/base/Object.h"

#include <vector>

namespace engine {
namespace {

// Slots are used again, so an id also says how many objects its slot has held. Never freed: objects with
// static lifetime may end after any table of ours would.
struct Slots {
    std::vector<std::uint32_t> generations = {0};  // slot 0 names nothing
    std::vector<std::uint32_t> free;
};
Slots& AllSlots() {
    static Slots& slots = *new Slots;
    return slots;
}

}  // namespace

GoneError::GoneError() : Error("the object has gone") {}

Object::Object() {
    Slots& slots = AllSlots();
    if (slots.free.empty()) {
        id.slot = static_cast<std::uint32_t>(slots.generations.size());
        slots.generations.push_back(1);
    } else {
        id.slot = slots.free.back();
        slots.free.pop_back();
    }
    id.generation = slots.generations[id.slot];
}

Object::~Object() {
    Forget();
}

bool Object::Exists(ObjectId id) {
    return id.generation != 0 && AllSlots().generations[id.slot] == id.generation;
}

void Object::Forget() {
    if (!Exists(id)) return;
    Slots& slots = AllSlots();
    // Skips 0 when the count comes round, since 0 names nothing.
    if (++slots.generations[id.slot] == 0) slots.generations[id.slot] = 1;
    slots.free.push_back(id.slot);
}

}  // namespace engine
