// Differences between JSON tables, as JSON merge patches (RFC 7396).
#pragma once

#include "engine/base/Value.h"

namespace engine {

/// What turns one table into another: the members that differ, with none for a removed one. Tables inside are compared
/// member by member, whatever their order; lists are replaced whole.
Value MakeMergePatch(const Value& from, const Value& to);
/// The document with such a patch applied. The given one stays as it is, and both share what the patch doesn't touch.
Value ApplyMergePatch(const Value& document, const Value& patch);

}  // namespace engine
