/*
 * Builds catalogue keys, lowercased by the invariant culture so that the user's locale can't
 * change them.
 */
#include "game/model/catalogue/ModuleType.h"

#include "engine/base/Culture.h"

std::string ModuleKey(ModuleType type, std::string_view ending) {
    return engine::Culture::Invariant().Lower(engine::NameOf(type)).append(ending);
}
