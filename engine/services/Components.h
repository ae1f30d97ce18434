#pragma once

#include <string>

#include "engine/services/BuildContext.h"

namespace engine {

/// Makes or finds the component that a binding names. What it makes comes into `fresh`. `question` opens the
/// error when there is none.
ServiceInstance MakeComponent(Scope& scope, Binding& binding, const std::string& context,
                          BuildContext::Fresh& fresh);

}  // namespace engine
