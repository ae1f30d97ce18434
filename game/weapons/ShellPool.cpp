/*
 * Lends out inactive shells of one template and makes a new one when none is idle. FromPool takes
 * from the stack of returned shells or falls back to AddShell, which loads the template first if
 * need be. Loading suspends the coroutine, and the pool may be destroyed meanwhile, so the code
 * after each wait checks a handle to the pool before it touches members.
 */
#include "game/weapons/ShellPool.h"

#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "engine/services/Container.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/settings/QualityManager.h"
#include "game/weapons/Shell.h"

using namespace engine;

Task<Handle<Shell>> ShellPool::FromPool(Vector3 position, Quaternion rotation) {
    Shell* const idle = TakeIdleShell();
    if (!idle) co_return co_await AddShell(position, rotation);
    idle->GetObject().SetPose(position, rotation);
    co_return idle;
}

Task<Handle<Shell>> ShellPool::FromPool() {
    if (Shell* const idle = TakeIdleShell()) co_return idle;
    co_return co_await AddShell();
}

Task<Handle<Shell>> ShellPool::AddShell(Vector3 position, Quaternion rotation) {
    const Handle<Shell> shell = co_await AddShell();
    if (shell) shell->GetObject().SetPose(position, rotation);
    co_return shell;
}

Task<Handle<Shell>> ShellPool::AddShell() {
    if (!shellTemplate) {
        LogWarning(
            "ShellPool.AddShell(): shellTemplate == null, shellName = {0}, did you foget add shell to "
            "caching",
            shellName);
        const Handle<ShellPool> self = this;
        co_await LoadTemplate();
        if (!self) co_return nullptr;
    }
    NewTree tree = shellTemplate->Copy();
    // Switched off before it is placed, so that the shell does not start flying until BeginFlight
    // activates it.
    tree.Root().SetActive(false);
    Shell* const shell = instantiator.Place(std::move(tree)).Get<Shell>();
    // ReturnToPool finds the pool by this name, which has no quality suffix.
    shell->SetShellName(shellName);
    co_return shell;
}

void ShellPool::Return(Shell& shell) {
    shells.emplace_back(shell);
}

Task<> ShellPool::LoadTemplate() {
    const Handle<ShellPool> self = this;
    const std::string name = shellName + std::string(QualityManager::QualitySuffix());
    auto loaded =
        co_await AssetBundles::AssetBundleManager::LoadGameAssetAsync<Template>("vehicles/shells", name);
    if (!loaded || !loaded->Get<Shell>()) throw Error("there is no shell " + name);
    // Several loads can overlap, for instance a preload and a first shot; the first to finish sets
    // the template and the others keep it.
    if (self && !shellTemplate) shellTemplate = std::move(loaded);
}

Shell* ShellPool::TakeIdleShell() {
    Shell* shell = nullptr;
    // Handles whose shell is gone are discarded on the way. The pop also runs after a live shell
    // is found, so the one handed out leaves the list.
    for (; !shell && !shells.empty(); shells.pop_back())
        shell = shells.back().Get();
    return shell;
}
