#include "engine/services/Signals.h"

namespace engine {

Signals::AnyLine& Signals::Find(TypeKey type) {
    for (Signals* scope = this; scope; scope = scope->parent) {
        const auto found = scope->lines.find(type);
        if (found != scope->lines.end()) return *found->second;
    }
    throw Error("the signal " + std::string(type.Name()) + " is not declared");
}

}  // namespace engine
