#pragma once

#include <memory>
#include <string>

#include "engine/content/Template.h"

/// A template whose mesh replaces a child's.
struct TemplateReplacement {
    ENGINE_RECORD(TemplateReplacement)
    std::string childName;
    std::shared_ptr<engine::Template> model;
};
