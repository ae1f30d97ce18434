// Random names that nobody can guess, and what is stored of them and of passwords.
#pragma once

#include <string>
#include <string_view>

/// 64 hexadecimal digits.
std::string NewSecret();
/// What is kept of such a name, which can't be found out from it.
std::string HashSecret(std::string_view secret);

/// With its own salt, and slow to guess.
std::string HashPassword(std::string_view password);
bool IsPassword(std::string_view password, std::string_view hash);

/// Takes as long for any two texts of the same length.
bool IsEqualSecret(std::string_view a, std::string_view b);
