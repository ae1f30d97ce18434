#include "game/weapons/ShellPool.h"

#include "engine/base/Log.h"
#include "engine/content/Template.h"
#include "engine/services/Container.h"
#include "game/app/bundles/AssetBundleManager.h"
#include "game/settings/QualityManager.h"
#include "game/weapons/Shell.h"

using namespace engine;

Task<Handle<Shell>> ShellPool::FromPool(Vector3 position, Quaternion rotation) {
    if (!shellTemplate) {
        LogWarning(
            "ShellPool.AddShell(): shellTemplate == null, shellName = {0}, did you foget add shell to "
            "caching",
            shellName);
        const Handle<ShellPool> self = this;
        co_await LoadTemplate();
        if (!self) co_return nullptr;
    }

    Handle<Shell> shell;
    for (; !shell && !shells.empty(); shells.pop_back())
        shell = shells.back();
    if (!shell) shell = AddShell();
    shell->GetObject().SetPose(position, rotation);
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
    if (self && !shellTemplate) shellTemplate = std::move(loaded);
}

Shell& ShellPool::AddShell() {
    NewTree tree = shellTemplate->Copy();
    tree.Root().SetActive(false);
    return *instantiator.Place(std::move(tree)).Get<Shell>();
}
