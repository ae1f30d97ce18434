// Digests of bytes, as lower-case hexadecimal text.
#pragma once

#include <string>
#include <string_view>

namespace engine {

std::string Sha512(std::string_view bytes);  // 128 digits
std::string Md5(std::string_view bytes);     // 32 digits; not cryptographically secure

}  // namespace engine
