// Redaction of secrets in logs, reports and error messages: passwords, tokens, keys, signatures and device identifiers.
#pragma once

#include <string>
#include <string_view>

#include "engine/system/WebRequest.h"

namespace engine {

/// Replaces the value of every secret key by "***": in JSON (also nested in a JSON string), URLs and forms.
/// Works on truncated text too.
std::string MaskSecrets(std::string_view text);

/// The same fields, safe to log.
WebForm MaskSecrets(const WebForm& form);

}  // namespace engine
