#pragma once

#include <string>

#include "engine/services/Workbench.h"

namespace engine {

/// Makes or finds the component that a binding names. What it makes comes into `fresh`. `question` opens the
/// error when there is none.
MadeService MakeComponent(Scope& scope, Binding& binding, const std::string& question,
                          Workbench::Fresh& fresh);

}  // namespace engine
