/*
 * Finds the pool for a template name and passes requests on to it. Pools are made at the first
 * request for their name. The map is static, so a shell can return itself without knowing the
 * manager.
 */
#include "game/weapons/ShellPoolManager.h"

#include "engine/base/Log.h"
#include "game/weapons/Shell.h"

using namespace engine;

std::map<std::string, std::unique_ptr<ShellPool>, std::less<>> ShellPoolManager::pools;

Task<Handle<Shell>> ShellPoolManager::GetShell(std::string_view name, Vector3 position, Quaternion rotation) {
    return PoolOf(name).FromPool(position, rotation);
}

void ShellPoolManager::ReturnToPool(Shell& shell) {
    const auto pool = pools.find(shell.ShellName());
    // Logs and leaves the shell out of any pool, for instance when the pools were cleared during
    // its flight.
    if (pool == pools.end()) return LogError("Pool ({0}) doesn't exist", shell.ShellName());
    pool->second->Return(shell);
}

void ShellPoolManager::PreloadShells() {
    for (const std::string_view name : preloadedShells) {
        if (!pools.contains(name)) PoolOf(name).PreloadTemplate();
    }
}

ShellPool& ShellPoolManager::PoolOf(std::string_view name) {
    auto pool = pools.find(name);
    if (pool == pools.end()) pool = pools.emplace(name, shellPoolFactory.Create(std::string(name))).first;
    return *pool->second;
}
