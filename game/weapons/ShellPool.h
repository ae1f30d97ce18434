#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Object.h"
#include "engine/scene/Task.h"
#include "engine/services/Factory.h"

namespace engine {
class Template;
}
class Shell;

/// The idle shells of one template. It grows on demand and never shrinks; the scene owns the shells.
class ShellPool : public engine::Object {
public:
    using Factory = engine::Factory<ShellPool, std::string>;

    /// `shellName` is the template's name without the quality suffix.
    ShellPool(std::string shellName, engine::Container& instantiator)
        : shellName(std::move(shellName)), instantiator(instantiator) {}

    /// An inactive shell, at that pose or wherever it was. It is there at once unless the template has to load
    /// first; the task fails when the template can't be loaded, and gives none when the battle has ended meanwhile.
    engine::Task<engine::Handle<Shell>> FromPool(engine::Vector3 position, engine::Quaternion rotation);
    engine::Task<engine::Handle<Shell>> FromPool();
    /// As FromPool, but always a new one.
    engine::Task<engine::Handle<Shell>> AddShell(engine::Vector3 position, engine::Quaternion rotation);
    engine::Task<engine::Handle<Shell>> AddShell();
    void Return(Shell& shell);
    void PreloadTemplate() { LoadTemplate(); }

private:
    engine::Task<> LoadTemplate();
    /// Null when there is none.
    Shell* TakeIdleShell();

    const std::string shellName;
    engine::Container& instantiator;
    std::shared_ptr<engine::Template> shellTemplate;
    std::vector<engine::Handle<Shell>> shells;
};
