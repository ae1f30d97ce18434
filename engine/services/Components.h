#pragma once

#include <string>

#include "engine/services/BuildContext.h"

namespace engine {

/// Creates or finds the component that a binding names; what it creates goes into `fresh`. `context` prefixes
/// the error when there is none.
ServiceInstance CreateComponent(Scope& scope, Binding& binding, const std::string& context,
                                BuildContext::Pending& pending);

}  // namespace engine
