/*
 * Looks up a signal's channel from the innermost scope outwards, so a nearer declaration hides an
 * outer one.
 */
#include "engine/services/Signals.h"

namespace engine {

Signals::AnyChannel& Signals::Find(TypeKey type) {
    for (Signals* scope = this; scope; scope = scope->parent) {
        const auto found = scope->channels.find(type);
        if (found != scope->channels.end()) return *found->second;
    }
    throw Error("the signal " + std::string(type.Name()) + " is not declared");
}

}  // namespace engine
