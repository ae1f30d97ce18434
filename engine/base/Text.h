// Small helpers for UTF-8 texts.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Where the first byte stands that is no UTF-8; npos when all is well.
std::size_t FindInvalidUtf8(std::string_view text);

}  // namespace engine
