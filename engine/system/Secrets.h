// What must not stand in a log, a report or an error text: passwords, session tokens and the names of devices.
#pragma once

#include <string>
#include <string_view>

#include "engine/system/WebRequest.h"

namespace engine {

/// The text with "***" in place of every secret that stands behind its name: in JSON, also inside a text of another
/// JSON, in addresses and in forms. Half a text will do.
std::string MaskSecrets(std::string_view text);

/// The same fields, fit for a log.
WebForm MaskSecrets(const WebForm& form);

}  // namespace engine
