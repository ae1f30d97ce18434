// Random tokens, and the hashes under which tokens and passwords are stored.
#pragma once

#include <string>
#include <string_view>

/// 64 hexadecimal digits.
std::string NewSecret();
/// SHA-512: a token has enough entropy to need neither salt nor key stretching.
std::string HashSecret(std::string_view secret);

/// Salted scrypt: "rounds:block size:parallelism:salt:key".
std::string HashPassword(std::string_view password);
/// An empty hash is nobody's.
bool VerifyPassword(std::string_view password, std::string_view hash);

/// A constant-time comparison.
bool IsEqualSecret(std::string_view a, std::string_view b);
