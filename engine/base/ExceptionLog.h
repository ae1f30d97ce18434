// Tells logged exceptions from other errors.
#pragma once

#include <string_view>

namespace engine {

/// Logs an error line that stands for a caught exception, as LogCurrentException does.
void LogException(std::string_view text);
/// For log listeners: whether the line that they are given is such a one.
bool IsLoggingException();

}  // namespace engine
